#include "records/hardware.h"

namespace tindrel
{

DisplayRows Hardware::displayRows() const
{
    DisplayRows rows{{"Platform", nameOf(platform)}};
    const auto add = [&rows](const QString &label, const std::optional<QString> &text) {
        if (text)
            rows.append({label, *text});
    };
    const auto number = [](std::optional<qint64> value) {
        return value ? std::optional(QString::number(*value)) : std::nullopt;
    };
    add("OS Version", osVersion);
    add("Device Identifier", idText(deviceIdentifier));
    add("CPU Cores", number(cpuCores));
    add("Active CPU Cores", number(activeCPUCores));
    add("Physical Memory", number(physicalMemory));
    add("Disk Space", diskSpace);
    add("Used Disk Space", usedDiskSpace);
    add("Host Name", hostName);
    if (isLowPowerModeEnabled)
        add("Low Power Mode Enabled", *isLowPowerModeEnabled ? "true" : "false");
    return rows;
}

DisplayRows Hardware::summaryRows() const
{
    QString specs;
    if (cpuCores)
        specs += QString("CPU Cores: %1, ").arg(*cpuCores);
    if (physicalMemory)
        specs += "Memory: " + formattedByteCount(*physicalMemory, true);

    DisplayRows rows{{"OS", nameOf(platform) + ' ' + osVersion.value_or("")}, {"Specs", specs}};
    if (hostName)
        rows.append({"Host Name", *hostName});
    return rows;
}

// The next unit is taken only when the count exceeds the base: 1000000 bytes are "1000 KB".
QString Hardware::formattedByteCount(qint64 bytes, bool decimal)
{
    static constexpr const char *units[] = {"bytes", "KB", "MB", "GB", "TB", "PB", "EB"};
    const qint64 base = decimal ? 1000 : 1024;
    size_t unit = 0;
    while (bytes > base && unit + 1 < std::size(units)) {
        bytes /= base;
        ++unit;
    }
    return QString("%1 %2").arg(bytes).arg(units[unit]);
}

} // namespace tindrel
