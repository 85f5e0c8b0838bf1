#pragma once

#include <QDateTime>
#include <QList>
#include <QUuid>
#include <optional>

// Changes of the public feed whose end is not in the library yet: one that is to leave is written down first.
// Whatever ends the application then, its next run knows what to look up, and on whose account. A record has
// one at a time.
//
// Each is an empty file that says all by its name: this fits on a full disk, too.
namespace tindrel::feed_changes
{

struct Change {
    QUuid id; // of the record, as the library knows it
    QString account;
    QDateTime begun;

    bool mayStillArrive() const; // the service may be at it
};

void begin(const QUuid &id, const QString &account); // throws an Error: then nothing may leave
void renew(const QUuid &id);                         // begun just now
void end(const QUuid &id);
std::optional<Change> find(const QUuid &id);
QList<Change> all();

} // namespace tindrel::feed_changes
