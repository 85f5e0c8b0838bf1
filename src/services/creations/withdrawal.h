#pragma once

#include "net/request_client.h"

#include <QUuid>

namespace tindrel
{

// Takes a publication off the service. One that is no longer there counts as withdrawn.
QCoro::Task<> withdraw(RequestClient &client, QString path, std::optional<QUuid> remoteID);

} // namespace tindrel
