/*
 * Keeps the service's record of this device in one JSON file for each account and renews it with
 * PUT requests. registerDevice first sees to it that a record exists; then, where a push source is
 * set, it sends the address under the id of that record. Both requests go through updateDevice,
 * which stores the answer where current reads it.
 */
#include "services/device_registration.h"

#include "core/files.h"
#include "core/paths.h"
#include "services/log.h"

#include <QFile>
#include <QSysInfo>

namespace tindrel
{

static QString fileOf(const QString &account)
{
    return paths::state() + "/CurrentDevice-" + account + ".json";
}

DeviceRegistration::DeviceRegistration(RequestClient &client, QObject *parent)
    : QObject(parent)
    , m_client(client)
{
}

// A file that can't be read or parsed counts as no record, so the next registerDevice sends a
// request without an id.
std::optional<AuthDeviceGlobal> DeviceRegistration::current(const QString &account)
{
    if (!QFile::exists(fileOf(account)))
        return std::nullopt;
    try {
        return fromJson<AuthDeviceGlobal>(readFile(fileOf(account)));
    } catch (const Error &error) {
        qCWarning(lcSession).noquote() << "The device is registered anew:" << error.message();
        return std::nullopt;
    }
}

QCoro::Task<> DeviceRegistration::registerDevice(QString account)
{
    if (!current(account)) {
        // The service knows desktops by this name.
        const AuthDevicePut device{.system = OperatingSystem::macOS,
                                   .osVersion = QSysInfo::prettyProductName()};
        co_await alive(this, updateDevice(account, device));
    }
    if (!m_pushSource)
        co_return;
    const auto token = co_await alive(this, m_pushSource());
    if (!token)
        co_return;
    // Read after both waits: the first registration may have just written the record whose id is
    // needed here.
    const auto known = current(account);
    if (!known)
        co_return;
    const AuthDevicePut device{.id = known->id,
                               .pushToken = QString::fromLatin1(token->toHex()),
                               .system = known->system,
                               .osVersion = known->osVersion,
                               .channels = known->channels};
    co_await alive(this, updateDevice(account, device));
}

QCoro::Task<> DeviceRegistration::updateDevice(QString account, AuthDevicePut device)
{
    const Request update = Request::put("/v1/notify/update").with(device);
    const auto answer = co_await alive(this, m_client.request<AuthDeviceGlobal>(update));
    // Reached only with an answer: a request that throws leaves the former file as it was.
    writeFile(fileOf(account), toJson(answer));
}

} // namespace tindrel
