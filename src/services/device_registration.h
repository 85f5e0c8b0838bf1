#pragma once

#include "net/request_client.h"
#include "records/device.h"

namespace tindrel
{

// The service's record of this machine as a device of the signed-in account, by which the account is
// notified. The last answer is kept, in one file for each account.
class DeviceRegistration : public QObject
{
    Q_OBJECT

public:
    // Gives the address at which a notification service reaches this machine.
    using PushSource = std::function<QCoro::Task<std::optional<QByteArray>>()>;

    explicit DeviceRegistration(RequestClient &client, QObject *parent = nullptr);

    // Without a source, as on desktops without such a service, devices are registered without an address.
    void setPushSource(PushSource source) { m_pushSource = std::move(source); }

    // Registers a device that has no record yet, then sends its address.
    QCoro::Task<> registerDevice(QString account);

    static std::optional<AuthDeviceGlobal> current(const QString &account);

private:
    QCoro::Task<> updateDevice(QString account, AuthDevicePut device);

    RequestClient &m_client;
    PushSource m_pushSource;
};

} // namespace tindrel
