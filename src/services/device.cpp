/*
 * Describes this machine from what the system reports, together with an identifier kept in the
 * keychain. currentHardware() gathers the facts anew at each call, while identifier() reads the
 * keychain until it has a value and then answers from memory.
 */
#include "services/device.h"

#include "core/formats.h"
#include "core/id.h"

#include <QDir>
#include <QFile>
#include <QStorageInfo>
#include <QSysInfo>
#include <unistd.h>

namespace tindrel
{

static bool isLowPowerModeEnabled()
{
    QFile profile("/sys/firmware/acpi/platform_profile");
    // Where the system has no such file, the answer is false.
    return profile.open(QIODevice::ReadOnly) && profile.readAll().trimmed() == "low-power";
}

qint64 physicalMemory()
{
    // Widened before multiplying, so that the product is worked out in 64 bits.
    return qint64(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGE_SIZE);
}

Device::Device(Keychain &keychain, Keychain::Place place, QObject *parent)
    : QObject(parent)
    , m_keychain(keychain)
    , m_place(std::move(place))
{
}

QCoro::Task<Hardware> Device::currentHardware()
{
    Hardware device;
    device.deviceIdentifier = co_await identifier();
    device.platform = Hardware::Platform::other;
    device.osVersion = QSysInfo::prettyProductName();
    device.cpuCores = sysconf(_SC_NPROCESSORS_CONF);
    device.activeCPUCores = sysconf(_SC_NPROCESSORS_ONLN);
    device.physicalMemory = physicalMemory();
    const QStorageInfo disk(QDir::homePath());
    if (disk.isValid()) {
        device.diskSpace = byteCountText(disk.bytesFree());
        // With 100 GB in all and 40 GB free, this says 60 GB.
        device.usedDiskSpace = byteCountText(disk.bytesTotal() - disk.bytesFree());
    }
    device.hostName = QSysInfo::machineHostName();
    device.isLowPowerModeEnabled = isLowPowerModeEnabled();
    co_return device;
}

QCoro::Task<QUuid> Device::identifier()
{
    if (!m_identifier.isNull())
        co_return m_identifier;

    std::optional<QString> stored;
    bool readable = true;
    try {
        stored = co_await alive(this, m_keychain.read(m_place));
    } catch (const KeychainError &) {
        readable = false;
    }
    // Another call may have been quicker.
    if (!m_identifier.isNull())
        co_return m_identifier;
    // Nothing stored and text that is no UUID both give a null one, and so a new identifier.
    m_identifier = QUuid::fromString(stored.value_or(QString()));
    if (m_identifier.isNull()) {
        m_identifier = QUuid::createUuid();
        // After a failed read there may still be an identifier in the keychain; writing would
        // replace it. The new one then lasts only as long as this object.
        if (readable)
            launch(m_keychain.write(m_place, idText(m_identifier)), "storing of the device identifier");
    }
    co_return m_identifier;
}

} // namespace tindrel
