#include "net/file_cache.h"

#include "core/error.h"
#include "core/paths.h"
#include "core/web_address.h"

#include <QCryptographicHash>
#include <QDir>
#include <QLockFile>

namespace tindrel::file_cache
{

QString folder()
{
    const QString path = paths::cache() + "/ai.vostrin.client";
    QDir().mkpath(path);
    return path;
}

QString keyOf(const QUrl &address)
{
    return QCryptographicHash::hash(address.toEncoded(), QCryptographicHash::Sha256).toHex();
}

QString pathOf(const QUrl &address)
{
    return folder() + '/' + keyOf(address);
}

std::optional<QString> find(const QUrl &address)
{
    const QString path = pathOf(address);
    return QFileInfo(path).isFile() ? std::optional(path) : std::nullopt;
}

QString storeNamed(const QString &file, const QString &name)
{
    if (QFileInfo(name).fileName() != name || name.isEmpty() || name == "." || name == "..")
        throw Error(QString("\"%1\" is no name for a file.").arg(name));
    const QString path = folder() + '/' + name;
    QFile moved(file);
    if (moved.exists()) // else the older one stays
        QFile::remove(path);
    if (!moved.rename(path))
        throw Error(QString("%1 could not be kept: %2").arg(name, moved.errorString()));
    return path;
}

QString folderOf(const QUrl &address)
{
    QUrl place = address;
    if (isLoopback(address))
        place.setPort(-1);
    return folder() + "/mount_" + keyOf(place);
}

QString mediaFolder()
{
    const QString path = folder() + "/media";
    QDir().mkpath(path);
    return path;
}

void limitMedia(qint64 mostBytes)
{
    qint64 total = 0;
    for (const QFileInfo &file : QDir(mediaFolder()).entryInfoList(QDir::Files, QDir::Time)) {
        total += file.size();
        if (total > mostBytes && file.suffix() != "lock") // somebody may hold it
            QFile::remove(file.filePath());
    }
}

void removeUnfinishedMedia()
{
    const QDir media(mediaFolder());
    for (const QString &name : media.entryList({"*.new*"}, QDir::Files)) {
        const QString file = media.filePath(name.section(".new", 0, 0));
        QLockFile lock(file + ".lock");
        lock.setStaleLockTime(0);
        if (lock.tryLock(0))
            QFile::remove(media.filePath(name));
    }
}

} // namespace tindrel::file_cache
