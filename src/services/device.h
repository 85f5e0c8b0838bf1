#pragma once

#include "records/hardware.h"
#include "store/keychain.h"

namespace tindrel
{

qint64 physicalMemory(); // in bytes

// This machine, as it introduces itself to the service. It keeps one identifier across accounts and launches.
class Device : public QObject
{
    Q_OBJECT

public:
    // `place` holds the identifier in the keychain.
    Device(Keychain &keychain, Keychain::Place place, QObject *parent = nullptr);

    // Never fails: while the keychain can't be read, one temporary identifier serves the whole run.
    QCoro::Task<Hardware> currentHardware();

private:
    QCoro::Task<QUuid> identifier();

    Keychain &m_keychain;
    Keychain::Place m_place;
    QUuid m_identifier;
};

} // namespace tindrel
