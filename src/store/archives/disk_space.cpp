#include "store/archives/disk_space.h"

#include "core/formats.h"

#include <QStorageInfo>

namespace tindrel
{

void requireSpace(const QString &folder, qint64 bytes, const QString &work)
{
    const QStorageInfo disk(folder);
    if (disk.isValid() && disk.bytesAvailable() < bytes)
        throw DiskFull(QString("The disk is full: %1 needs %2, and %3 are free.")
                           .arg(work, byteCountText(bytes), byteCountText(disk.bytesAvailable())));
}

} // namespace tindrel
