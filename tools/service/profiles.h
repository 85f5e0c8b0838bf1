#pragma once

#include "records/user.h"
#include "service/service.h"

namespace tindrel::service
{

// What people see of an account.
User::Micro authorOf(const Service &service, const QString &account);
User::Global profileOf(const Service &service, const QString &account); // counts what it has published

RelationshipStatus relationshipOf(const State &state, const QString &from, const QString &to);

// Samples are kept without the service's own address, which changes with its port.
template <typename Text>
void complete(const Service &service, Text &address)
{
    if (const std::optional<QString> path = address; path && path->startsWith('/'))
        address = service.origin() + *path;
}

} // namespace tindrel::service
