#pragma once

#include "core/file_in_use.h"

#include <QByteArray>
#include <stop_token>

namespace tindrel
{

// A file that one job works on at a time, whatever window or tool it belongs to. The next one waits here, on
// a thread that may block, until the first is done or gone, or throws Cancelled once that is asked for.
// Afterwards it looks for what the first has made.
//
//   const FileLock lock(target, control.stop);
//   if (QFile::exists(target))
//       return;
class FileLock
{
public:
    FileLock(const QString &file, const std::stop_token &stop);
    ~FileLock();
    FileLock(const FileLock &) = delete;
    FileLock &operator=(const FileLock &) = delete;

private:
    bool take();

    FileInUse m_use;
    QByteArray m_path;
    int m_lock = -1;
};

} // namespace tindrel
