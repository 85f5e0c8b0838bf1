/*
 * Reads, writes, moves and copies whole files so that finished work survives a power cut, and
 * checks paths and folders. New content is first completed under another name and synced, then
 * renamed over the target, and last the folder that holds the name is synced. Failures up to the
 * rename are thrown as Error, while a failed sync of the folder afterwards is ignored, as the new
 * file is already in place by then.
 */
#include "core/files.h"

#include "core/error.h"

#include <QDir>
#include <QFileInfo>
#include <QSaveFile>
#include <QScopeGuard>
#include <QTemporaryFile>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace tindrel
{

QString shortPath(const QString &path)
{
    return "…/" + QFileInfo(path).fileName();
}

bool staysInFolder(const QString &path)
{
    const bool isRelative = !path.isEmpty() && !path.startsWith('/');
    // Whole segments are compared: "a..b/..." passes, "a/.." does not.
    return isRelative && !path.contains('\\') && !path.contains(QChar::Null) &&
           !path.split('/').contains("..");
}

QByteArray readFile(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(QString("%1. Could not read %2.").arg(file.errorString(), shortPath(path)));
    // readAll() returns what it got before a failure, so without the check after it a partial file
    // would pass for a whole one.
    const QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError)
        throw Error(QString("%1. Could not read %2.").arg(file.errorString(), shortPath(path)));
    return bytes;
}

// Waits until a file's content is on disk, or a folder's names, where the file system can do that.
static bool sync(int file)
{
    // EINVAL is the answer for things that can't be synced at all, and counts as done so that
    // writing still works there.
    return fsync(file) == 0 || errno == EINVAL;
}

static bool sync(const QString &path)
{
    const int opened = open(QFile::encodeName(path), O_RDONLY | O_CLOEXEC);
    if (opened < 0)
        return false;
    const bool isDone = sync(opened);
    close(opened);
    return isDone;
}

std::error_code makeFolder(const QString &path)
{
    if (QDir(path).exists())
        return {};
    const QString above = QFileInfo(path).path();
    // Goes up to the first folder that exists and creates downwards from there. With only /a
    // present, /a/b/c makes b and syncs /a, then makes c and syncs /a/b. create_directory()
    // returns false without an error when somebody else was quicker.
    std::error_code error = makeFolder(above);
    if (!error && std::filesystem::create_directory(path.toStdString(), error))
        sync(above);
    return error;
}

void writeFile(const QString &path, const QByteArray &bytes,
               std::optional<QFileDevice::Permissions> permissions)
{
    makeFolder(QFileInfo(path).path());
    // Permissions are set before the first byte is written, so the content is never there with
    // wider ones. When a step fails, the rest is skipped and the destructor drops the unfinished
    // file.
    QSaveFile file(path);
    // A short text waits in a buffer, and commit() doesn't notice when it cannot leave that, nor when the disk
    // refuses something.
    const bool isWritten =
        file.open(QIODevice::WriteOnly) && (!permissions || file.setPermissions(*permissions)) &&
        file.write(bytes) == bytes.size() && file.flush() && sync(file.handle()) && file.commit();
    if (!isWritten)
        throw Error(QString("%1. Could not write %2.")
                        .arg(file.error() == QFile::NoError ? qt_error_string() : file.errorString(),
                             shortPath(path)));
    sync(QFileInfo(path).canonicalPath()); // where a link leads to
}

void moveIntoPlace(const QString &file, const QString &target)
{
    // The content must be on disk before the rename, or a power cut could leave the new name with
    // incomplete content. rename() replaces an existing target in one step, but only within one
    // file system.
    const bool isMoved = sync(file) && rename(QFile::encodeName(file), QFile::encodeName(target)) == 0;
    if (!isMoved)
        throw Error(QString("%1. Could not write %2.").arg(qt_error_string(), shortPath(target)));
    sync(QFileInfo(target).path());
}

void copyFile(const QString &file, const QString &target)
{
    // Beside the target, so that both are in the folder where rename() works.
    const QString part = target + ".part";
    const auto end = qScopeGuard([&part] { QFile::remove(part); }); // unless it is in its place
    makeFolder(QFileInfo(target).path());
    std::error_code error;
    std::filesystem::copy_file(file.toStdString(), part.toStdString(),
                               std::filesystem::copy_options::overwrite_existing, error);
    if (error)
        throw Error(QString("%1. Could not write %2.")
                        .arg(QString::fromStdString(error.message()), shortPath(target)));
    moveIntoPlace(part, target);
}

void requireWritable(const QString &folder)
{
    const std::error_code error = makeFolder(folder);
    // Creating a real file finds out more than looking at permissions would, such as a read-only
    // mount. It is removed again on return.
    QTemporaryFile attempt(folder + "/XXXXXX");
    if (error || !attempt.open())
        throw Error(
            QString("%1. Nothing can be written in %2.")
                .arg(error ? QString::fromStdString(error.message()) : attempt.errorString(), folder));
}

qint64 directorySize(const QString &path)
{
    std::error_code error;
    qint64 size = 0;
    // A folder that can't be opened gives an iterator at its end, so the loop is skipped and the
    // size stays 0.
    for (const auto &item : std::filesystem::directory_iterator(path.toStdString(), error)) {
        struct stat own;
        if (lstat(item.path().c_str(), &own) == 0) // a link's own size, not its target's
            size += own.st_size;
    }
    if (error)
        qWarning().noquote() << "Error:" << QString::fromStdString(error.message());
    return size;
}

} // namespace tindrel
