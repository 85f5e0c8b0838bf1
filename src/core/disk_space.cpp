#include "core/disk_space.h"

#include "core/formats.h"

#include <QStorageInfo>

namespace tindrel
{

void requireSpace(const QString &folder, qint64 bytes, const QString &task)
{
    constexpr qint64 forOthers = 50'000'000; // records, settings, the desktop
    const QStorageInfo disk(folder);
    if (!disk.isValid() || disk.bytesAvailable() - forOthers >= bytes)
        return;
    throw DiskFull(QString("The disk is full: %1 needs %2, and %3 are free.")
                       .arg(task, byteCountText(bytes), byteCountText(disk.bytesAvailable())));
}

} // namespace tindrel
