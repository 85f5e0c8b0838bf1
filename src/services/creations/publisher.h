#pragma once

#include "net/request_client.h"
#include "records/paginated_response.h"
#include "services/session.h"

#include <QCoroTimer>
#include <QSet>

namespace tindrel
{

// Puts records on one of the service's feeds, each once: when the answer is lost, it looks among the user's
// own publications for what became of it.
class Publisher : public QObject
{
protected:
    // The paths of the feed, and of what one user has put there.
    Publisher(RequestClient &client, const Session &session, QString feed, QString ofUser);

    // `isSame` knows the record by the id that it has on this machine.
    template <typename Published, typename Record>
    QCoro::Task<Published> add(Record record, QUuid id, bool (*isSame)(const Published &, const QUuid &));

    // One that is no longer there counts as withdrawn.
    QCoro::Task<> withdraw(std::optional<QUuid> remoteID);

private:
    template <typename Published>
    QCoro::Task<Published> lookUp(QUuid id, bool (*isSame)(const Published &, const QUuid &),
                                  RequestError lost);
    template <typename Published>
    QCoro::Task<std::optional<Published>> find(QUuid id, bool (*isSame)(const Published &, const QUuid &));

    RequestClient &m_client;
    const Session &m_session;
    QString m_feed;
    QString m_ofUser;
    QSet<QUuid> m_uncertain; // may be public or not
};

template <typename Published, typename Record>
QCoro::Task<Published> Publisher::add(Record record, QUuid id,
                                      bool (*isSame)(const Published &, const QUuid &))
{
    if (m_uncertain.contains(id)) {
        const std::optional<Published> found = co_await alive(this, find<Published>(id, isSame));
        m_uncertain.remove(id);
        if (found)
            co_return *found;
    }
    const Request request = Request::post(m_feed).with(record).needsToken();
    std::optional<RequestError> lost;
    try {
        co_return co_await alive(this, m_client.request<Published>(request));
    } catch (const RequestError &error) {
        if (!error.isOutcomeUnknown())
            throw;
        lost = error;
    }
    m_uncertain.insert(id);
    co_return co_await alive(this, lookUp<Published>(id, isSame, *lost));
}

// The line that broke may take a while to come back.
template <typename Published>
QCoro::Task<Published> Publisher::lookUp(QUuid id, bool (*isSame)(const Published &, const QUuid &),
                                         RequestError lost)
{
    for (const int seconds : {0, 1, 2, 4, 8}) {
        co_await alive(this, QCoro::sleepFor(std::chrono::seconds(seconds)));
        std::optional<Published> found;
        try {
            found = co_await alive(this, find<Published>(id, isSame));
        } catch (const RequestError &) {
            continue;
        }
        if (!found) // yet: the service may still be at it, so the next try looks again
            throw RequestError::unanswered(QNetworkReply::RemoteHostClosedError);
        m_uncertain.remove(id);
        co_return *found;
    }
    throw lost;
}

template <typename Published>
QCoro::Task<std::optional<Published>> Publisher::find(QUuid id,
                                                      bool (*isSame)(const Published &, const QUuid &))
{
    constexpr qint64 perPage = 100;
    const Request own = Request::get(m_ofUser, {m_session.userId()}).query("per", QString::number(perPage));
    for (qint64 number = 0;; ++number) {
        const Request request = own.query("page", QString::number(number));
        const auto page = co_await alive(this, m_client.request<PaginatedResponse<Published>>(request));
        for (const Published &item : page.items) {
            if (isSame(item, id))
                co_return item;
        }
        const bool isLast = page.items.isEmpty() || (number + 1) * perPage >= page.metadata.total;
        if (isLast)
            co_return std::nullopt;
    }
}

} // namespace tindrel
