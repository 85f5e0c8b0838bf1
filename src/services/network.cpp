#include "services/network.h"

namespace tindrel
{

static constexpr auto tokenKey = "app.tindrel.authToken";

Network::Network(const Endpoints &hosts, QObject *parent)
    : QObject(parent)
    , endpoints(hosts)
    , client(endpoints.api)
    , device(keychain, {QString(tokenKey) + "deviceID", "deviceID"})
    , session(client, keychain, device, {endpoints.api.authority(), tokenKey})
    , account(client)
    , heartbeat(client)
{
    connect(&session, &Session::began, this, [this] {
        if (!client.token().isEmpty())
            heartbeat.open(endpoints.socketPath("/v1/heartbeat"));
    });
    connect(&session, &Session::ended, &heartbeat, &Heartbeat::close);
}

} // namespace tindrel
