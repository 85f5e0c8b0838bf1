#pragma once

#include "net/request_client.h"
#include "records/paginated_response.h"
#include "services/creations/feed_changes.h"
#include "services/session.h"

namespace tindrel
{

// Puts records on one of the service's feeds and takes them off again. Each change is noted in
// services/creations/feed_changes.h before it leaves. The note goes when the service refuses; otherwise it is
// the caller's to end, once the library holds what came of the change.
class Publisher : public QObject
{
protected:
    // The paths of the feed, and of what one user has put there.
    Publisher(RequestClient &client, const Session &session, QString feed, QString ofUser);

    // Throws unless this is who is signed in: what somebody publishes never goes out under the next one's name.
    void requireAuthor(const QString &account) const;

    // `id` is the record's on this machine.
    template <typename Published, typename Record>
    QCoro::Task<Published> add(Record record, QUuid id, QString account);

    // One that is no longer there counts as withdrawn.
    QCoro::Task<> withdraw(QUuid id, std::optional<QUuid> remoteID);

    // What of a change is on the feed now. `isSame` knows the record by its id on this machine.
    template <typename Published>
    QCoro::Task<std::optional<Published>> find(feed_changes::Change change,
                                               bool (*isSame)(const Published &, const QUuid &));

private:
    QString account() const; // throws when nobody is signed in

    RequestClient &m_client;
    const Session &m_session;
    QString m_feed;
    QString m_ofUser;
};

template <typename Published, typename Record>
QCoro::Task<Published> Publisher::add(Record record, QUuid id, QString account)
{
    const Request request = Request::post(m_feed).with(record).needsToken();
    requireAuthor(account);
    feed_changes::begin(id, account);
    try {
        co_return co_await alive(this, m_client.request<Published>(request));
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
QCoro::Task<std::optional<Published>> Publisher::find(feed_changes::Change change,
                                                      bool (*isSame)(const Published &, const QUuid &))
{
    constexpr qint64 perPage = 100;
    const Request all = Request::get(m_ofUser, {change.account}).query("per", QString::number(perPage));
    for (qint64 number = 0;; ++number) {
        const Request request = all.query("page", QString::number(number));
        const auto page = co_await alive(this, m_client.request<PaginatedResponse<Published>>(request));
        for (const Published &item : page.items) {
            if (isSame(item, change.id))
                co_return item;
        }
        const bool isLast = page.items.isEmpty() || (number + 1) * perPage >= page.metadata.total;
        if (isLast)
            co_return std::nullopt;
    }
}

} // namespace tindrel
