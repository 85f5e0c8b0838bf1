#pragma once

#include "core/record.h"

namespace tindrel
{

// Everything that travels on the heartbeat channel, in both directions.
namespace heartbeat
{

struct Authenticate {
    static constexpr auto caseName = "authenticate";
    QString token;
    bool operator==(const Authenticate &) const = default;
};
BOOST_DESCRIBE_STRUCT(Authenticate, (), (token))

// A failure to show to the user; never sent.
struct Failure {
    static constexpr auto caseName = "error";
    QString message;
    bool operator==(const Failure &) const = default;
};
BOOST_DESCRIBE_STRUCT(Failure, (), (message))

struct Event {
    static constexpr auto caseName = "event";
    QJsonValue _0;
    bool operator==(const Event &) const = default;
};
BOOST_DESCRIBE_STRUCT(Event, (), (_0))

struct Activity {
    static constexpr auto caseName = "activity";
    bool operator==(const Activity &) const = default;
};
BOOST_DESCRIBE_STRUCT(Activity, (), ())

struct Pulse {
    static constexpr auto caseName = "pulse";
    bool operator==(const Pulse &) const = default;
};
BOOST_DESCRIBE_STRUCT(Pulse, (), ())

// Sent by the service once it accepts the connection.
struct Connected {
    static constexpr auto caseName = "connected";
    bool operator==(const Connected &) const = default;
};
BOOST_DESCRIBE_STRUCT(Connected, (), ())

struct MemoryWarning {
    static constexpr auto caseName = "memoryWarning";
    bool operator==(const MemoryWarning &) const = default;
};
BOOST_DESCRIBE_STRUCT(MemoryWarning, (), ())

} // namespace heartbeat

using HeartbeatEvent =
    std::variant<heartbeat::Authenticate, heartbeat::Failure, heartbeat::Event, heartbeat::Activity,
                 heartbeat::Pulse, heartbeat::Connected, heartbeat::MemoryWarning>;

enum class HeartbeatStatus { initializing, connecting, connected, offline };
BOOST_DESCRIBE_ENUM(HeartbeatStatus, initializing, connecting, connected, offline)

// How busy a user was: time, activity events and pulses of a day.
struct Engagement {
    double durationSeconds = 0;
    qint64 activity = 0;
    qint64 pulses = 0;

    bool operator==(const Engagement &) const = default;

    Engagement &operator+=(const Engagement &other);
    Engagement &operator-=(const Engagement &other);
    Engagement &operator*=(double factor);
    Engagement &operator/=(double divisor);

    double activityRatio() const { return double(activity) / double(pulses); }
    double activeSeconds() const { return durationSeconds * activityRatio(); }
};
BOOST_DESCRIBE_STRUCT(Engagement, (), (durationSeconds, activity, pulses))

inline Engagement operator+(Engagement left, const Engagement &right)
{
    return left += right;
}
inline Engagement operator-(Engagement left, const Engagement &right)
{
    return left -= right;
}
inline Engagement operator*(Engagement tally, double factor)
{
    return tally *= factor;
}
inline Engagement operator/(Engagement tally, double divisor)
{
    return tally /= divisor;
}

} // namespace tindrel
