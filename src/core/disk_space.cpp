/*
 * Compares what a task needs with the free space less a reserve, and throws a message with
 * readable sizes when it does not fit.
 */
#include "core/disk_space.h"

#include "core/formats.h"

#include <QStorageInfo>

namespace tindrel
{

void requireSpace(const QString &folder, qint64 bytes, const QString &task)
{
    constexpr qint64 forOthers = 50'000'000; // records, settings, the desktop
    const QStorageInfo disk(folder);
    const qint64 room = disk.bytesAvailable() - forOthers;
    // A disk that cannot be determined lets the task go on. With 60 MB free the room is 10 MB, so
    // a task of 20 MB throws.
    if (!disk.isValid() || room >= bytes)
        return;
    // With 30 MB free the room would be -20 MB, no size to show.
    if (room <= 0)
        throw DiskFull(QString("The disk is full: there is no room left for %1.").arg(task));
    throw DiskFull(QString("The disk is full: %1 needs %2, and there is room for %3.")
                       .arg(task, byteCountText(bytes), byteCountText(room)));
}

} // namespace tindrel
