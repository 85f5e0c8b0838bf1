#pragma once

#include "records/hardware.h"
#include "records/heartbeat.h"
#include "records/ip_log.h"
#include "records/statistics.h"

namespace tindrel
{

// A user of one of the applications, as the hub knows them.
namespace OrbiskUserRepresentable
{

struct Micro {
    std::optional<QString> username;
    std::optional<QString> profilePicURL;
    std::optional<QDateTime> lastConnected;
    std::optional<QString> name;
    AppName appName;
    std::optional<QUuid> id;
    std::optional<IPLog> lastIPLog;
    std::optional<QMap<QString, Engagement>> dailyEngagement;
    std::optional<QList<Hardware>> hardware;

    bool operator==(const Micro &) const = default;
};
BOOST_DESCRIBE_STRUCT(Micro, (),
                      (username, profilePicURL, lastConnected, name, appName, id, lastIPLog, dailyEngagement,
                       hardware))

} // namespace OrbiskUserRepresentable

// What travels between the hub, the applications' servers and its clients.
namespace orbisk
{

struct Log {
    static constexpr auto caseName = "log";
    QString _0;
    bool operator==(const Log &) const = default;
};
BOOST_DESCRIBE_STRUCT(Log, (), (_0))

struct AuthenticateServer {
    static constexpr auto caseName = "authenticateServer";
    QString _0;
    AppName appName;
    bool operator==(const AuthenticateServer &) const = default;
};
BOOST_DESCRIBE_STRUCT(AuthenticateServer, (), (_0, appName))

struct AuthenticateClient {
    static constexpr auto caseName = "authenticateClient";
    QString _0;
    bool operator==(const AuthenticateClient &) const = default;
};
BOOST_DESCRIBE_STRUCT(AuthenticateClient, (), (_0))

struct Connected {
    static constexpr auto caseName = "connected";
    bool operator==(const Connected &) const = default;
};
BOOST_DESCRIBE_STRUCT(Connected, (), ())

struct Statistics {
    static constexpr auto caseName = "statistics";
    QList<MonitorStatisticsV2> _0;
    bool operator==(const Statistics &) const = default;
};
BOOST_DESCRIBE_STRUCT(Statistics, (), (_0))

struct SystemMetrics {
    static constexpr auto caseName = "systemMetrics";
    QMap<AppName, QList<MonitorStatisticsV2>> _0;
    bool operator==(const SystemMetrics &) const = default;
};
BOOST_DESCRIBE_STRUCT(SystemMetrics, (), (_0))

struct ConcurrentUsers {
    static constexpr auto caseName = "concurrentUsers";
    QMap<AppName, QList<OrbiskUserRepresentable::Micro>> _0;
    bool operator==(const ConcurrentUsers &) const = default;
};
BOOST_DESCRIBE_STRUCT(ConcurrentUsers, (), (_0))

} // namespace orbisk

using OrbiskEvent =
    std::variant<orbisk::Log, orbisk::AuthenticateServer, orbisk::AuthenticateClient, orbisk::Connected,
                 orbisk::Statistics, orbisk::SystemMetrics, orbisk::ConcurrentUsers>;

// As it is sent. Throws a CodingError when a number in it is not finite.
inline QByteArray jsonData(const OrbiskEvent &event)
{
    return toJson(event, DateForm::secondsSince2001);
}

} // namespace tindrel
