#include "services/language/device_stat.h"

#include "core/formats.h"
#include "services/device.h"

namespace tindrel
{

DeviceStat::DeviceStat(QObject *parent) : QObject(parent)
{
    using namespace std::chrono_literals;
    connect(&m_timer, &QTimer::timeout, this, &DeviceStat::updateGPUUsage);
    m_timer.start(2s);
}

void DeviceStat::updateGPUUsage()
{
    const compute::MemoryUse usage = compute::MemoryUse::now() - m_initialGPUSnapshot;
    if (usage == m_gpuUsage)
        return;
    m_gpuUsage = usage;
    emit gpuUsageChanged();
}

QString DeviceStat::active() const
{
    return memorySizeText(m_gpuUsage.activeMemory);
}

QString DeviceStat::details() const
{
    return QString("Active Memory: %1/%2\nCache Memory: %3/%4\nPeak Memory: %5")
        .arg(active(), memorySizeText(physicalMemory()), memorySizeText(m_gpuUsage.cacheMemory),
             memorySizeText(compute::cacheLimit), memorySizeText(m_gpuUsage.peakMemory));
}

} // namespace tindrel
