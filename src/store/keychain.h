#pragma once

#include "core/task.h"

#include <optional>

namespace tindrel
{

// Secrets in the keychain of the desktop. They are written to no other place.
class Keychain : public QObject
{
    Q_OBJECT

public:
    struct Place {
        QString service;
        QString account;
    };

    using QObject::QObject;

    // Nothing where nothing is stored. A locked keychain has the desktop ask for its password where something
    // is. Each throws a KeychainError when the keychain doesn't answer or stays locked.
    QCoro::Task<std::optional<QString>> read(Place place);
    QCoro::Task<> write(Place place, QString secret);
    QCoro::Task<> remove(Place place);
};

class KeychainError : public Error
{
public:
    enum class Cause { missing, locked, failed };

    explicit KeychainError(Cause cause);

    Cause cause() const { return m_cause; }

private:
    Cause m_cause;
};

} // namespace tindrel
