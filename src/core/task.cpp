#include "core/task.h"

#include <QDebug>

namespace tindrel
{

QCoro::Task<QString> problemOf(QCoro::Task<> flow)
{
    try {
        co_await flow;
    } catch (const Cancelled &) {
    } catch (const std::exception &error) {
        co_return QString::fromUtf8(error.what());
    }
    co_return QString();
}

void logFailure(const char *flow, const std::exception &error)
{
    qWarning("The %s failed: %s", flow, error.what());
}

} // namespace tindrel
