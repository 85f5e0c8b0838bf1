/*
 * Keeps one list, for the whole process, of the paths in use, guarded by a mutex. While a Removal
 * exists, uses that end are noted in a second list and stay among the paths; the last Removal to
 * go takes them out.
 */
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

int removals = 0;
QStringList ended; // meanwhile, and still among the paths

} // namespace

FileInUse::FileInUse(QString path) : m_path(std::move(path))
{
    const QMutexLocker lock(&mutex);
    // A path used twice is listed twice. Each end removes one entry, so it stays needed until the
    // last use is over.
    paths().append(m_path);
}

FileInUse::~FileInUse()
{
    const QMutexLocker lock(&mutex);
    if (removals > 0)
        ended.append(m_path);
    else
        paths().removeOne(m_path);
}

bool FileInUse::isNeeded(const QString &path)
{
    const QMutexLocker lock(&mutex);
    // A comparison of plain text: "/c/film" in use also covers "/c/film.lock", "/c/film/a" and
    // "/c/film2".
    return std::ranges::any_of(paths(), [&](const QString &used) { return path.startsWith(used); });
}

bool FileInUse::isNeededWithin(const QString &folder)
{
    const QMutexLocker lock(&mutex);
    // The slash keeps "/c/film2/a" from counting as within "/c/film".
    return std::ranges::any_of(paths(), [&](const QString &used) { return used.startsWith(folder + '/'); });
}

Removal::Removal()
{
    const QMutexLocker lock(&mutex);
    ++removals;
}

Removal::~Removal()
{
    const QMutexLocker lock(&mutex);
    if (--removals > 0)
        return;
    // Removes one entry for each ended use, so a path that is in use again stays listed.
    for (const QString &path : std::exchange(ended, {}))
        paths().removeOne(path);
}

} // namespace tindrel
