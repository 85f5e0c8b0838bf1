/*
 * Keeps notes of feed changes as files in one folder, named by record id and account. The
 * modification time says when a change began, so begin() and renew() need no contents.
 */
#include "services/creations/feed_changes.h"

#include "core/files.h"
#include "core/id.h"
#include "core/paths.h"

#include <QDir>

namespace tindrel::feed_changes
{

static QDir folder()
{
    return QDir(paths::state() + "/feed-changes");
}

static QList<Change> matching(const QString &names)
{
    QList<Change> changes;
    // The name is split at its dots: the id stands before the first, the account after the last,
    // so an account must have no dot.
    for (const QFileInfo &file : folder().entryInfoList({names}, QDir::Files))
        changes.append({QUuid(file.baseName()), file.suffix(), file.lastModified()});
    return changes;
}

bool Change::mayStillArrive() const
{
    constexpr qint64 longest = 30;
    // Begun 12 seconds ago gives true, 30 seconds ago false, and a time 5 seconds ahead false.
    const qint64 age = begun.secsTo(QDateTime::currentDateTime());
    return age >= 0 && age < longest; // a clock may have been set back
}

void begin(const QUuid &id, const QString &account)
{
    writeFile(folder().filePath(idText(id) + '.' + account), {});
}

void renew(const QUuid &id)
{
    for (const QString &name : folder().entryList({idText(id) + ".*"}, QDir::Files)) {
        QFile file(folder().filePath(name));
        // The time can only be set on an open file, and this mode does not empty it.
        if (file.open(QIODevice::ReadWrite))
            file.setFileTime(QDateTime::currentDateTime(), QFileDevice::FileModificationTime);
    }
}

void end(const QUuid &id)
{
    for (const QString &name : folder().entryList({idText(id) + ".*"}, QDir::Files))
        folder().remove(name);
}

std::optional<Change> find(const QUuid &id)
{
    const QList<Change> changes = matching(idText(id) + ".*");
    return changes.isEmpty() ? std::nullopt : std::optional(changes.first());
}

QList<Change> all()
{
    return matching("*.*");
}

} // namespace tindrel::feed_changes
