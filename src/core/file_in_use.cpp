#include "core/file_in_use.h"

#include <QMutex>
#include <QStringList>
#include <algorithm>

namespace tindrel
{
namespace
{

QMutex mutex;

QStringList &paths()
{
    static QStringList paths;
    return paths;
}

} // namespace

FileInUse::FileInUse(QString path) : m_path(std::move(path))
{
    const QMutexLocker lock(&mutex);
    paths().append(m_path);
}

FileInUse::~FileInUse()
{
    const QMutexLocker lock(&mutex);
    paths().removeOne(m_path);
}

QStringList FileInUse::all()
{
    const QMutexLocker lock(&mutex);
    return paths();
}

bool FileInUse::isNeeded(const QString &path)
{
    const QMutexLocker lock(&mutex);
    return std::ranges::any_of(paths(), [&](const QString &used) { return path.startsWith(used); });
}

bool FileInUse::isNeededWithin(const QString &folder)
{
    const QMutexLocker lock(&mutex);
    return std::ranges::any_of(paths(), [&](const QString &used) { return used.startsWith(folder + '/'); });
}

} // namespace tindrel
