#pragma once

#include <QUuid>

namespace tindrel
{

// An id as the service and its paths spell it.
inline QString idText(const QUuid &id)
{
    return id.toString(QUuid::WithoutBraces).toUpper();
}

} // namespace tindrel
