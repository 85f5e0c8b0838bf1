/*
 * Unpacks a ZIP archive in two passes over the file. The first adds up the sizes that the headers
 * state, so that the disk space is demanded before any content is written; the second writes the
 * files. They grow in a sibling folder with the suffix ".part", which is shown to the caller's
 * check, synced and then renamed to the wanted name. What is thrown on the way there, a stop
 * included, makes unpackArchive remove the sibling and goes on to the caller.
 */
#include "store/archives/unpack.h"

#include "core/error.h"
#include "core/files.h"
#include "core/task.h"

#include <QDir>
#include <QFile>
#include <archive.h>
#include <archive_entry.h>
#include <fcntl.h>
#include <memory>
#include <unistd.h>

namespace tindrel
{
namespace
{

// Goes through the archive once, from front to back: next() moves to an entry, read() then yields
// its content. Entries and pieces belong to the reader and hold only until it moves on.
class Archive
{
public:
    explicit Archive(const QString &file) : m_reader(archive_read_new(), archive_read_free)
    {
        archive_read_support_format_zip_seekable(m_reader.get());
        require(archive_read_open_filename(m_reader.get(), file.toUtf8().constData(), blockSize));
    }

    // The next entry; none after the last.
    archive_entry *next()
    {
        archive_entry *entry = nullptr;
        const int result = archive_read_next_header(m_reader.get(), &entry);
        if (result == ARCHIVE_EOF)
            return nullptr;
        require(result);
        return entry;
    }

    // The next piece of the entry's content; empty after the last, when its checksum has been compared.
    QByteArrayView read()
    {
        const void *bytes = nullptr;
        size_t size = 0;
        la_int64_t offset = 0;
        // A block may be empty before the entry ends. Handing it out would tell the caller that
        // the content is over, so it is skipped.
        while (size == 0) {
            const int result = archive_read_data_block(m_reader.get(), &bytes, &size, &offset);
            if (result == ARCHIVE_EOF)
                return {};
            require(result);
        }
        return {static_cast<const char *>(bytes), qsizetype(size)};
    }

private:
    static constexpr size_t blockSize = 1 << 18;

    void require(int result)
    {
        // A warning counts as damage too. The end of the entries or the content is no error:
        // next() and read() sort it out before they call this.
        if (result != ARCHIVE_OK)
            throw Error(QString("The archive is damaged: %1").arg(archive_error_string(m_reader.get())));
    }

    std::unique_ptr<archive, decltype(&archive_read_free)> m_reader;
};

// An entry's path below the folder.
QString safePath(archive_entry *entry)
{
    const char *utf8 = archive_entry_pathname_utf8(entry);
    const QString path = QString::fromUtf8(utf8 ? utf8 : archive_entry_pathname(entry));
    const auto type = archive_entry_filetype(entry);
    // Links are refused by their type, because a later entry could be written through one to a
    // place outside.
    if (!staysInFolder(path) || (type != AE_IFREG && type != AE_IFDIR))
        throw Error(QString("The archive is unsafe: it holds \"%1\".").arg(path));
    return path;
}

qint64 unpackedSize(const QString &file)
{
    Archive archive(file);
    qint64 total = 0;
    while (archive_entry *entry = archive.next()) {
        const qint64 size = archive_entry_size(entry);
        // Compares before it adds, so that the sum can't overflow: with 10 left below the maximum,
        // a size of 10 still fits and 11 is refused.
        if (size < 0 || total > std::numeric_limits<qint64>::max() - size)
            throw Error("The archive is damaged: it states impossible sizes.");
        total += size;
    }
    return total;
}

void unpackEntries(const QString &file, const QDir &folder, const UnpackControl &control)
{
    const qint64 total = unpackedSize(file);
    requireSpace(folder.path(), total, "unpacking");
    Archive archive(file);
    qint64 done = 0;
    while (archive_entry *entry = archive.next()) {
        const QString path = folder.filePath(safePath(entry));
        if (archive_entry_filetype(entry) == AE_IFDIR) {
            QDir().mkpath(path);
            continue;
        }
        QDir().mkpath(QFileInfo(path).path());
        QFile target(path);
        // NewOnly lets a second entry with the same path fail instead of replacing the first.
        if (!target.open(QIODevice::WriteOnly | QIODevice::NewOnly))
            throw Error(QString("%1. Could not write %2.").arg(target.errorString(), shortPath(path)));
        const qint64 size = archive_entry_size(entry);
        for (QByteArrayView piece = archive.read(); !piece.isEmpty(); piece = archive.read()) {
            if (control.stop.stop_requested())
                throw Cancelled();
            // The position is what this file holds so far. If 5 bytes are stated, a first piece of
            // 772 is refused before it is written, which keeps the files within the space that was
            // asked for.
            if (target.pos() + piece.size() > size)
                throw Error("The archive is unsafe: it is larger than it says.");
            if (target.write(piece.data(), piece.size()) != piece.size())
                throw Error(QString("%1. Could not write %2.").arg(target.errorString(), shortPath(path)));
            done += piece.size();
            control.progress(done, total);
        }
        // Buffered bytes may fail to reach the file only now, and the destructor would swallow
        // that error.
        if (!target.flush())
            throw Error(QString("%1. Could not write %2.").arg(target.errorString(), shortPath(path)));
    }
}

// Waits until everything that was written below this folder is on disk.
void sync(const QString &folder)
{
    const int opened = open(folder.toLocal8Bit(), O_RDONLY | O_DIRECTORY);
    const bool isDone = opened >= 0 && syncfs(opened) == 0;
    // Read before close(), which may change errno.
    const QString reason = qt_error_string();
    if (opened >= 0)
        close(opened);
    if (!isDone)
        throw Error(QString("%1. Could not write to the folder %2.").arg(reason, shortPath(folder)));
}

} // namespace

void unpackArchive(const QString &archive, const QString &folder, const UnpackControl &control,
                   const std::function<void(const QString &)> &check)
{
    QDir growing(folder + ".part");
    growing.removeRecursively(); // what a run left that was interrupted
    if (!growing.mkpath("."))
        throw Error(QString("Could not create the folder %1.").arg(growing.path()));
    try {
        unpackEntries(archive, growing, control);
        check(growing.path());
        // The content has to be on disk before the final name is, or a crash could leave a folder
        // that only looks whole.
        sync(growing.path());
        if (!QDir().rename(growing.path(), folder))
            throw Error(QString("Could not create the folder %1.").arg(folder));
        sync(folder); // the caller may remove the archive now
    } catch (...) {
        growing.removeRecursively();
        throw;
    }
}

} // namespace tindrel
