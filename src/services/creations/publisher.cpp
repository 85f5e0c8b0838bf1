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

QCoro::Task<> Publisher::withdraw(std::optional<QUuid> remoteID)
{
    constexpr int notFound = 404;
    if (!remoteID)
        throw Error(Error::Kind::noID);
    const Request request = Request::remove(m_feed + "/{id}", {idText(*remoteID)}).needsToken().repeatable();
    try {
        co_await m_client.send(request);
    } catch (const RequestError &error) {
        if (error.status() != notFound)
            throw;
    }
}

} // namespace tindrel
