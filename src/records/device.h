#pragma once

#include "core/record.h"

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

} // namespace tindrel
