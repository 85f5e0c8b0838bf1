/*
 * Checks who is signed in and withdraws records from a feed, noting each withdrawal first where
 * the disk allows it. A withdrawal that succeeds leaves its note for the caller to end.
 */
#include "services/creations/publisher.h"

#include "core/id.h"

namespace tindrel
{

Publisher::Publisher(RequestClient &client, const Session &session, QString feed, QString ofUser)
    : m_client(client)
    , m_session(session)
    , m_feed(std::move(feed))
    , m_ofUser(std::move(ofUser))
{
}

QString Publisher::account() const
{
    const QString account = m_session.userId();
    if (account.isEmpty())
        throw NotSignedIn();
    return account;
}

void Publisher::requireAuthor(const QString &author) const
{
    if (account() != author)
        throw Cancelled();
}

QCoro::Task<> Publisher::withdraw(QUuid id, std::optional<QUuid> remoteID)
{
    if (!remoteID)
        throw Error(Error::Kind::noID);
    const Request request = Request::remove(m_feed + "/{id}", {idText(*remoteID)}).needsToken().repeatable();
    try {
        feed_changes::begin(id, account());
    } catch (const Error &) { // a disk on which nothing fits any more: it does no harm to withdraw twice
    }
    try {
        co_await m_client.send(request);
    } catch (const RequestError &error) {
        // A refusal settles the matter, so the note goes even though the error is passed on. Other
        // failures keep it, as the change may have happened.
        if (error.isRefusal())
            feed_changes::end(id);
        if (!error.isNotFound())
            throw;
    }
}

} // namespace tindrel
