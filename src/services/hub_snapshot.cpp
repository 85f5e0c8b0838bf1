#include "services/hub_snapshot.h"

#include "core/disk_space.h"
#include "core/endpoints.h"
#include "core/file_lock.h"
#include "core/files.h"
#include "core/record.h"
#include "core/task.h"
#include "net/file_cache.h"
#include "net/log.h"

#include <QCryptographicHash>
#include <QDir>
#include <QRegularExpression>

namespace tindrel
{

// Large files are kept elsewhere, under the SHA-256 of their content.
struct LargeFile {
    QString oid;
};
BOOST_DESCRIBE_STRUCT(LargeFile, (), (oid))

// What the hub says about a file.
struct HubFile {
    QString type; // "file" or "directory"
    QString path;
    OrDefault<qint64> size{0};
    std::optional<LargeFile> lfs;
};
BOOST_DESCRIBE_STRUCT(HubFile, (), (type, path, size, lfs))

namespace
{

QUrl addressOf(const QString &path)
{
    return {Endpoints::current().modelHub.toString() + '/' + path, QUrl::StrictMode};
}

QString folderOf(const HubRepository &repository)
{
    return file_cache::folderOf(addressOf(repository.id));
}

// Fetches into a folder that grows until all is there.
class Snapshot
{
public:
    Snapshot(const HubRepository &repository, const QString &folder, const TransferControl &control)
        : m_repository(repository)
        , m_folder(folder)
        , m_control(control)
    {
        if (!m_folder.mkpath("."))
            throw Error(QString("Could not create the folder %1.").arg(folder));
    }

    void fetch()
    {
        const QList<HubFile> files = chosen(list());
        for (const HubFile &file : files)
            m_total += file.size;
        requireSpace(m_folder.path(), m_total - sizeOnDisk(files), "the download");
        for (const HubFile &file : files) {
            fetch(file);
            m_done += file.size;
        }
    }

private:
    QList<HubFile> list() const
    {
        constexpr qint64 longest = 16'000'000;
        const QString target = m_folder.path() + ".list";
        QFile::remove(target);
        try {
            downloadFile(addressOf("api/models/" + m_repository.id + "/tree/main?recursive=true"), target,
                         {.stop = m_control.stop, .patience = m_control.patience, .mostBytes = longest});
        } catch (const TooLarge &) {
            throw Error(QString("The hub's list of the files of %1 is too long.").arg(m_repository.id));
        }
        const QByteArray text = readFile(target);
        QFile::remove(target);
        return fromJson<QList<HubFile>>(text);
    }

    QList<HubFile> chosen(const QList<HubFile> &all) const
    {
        for (const HubFile &file : all)
            if (!staysInFolder(file.path))
                throw Error(QString("The model is unsafe: it holds \"%1\".").arg(file.path));
        QList<HubFile> result;
        for (const QString &pattern : m_repository.files) {
            const QRegularExpression name(QRegularExpression::wildcardToRegularExpression(pattern));
            const qsizetype before = result.size();
            std::ranges::copy_if(all, std::back_inserter(result), [&](const HubFile &file) {
                return file.type == "file" && name.match(file.path).hasMatch();
            });
            if (result.size() == before)
                throw Error(QString("The model %1 has no file \"%2\".").arg(m_repository.id, pattern));
        }
        return result;
    }

    qint64 sizeOnDisk(const QList<HubFile> &files) const
    {
        qint64 size = 0;
        for (const HubFile &file : files) {
            const QString path = m_folder.filePath(file.path);
            size += QFileInfo(path).size() + QFileInfo(path + ".part").size();
        }
        return size;
    }

    void fetch(const HubFile &file)
    {
        const QString target = m_folder.filePath(file.path);
        if (isIntact(target, file)) // an earlier attempt came this far
            return;
        QDir().mkpath(QFileInfo(target).path());
        const QString encoded = QString::fromLatin1(QUrl::toPercentEncoding(file.path, "/"));
        const auto report = [this](const TransferProgress &progress) {
            m_control.progress({m_done + progress.done, m_total});
        };
        try {
            downloadFile(addressOf(m_repository.id + "/resolve/main/" + encoded), target,
                         {report, m_control.stop, m_control.patience, file.size});
        } catch (const TooLarge &) {
            throw Error(QString("The file \"%1\" is larger than the hub states.").arg(file.path));
        }
        if (isIntact(target, file))
            return;
        QFile::remove(target);
        throw Error(QString("The file \"%1\" arrived damaged.").arg(file.path));
    }

    bool isIntact(const QString &path, const HubFile &file) const
    {
        QFile content(path);
        if (content.size() != file.size || !content.open(QIODevice::ReadOnly))
            return false;
        if (!file.lfs)
            return true;
        QCryptographicHash hash(QCryptographicHash::Sha256);
        QByteArray piece(1 << 20, Qt::Uninitialized);
        for (qint64 size = 0; (size = content.read(piece.data(), piece.size())) > 0;) {
            if (m_control.stop.stop_requested())
                throw Cancelled();
            hash.addData(QByteArrayView(piece.constData(), size));
        }
        return hash.result().toHex() == file.lfs->oid.toLatin1();
    }

    const HubRepository &m_repository;
    const QDir m_folder;
    const TransferControl &m_control;
    qint64 m_done = 0;
    qint64 m_total = 0;
};

} // namespace

std::optional<QString> findSnapshot(const HubRepository &repository)
{
    const QString folder = folderOf(repository);
    return QDir(folder).exists() ? std::optional(folder) : std::nullopt;
}

QString installSnapshot(const HubRepository &repository, const TransferControl &control,
                        const std::function<void(const QString &)> &check)
{
    if (const auto folder = findSnapshot(repository))
        return *folder;
    const QString folder = folderOf(repository);
    const FileLock lock(folder, control.stop);
    if (QDir(folder).exists()) // meanwhile
        return folder;

    qCInfo(lcNetwork) << "Fetching" << repository.id;
    const QString growing = folder + ".part";
    Snapshot(repository, growing, control).fetch();
    try {
        check(growing);
    } catch (...) {
        QDir(growing).removeRecursively(); // the next attempt fetches it anew
        throw;
    }
    if (!QDir().rename(growing, folder))
        throw Error(QString("Could not create the folder %1.").arg(folder));
    return folder;
}

} // namespace tindrel
