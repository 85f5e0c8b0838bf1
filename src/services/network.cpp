/*
 * Builds the parts that speak with the service and ties them together by signals. A session that
 * begins opens the heartbeat and registers the device, a connected heartbeat makes the session
 * catch up, and the session's end closes the heartbeat.
 */
#include "services/network.h"

namespace tindrel
{

static constexpr auto tokenKey = "app.tindrel.authToken";

Network::Network(const Endpoints &hosts, Clock &clock, QObject *parent)
    : QObject(parent)
    , endpoints(hosts)
    , client(endpoints.api)
    , device(keychain, {QString(tokenKey) + "deviceID", "deviceID"})
    , session(client, keychain, device, {endpoints.api.authority(), tokenKey}, clock)
    , account(client)
    , registration(client)
    , heartbeat(client, clock)
{
    connect(&session, &Session::began, this, [this] {
        // A session can begin without a token, and then neither of the two is started.
        if (client.token().isEmpty())
            return;
        heartbeat.open(endpoints.socketPath("/v1/heartbeat"));
        if (!session.userId().isEmpty())
            launch(registration.registerDevice(session.userId()), "registration of this device");
    });
    connect(&heartbeat, &Heartbeat::statusChanged, this, [this] {
        // Holds for each new connection, not just the first.
        if (heartbeat.status() == HeartbeatStatus::connected)
            session.catchUp();
    });
    connect(&session, &Session::ended, &heartbeat, &Heartbeat::close);
}

QCoro::Task<> Network::checkForUpdate()
{
    const auto newest = co_await alive(this, account.checkForUpdate());
    // No answer leaves an update found earlier in place.
    if (!newest)
        co_return;
    m_updateAvailable = newest;
    emit updateAvailableChanged();
}

} // namespace tindrel
