#pragma once

#include "records/user_micro.h"

namespace tindrel
{

// The systems that the service can address notifications to.
enum class OperatingSystem { iOS, macOS, android };
BOOST_DESCRIBE_ENUM(OperatingSystem, iOS, macOS, android)

// Registers a device of the signed-in account, or updates it when `id` is known.
struct AuthDevicePut {
    std::optional<QUuid> id;
    std::optional<QString> pushToken;
    OperatingSystem system = OperatingSystem::macOS;
    QString osVersion;
    std::optional<QList<QString>> channels;

    bool operator==(const AuthDevicePut &) const = default;
};
BOOST_DESCRIBE_STRUCT(AuthDevicePut, (), (id, pushToken, system, osVersion, channels))

// A registered device as the service knows it.
struct AuthDeviceGlobal {
    QList<QString> channels;
    std::optional<QUuid> id;
    QString osVersion;
    std::optional<QString> pushToken;
    OperatingSystem system = OperatingSystem::macOS;
    User::Micro user;

    bool operator==(const AuthDeviceGlobal &) const = default;
};
BOOST_DESCRIBE_STRUCT(AuthDeviceGlobal, (), (channels, id, osVersion, pushToken, system, user))

} // namespace tindrel
