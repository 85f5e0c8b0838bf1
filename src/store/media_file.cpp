/*
 * Keeps files from the web in the cache's media folder, under names made from address and kind. A
 * fetch takes the lock for that name, downloads to a neighbouring ".new" file if nothing is there
 * yet, checks or converts what came, and only then moves it into place, so that a file found under
 * its final name needs no second check.
 */
#include "store/media_file.h"

#include "core/error.h"
#include "core/file_lock.h"
#include "core/files.h"
#include "net/file_cache.h"
#include "store/images/picture_file.h"
#include "store/video/film_file.h"

#include <QDateTime>
#include <QFile>
#include <QScopeGuard>

namespace tindrel
{
namespace
{

constexpr qint64 mostInAll = 4'000'000'000;

QString endingOf(MediaKind kind)
{
    switch (kind) {
    case MediaKind::document:
        return {};
    case MediaKind::picture:
        return "-picture";
    case MediaKind::film:
        return ".mp4";
    }
    return {};
}

// What isn't what it should be doesn't stay.
void requireKind(const QUrl &address, const QString &file, MediaKind kind, const TransferControl &control)
{
    if (kind == MediaKind::picture) {
        images::readPicture(file, {64, 64});
    } else if (kind == MediaKind::film) {
        const FilmForm form = filmFormOf(file);
        if (form == FilmForm::playlist)
            copyPlaylist(address, file, control);
        else if (form != FilmForm::film)
            throw Error("This is no video that can be played.");
    }
}

// Writes the time of use as the modification time. Setting it takes an open file, and ReadWrite
// opens without emptying it; a file that cannot be opened is passed over.
void markAsUsed(const QString &path)
{
    QFile file(path);
    if (file.open(QIODevice::ReadWrite))
        file.setFileTime(QDateTime::currentDateTime(), QFileDevice::FileModificationTime);
}

} // namespace

QString pathOfMedia(const QUrl &address, MediaKind kind)
{
    return file_cache::mediaFolder() + '/' + file_cache::keyOf(address) + endingOf(kind);
}

QString fetchMedia(const QUrl &address, MediaKind kind, const TransferControl &control)
{
    [[maybe_unused]] static const bool isTidy = (file_cache::removeUnfinishedMedia(), true);
    const QString path = pathOfMedia(address, kind);
    const FileLock lock(path, control.stop);
    // Asked only under the lock: whoever waited for another fetch of the same file finds it here.
    if (!QFile::exists(path)) {
        const auto makeRoom = qScopeGuard([] { file_cache::limitMedia(mostInAll); }); // parts count too
        const QString arrived = path + ".new";
        QFile::remove(arrived);
        downloadFile(address, arrived, control);
        try {
            requireKind(address, arrived, kind, control);
        } catch (...) {
            QFile::remove(arrived);
            throw;
        }
        moveIntoPlace(arrived, path);
    }
    markAsUsed(path);
    return path;
}

} // namespace tindrel
