#pragma once

#include "core/endpoints.h"
#include "services/account.h"
#include "services/device_registration.h"
#include "services/heartbeat.h"
#include "services/session.h"

namespace tindrel
{

// Everything that speaks with the service. The application has one, and hands out its parts.
//
//   Network network;
//   provide(engine, &network.session);
//   launch(network.session.restore());
class Network : public QObject
{
    Q_OBJECT

public:
    explicit Network(const Endpoints &endpoints = Endpoints::current(), Clock &clock = Clock::system(),
                     QObject *parent = nullptr);

    Endpoints endpoints;
    RequestClient client;
    Keychain keychain;
    Device device;
    Session session;
    Account account;
    DeviceRegistration registration;
    Heartbeat heartbeat;
};

} // namespace tindrel
