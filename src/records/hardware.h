#pragma once

#include "core/record.h"
#include "records/display_rows.h"

namespace tindrel
{

// One device of a user, as it introduces itself to the service.
struct Hardware {
    enum class Platform { iOS, iPadOS, visionOS, macOS, tvOS, watchOS, web, other, unknown };
    BOOST_DESCRIBE_NESTED_ENUM(Platform, iOS, iPadOS, visionOS, macOS, tvOS, watchOS, web, other, unknown)

    Platform platform = Platform::other;
    std::optional<QString> osVersion;
    QUuid deviceIdentifier;
    std::optional<QDateTime> createdDate;
    std::optional<QDateTime> updatedDate;
    std::optional<qint64> cpuCores;
    std::optional<qint64> activeCPUCores;
    std::optional<qint64> physicalMemory; // bytes
    std::optional<QString> diskSpace;     // free, ready to be shown
    std::optional<QString> usedDiskSpace;
    std::optional<QString> hostName;
    std::optional<bool> isLowPowerModeEnabled;

    bool operator==(const Hardware &) const = default;

    DisplayRows displayRows() const;
    DisplayRows summaryRows() const;
    static QString formattedByteCount(qint64 bytes, bool decimal);
};
BOOST_DESCRIBE_STRUCT(Hardware, (),
                      (platform, osVersion, deviceIdentifier, createdDate, updatedDate, cpuCores,
                       activeCPUCores, physicalMemory, diskSpace, usedDiskSpace, hostName,
                       isLowPowerModeEnabled))

} // namespace tindrel
