/*
 * Removes one publication by its remote id, and throws for a missing id or any failed request
 * except a 404.
 */
#include "services/creations/withdrawal.h"

#include "core/id.h"

namespace tindrel
{

QCoro::Task<> withdraw(RequestClient &client, QString path, std::optional<QUuid> remoteID)
{
    constexpr int notFound = 404;
    if (!remoteID)
        throw Error(Error::Kind::noID);
    const Request request = Request::remove(path, {idText(*remoteID)}).needsToken();
    try {
        co_await client.send(request);
    } catch (const RequestError &error) {
        if (error.status() != notFound)
            throw;
    }
}

} // namespace tindrel
