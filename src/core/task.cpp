#include "core/task.h"

#include <QDebug>

namespace tindrel
{

void logFailure(const char *flow, const std::exception &error)
{
    qWarning("The %s failed: %s", flow, error.what());
}

} // namespace tindrel
