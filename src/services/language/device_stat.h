#pragma once

#include "compute/language/memory_use.h"

#include <QObject>
#include <QTimer>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// What language models hold in memory, looked at every two seconds: first as it is, then as the difference
// from the start.
class DeviceStat : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString active READ active NOTIFY gpuUsageChanged)
    Q_PROPERTY(QString details READ details NOTIFY gpuUsageChanged)

public:
    explicit DeviceStat(QObject *parent = nullptr);

    const compute::MemoryUse &gpuUsage() const { return m_gpuUsage; }
    const compute::MemoryUse &initialGPUSnapshot() const { return m_initialGPUSnapshot; }
    QString active() const;  // "2.1 GB"
    QString details() const; // a line each for what is active, kept for reuse and the most so far

signals:
    void gpuUsageChanged();

private:
    void updateGPUUsage();

    const compute::MemoryUse m_initialGPUSnapshot = compute::MemoryUse::now();
    compute::MemoryUse m_gpuUsage = m_initialGPUSnapshot;
    QTimer m_timer;
};

} // namespace tindrel
