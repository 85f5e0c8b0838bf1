#include "core/file_lock.h"

#include "core/files.h"
#include "core/task.h"

namespace tindrel
{

FileLock::FileLock(const QString &file, const std::stop_token &stop) : m_use(file), m_lock(file + ".lock")
{
    m_lock.setStaleLockTime(0); // however long it takes: only a process that is gone loses its lock
    while (!m_lock.tryLock(100)) {
        if (stop.stop_requested())
            throw Cancelled();
        if (m_lock.error() != QLockFile::LockFailedError)
            throw Error(QString("Is the disk full? Could not write beside %1.").arg(shortPath(file)));
    }
}

} // namespace tindrel
