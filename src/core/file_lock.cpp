#include "core/file_lock.h"

#include "core/files.h"
#include "core/task.h"

#include <QFile>
#include <QThread>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace tindrel
{

FileLock::FileLock(const QString &file, const std::stop_token &stop)
    : m_use(file)
    , m_path(QFile::encodeName(file + ".lock"))
{
    while (!take()) {
        if (stop.stop_requested())
            throw Cancelled();
        QThread::msleep(100);
    }
}

FileLock::~FileLock()
{
    unlink(m_path); // first: once it is free, it may be another's
    close(m_lock);
}

bool FileLock::take()
{
    m_lock = open(m_path, O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (m_lock < 0 && errno == EACCES) // left by a run with other rights
        m_lock = open(m_path, O_RDONLY | O_CLOEXEC);
    if (m_lock < 0)
        throw Error(
            QString("%1. Could not write %2.").arg(qt_error_string(), shortPath(QFile::decodeName(m_path))));
    // Where a file system has no locks, nobody is kept out.
    const bool isFree = flock(m_lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
    struct stat locked = {}, named = {};
    fstat(m_lock, &locked);
    if (isFree && stat(m_path, &named) == 0 && named.st_ino == locked.st_ino)
        return true;
    close(m_lock); // another has it, or had it and removed it meanwhile
    return false;
}

} // namespace tindrel
