#pragma once

#include "net/request_client.h"
#include "records/creation.h"
#include "records/paginated_response.h"
#include "services/creations/feed_changes.h"
#include "services/library.h"
#include "services/session.h"

namespace tindrel
{

// One kind of creation, with its library on this machine and its feed at the service. Only here do their
// records change.
//
// Each change of the feed is noted in feed_changes.h before it leaves. The note goes when the service refuses;
// otherwise it is the caller's to end, once the library holds what came of the change.
class Gallery : public QObject
{
public:
    bool isLoaded() const { return m_library.loaded(); }
    QCoro::Task<> load() { return m_library.load(); }
    std::optional<Creation> find(const QUuid &id) const;
    // Into the library, with this file, as if it had been made here.
    virtual QCoro::Task<> add(Creation creation, QString file) = 0;
    QCoro::Task<> remove(QList<QUuid> ids) { return m_library.remove(std::move(ids)); }
    // Throws where the disk is full; it is shown as it is even then.
    virtual void setPublication(const QUuid &id, const std::optional<Publication> &publication) = 0;

    // Puts one of the library on the feed of this account: its files go up first, then its record.
    virtual QCoro::Task<Publication> publish(QUuid id, QString account) = 0;
    // One that is no longer there counts as withdrawn.
    QCoro::Task<> withdraw(Creation creation);
    // As what this account has it on the feed now.
    virtual QCoro::Task<std::optional<Publication>> lookUp(QUuid id, QString account) = 0;

protected:
    // The paths of the feed, and of what one user has put there.
    Gallery(LibraryModel &library, RequestClient &client, const Session &session, QString feed,
            QString ofUser);

    // Throws unless this is who is signed in: what somebody publishes never goes out under the next one's name.
    void requireAuthor(const QString &account) const;

    // For the two kinds, which say how their published records are called.
    template <typename Published, typename Record>
    QCoro::Task<Publication> send(Record record, QUuid id, QString account);
    template <typename Published>
    QCoro::Task<std::optional<Publication>> lookUpAs(QUuid id, QString account);

private:
    QString account() const; // throws when nobody is signed in

    LibraryModel &m_library;
    RequestClient &m_client;
    const Session &m_session;
    QString m_feed;
    QString m_ofUser;
};

template <typename Published, typename Record>
QCoro::Task<Publication> Gallery::send(Record record, QUuid id, QString account)
{
    const Request request = Request::post(m_feed).with(record).needsToken();
    requireAuthor(account);
    feed_changes::begin(id, account);
    try {
        const Creation answer = co_await alive(this, m_client.request<Published>(request));
        if (!answer.publication)
            throw RequestError::unreadable(200, Error(Error::Kind::noID));
        co_return *answer.publication;
    } catch (const RequestError &error) {
        const bool neverArrived = error.isUnanswered() && !error.isOutcomeUnknown();
        if (neverArrived || error.isRefusal())
            feed_changes::end(id);
        else
            feed_changes::renew(id); // it was with the service until now
        throw;
    }
}

template <typename Published>
QCoro::Task<std::optional<Publication>> Gallery::lookUpAs(QUuid id, QString account)
{
    constexpr qint64 perPage = 100;
    const Request all = Request::get(m_ofUser, {account}).query("per", QString::number(perPage));
    for (qint64 number = 0;; ++number) {
        const Request request = all.query("page", QString::number(number));
        const auto page = co_await alive(this, m_client.request<PaginatedResponse<Published>>(request));
        for (const Creation item : page.items) {
            if (item.id == id)
                co_return item.publication;
        }
        const bool isLast = page.items.isEmpty() || (number + 1) * perPage >= page.metadata.total;
        if (isLast)
            co_return std::nullopt;
    }
}

} // namespace tindrel
