/*
 * Holds what both kinds of gallery share: finding a record, checking who is signed in, and
 * withdrawing. withdraw() notes the change, then asks the service to remove the copy. If that copy
 * is not there, it looks on the feed for a newer one and withdraws that too.
 */
#include "services/creations/gallery.h"

#include "core/id.h"

namespace tindrel
{

Gallery::Gallery(LibraryModel &library, RequestClient &client, const Session &session, QString feed,
                 QString ofUser)
    : m_library(library)
    , m_client(client)
    , m_session(session)
    , m_feed(std::move(feed))
    , m_ofUser(std::move(ofUser))
{
}

std::optional<Creation> Gallery::find(const QUuid &id) const
{
    const int row = m_library.rowOf(id);
    return row < 0 ? std::nullopt : std::optional(Creation(m_library.value(row, "record")));
}

QString Gallery::account() const
{
    const QString account = m_session.userId();
    if (account.isEmpty())
        throw NotSignedIn();
    return account;
}

void Gallery::requireAuthor(const QString &author) const
{
    if (account() != author)
        throw Cancelled();
}

QCoro::Task<> Gallery::withdraw(Creation creation)
{
    if (!creation.publication)
        throw Error(Error::Kind::noID);
    const QString remoteID = idText(creation.publication->remoteID);
    const Request request = Request::remove(m_feed + "/{id}", {remoteID}).needsToken().repeatable();
    try {
        feed_changes::begin(creation.id, account());
    } catch (const Error &) { // a disk on which nothing fits any more: it does no harm to withdraw twice
    }
    try {
        co_await alive(this, m_client.send(request));
        co_return;
    } catch (const RequestError &error) {
        // "Not found" keeps its note, since the search below has yet to show what is public. Other
        // refusals changed nothing, so their note ends; after an unclear outcome it stays.
        if (!error.isNotFound()) {
            if (error.isRefusal())
                feed_changes::end(creation.id);
            throw;
        }
    }
    // Another machine has withdrawn it, and may have published it anew.
    const std::optional<Publication> newer = co_await alive(this, lookUp(creation.id, account()));
    if (!newer)
        co_return;
    // Going on with the same id could repeat forever. Only a different one, say B after A was not
    // found, leads to another round.
    if (newer->remoteID == creation.publication->remoteID)
        throw Error("The service still shows it. Please try again.");
    creation.publication = newer;
    co_await alive(this, withdraw(creation));
}

} // namespace tindrel
