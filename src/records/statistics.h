/*
 * Defines the figures that are monitored: the users of an application, the resources of a process,
 * and in MonitorStatisticsV2 a single number under a key. A key is made either from text, which is
 * filtered, or from its separate parts, as the constants below are, which also carry a title, a
 * rounding level and a position. Since only the key's text is written, a key that has been read
 * equals its constant but lacks those three.
 */
#pragma once

#include "core/record_numbered.h"
#include "records/application.h"

namespace tindrel
{

// How many people use an application.
struct MonitorStatistics {
    qint64 dailyActiveUsers = 0;
    qint64 monthlyActiveUsers = 0;
    qint64 totalUsers = 0;
    App app;

    bool operator==(const MonitorStatistics &) const = default;
};
BOOST_DESCRIBE_STRUCT(MonitorStatistics, (), (dailyActiveUsers, monthlyActiveUsers, totalUsers, app))

// What one process takes.
struct MonitorSystemMetrics {
    qint64 virtualMemoryBytes = 0;
    qint64 residentMemoryBytes = 0;
    qint64 startTimeSeconds = 0;
    qint64 cpuSeconds = 0;
    qint64 maxFileDescriptors = 0;
    qint64 openFileDescriptors = 0;
    double cpuUsage = 0;

    bool operator==(const MonitorSystemMetrics &) const = default;
};
BOOST_DESCRIBE_STRUCT(MonitorSystemMetrics, (),
                      (virtualMemoryBytes, residentMemoryBytes, startTimeSeconds, cpuSeconds,
                       maxFileDescriptors, openFileDescriptors, cpuUsage))

// One number under a key.
struct MonitorStatisticsV2 {
    // With codesAsNumber these values travel as numbers, so changing one changes the written form;
    // a higher number stands for a higher place.
    enum class Position { pinned = 4, top = 3, middle = 2, bottom = 1 };
    BOOST_DESCRIBE_NESTED_ENUM(Position, pinned, top, middle, bottom)
    friend constexpr bool codesAsNumber(Position) { return true; }

    // Only the text travels, and it alone says which keys are equal.
    struct Key {
        Key() = default;
        // The text "Total users 2" gives "Totalusers": blanks and digits drop out and the case
        // stays.
        explicit Key(const QString &text); // keeps letters, "-" and "_"
        // Takes rawValue unfiltered; a character that the filter drops would make the key unequal
        // to itself after writing and reading.
        Key(QString rawValue, QString title, qint64 roundingLevel, Position position);

        QString rawValue;
        std::optional<QString> title;
        std::optional<qint64> roundingLevel;
        std::optional<Position> position;

        bool operator==(const Key &other) const { return rawValue == other.rawValue; }

        // These are only declared here, because Key is still incomplete inside its own body; the
        // inline definitions follow below the outer struct.
        static const Key emailsSent;
        static const Key textsSent;
        static const Key dailyActiveUsers;
        static const Key monthlyActiveUsers;
        static const Key totalUsers;
    };

    Key key;
    double value = 0;
    std::optional<QString> title;
    // This and the position are the record's own; setting the key does not bring over the values
    // it carries.
    qint64 roundingLevel = 0;
    Position position = Position::bottom;
    std::optional<QDateTime> createdDate;
    std::optional<QDateTime> updatedDate;
    std::optional<QDateTime> deletedDate;

    // Two records can be equal although their keys differ in title, rounding level or position,
    // since Key compares by text only.
    bool operator==(const MonitorStatisticsV2 &) const = default;

    // Of two with the same key; an Error tells when they differ.
    static MonitorStatisticsV2 sum(const MonitorStatisticsV2 &left, const MonitorStatisticsV2 &right);
    static MonitorStatisticsV2 difference(const MonitorStatisticsV2 &left, const MonitorStatisticsV2 &right);
};
BOOST_DESCRIBE_STRUCT(MonitorStatisticsV2, (),
                      (key, value, title, roundingLevel, position, createdDate, updatedDate, deletedDate))

inline const MonitorStatisticsV2::Key MonitorStatisticsV2::Key::emailsSent{"emails_sent", "Emails Sent", 0,
                                                                           Position::bottom};
inline const MonitorStatisticsV2::Key MonitorStatisticsV2::Key::textsSent{"texts_sent", "Texts Sent", 0,
                                                                          Position::bottom};
inline const MonitorStatisticsV2::Key MonitorStatisticsV2::Key::dailyActiveUsers{
    "daily_active_users", "Daily Active Users", 0, Position::pinned};
inline const MonitorStatisticsV2::Key MonitorStatisticsV2::Key::monthlyActiveUsers{
    "monthly_active_users", "Monthly Active Users", 0, Position::pinned};
inline const MonitorStatisticsV2::Key MonitorStatisticsV2::Key::totalUsers{"total_users", "Total Users", 0,
                                                                           Position::pinned};

template <>
struct Codec<MonitorStatisticsV2::Key> {
    using Key = MonitorStatisticsV2::Key;

    static Key read(const QJsonValue &json, DateForm) { return Key(detail::readText(json)); }
    static QJsonValue write(const Key &key, DateForm) { return key.rawValue; }
};

} // namespace tindrel
