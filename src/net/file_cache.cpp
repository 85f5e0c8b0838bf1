/*
 * Keeps downloaded files, mounted folders and media in one cache folder. Files and folders for a
 * web address are named by its hash, so the same address leads to the same place without an index.
 * The cleaning functions leave alone what is in use: setFoldersAside asks FileInUse, limitMedia
 * skips lock files, and removeUnfinishedMedia takes each file's lock first.
 */
#include "net/file_cache.h"

#include "core/error.h"
#include "core/file_in_use.h"
#include "core/file_lock.h"
#include "core/paths.h"
#include "core/web_address.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <algorithm>
#include <vector>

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
    // Hexadecimal, so an address of any length and with any characters becomes a valid file name
    // of 64 letters and digits.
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
    // A name with a folder in it differs from its own last part, so nothing can be stored outside
    // the cache folder.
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
    // Local servers can change ports between runs: the same address on ports 5000 and 6000 shares
    // one folder.
    if (isLoopback(address))
        place.setPort(-1);
    return folder() + "/mount_" + keyOf(place);
}

void setFoldersAside()
{
    const QStringList names = QDir(folder()).entryList({"mount_*"}, QDir::Dirs | QDir::NoSymLinks);
    for (const QString &name : names) {
        const QString path = folder() + '/' + name;
        // Folders already set aside are skipped, or their names would grow with each call.
        if (!name.endsWith(".part") && !FileInUse::isNeeded(path))
            QDir().rename(path, path + ".part");
    }
}

QString mediaFolder()
{
    const QString path = folder() + "/media";
    QDir().mkpath(path);
    return path;
}

void limitMedia(qint64 mostBytes)
{
    struct Kept {
        QDateTime modified;
        qint64 size;
        QString path;
    };
    // QDir can't sort by time while files come and go: it asks for the time at each comparison, and crashes.
    std::vector<Kept> files;
    for (const QFileInfo &file : QDir(mediaFolder()).entryInfoList(QDir::Files)) {
        if (file.suffix() != "lock") // somebody may hold it
            files.push_back({file.lastModified(), file.size(), file.filePath()});
    }
    // Newest first, so the oldest files are the ones beyond the limit.
    std::ranges::sort(files, std::greater{}, &Kept::modified);
    qint64 total = 0;
    for (const Kept &file : files) {
        // Removed files still count: with a limit of 100 and sizes of 60, 50 and 10 from the
        // newest on, the totals are 60, 110 and 120, and both older files go.
        total += file.size;
        if (total > mostBytes)
            QFile::remove(file.path);
    }
}

void removeUnfinishedMedia()
{
    std::stop_source waiting;
    waiting.request_stop(); // before it begins
    const QDir media(mediaFolder());
    for (const QString &name : media.entryList({"*.new*"}, QDir::Files)) {
        try {
            // The lock belongs to the finished name: for "a.mp4.new2" it is that of "a.mp4". It is
            // held until the file is removed, so no other holder can be writing it.
            const FileLock lock(media.filePath(name.section(".new", 0, 0)), waiting.get_token());
            QFile::remove(media.filePath(name));
        } catch (const Error &) {
            continue; // another window is at it, or nobody can be
        }
    }
}

} // namespace tindrel::file_cache
