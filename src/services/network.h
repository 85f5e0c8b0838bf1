#pragma once

#include "core/endpoints.h"
#include "records/app_name.h"
#include "services/account.h"
#include "services/device_registration.h"
#include "services/heartbeat.h"
#include "services/qml_record.h"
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
    Q_PROPERTY(QString app READ appName CONSTANT)
    Q_PROPERTY(bool offlineMode MEMBER offlineMode NOTIFY offlineModeChanged)
    Q_PROPERTY(QVariant updateAvailable READ updateAvailable NOTIFY updateAvailableChanged)

public:
    explicit Network(const Endpoints &endpoints = Endpoints::current(), Clock &clock = Clock::system(),
                     QObject *parent = nullptr);

    // Looks for another build than this, which `updateAvailable` then describes: undefined before.
    QCoro::Task<> checkForUpdate();
    QVariant updateAvailable() const { return forQml(m_updateAvailable); }

    static constexpr DebugLevel debugLevel = DebugLevel::production;
    AppName app = AppName::tindrel; // as which of the maker's applications this one runs
    bool offlineMode = false;       // without the service
    Endpoints endpoints;
    RequestClient client;
    Keychain keychain;
    Device device;
    Session session;
    Account account;
    DeviceRegistration registration;
    Heartbeat heartbeat;

signals:
    void offlineModeChanged();
    void updateAvailableChanged();

private:
    QString appName() const { return app.rawValue; }

    std::optional<Binary> m_updateAvailable;
};

} // namespace tindrel
