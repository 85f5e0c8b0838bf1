#pragma once

// Flows are coroutines that read top to bottom:
//
//   QCoro::Task<> Publisher::publish(Picture picture)
//   {
//       const auto address = co_await alive(this, m_uploads.upload(picture.file));
//       m_published.append(address);       // never reached when this publisher is gone
//   }
//   launch(publish(picture));              // nobody awaits it: what it throws is logged
//
// Keep a statement with co_await simple: no lambda, braces or ?: inside it.

#include "core/error.h"

#include <QCoroTask>
#include <QPointer>

namespace tindrel
{

// Thrown into a flow whose owner is gone, or which was cancelled. Nobody needs to see it.
class Cancelled : public Error
{
public:
    Cancelled() : Error("Cancelled") {}
};

template <typename T>
QCoro::Task<T> alive(const QObject *owner, QCoro::Task<T> task)
{
    const QPointer<const QObject> watched(owner);
    if constexpr (std::is_void_v<T>) {
        co_await task;
        if (!watched)
            throw Cancelled();
    } else {
        T result = co_await task;
        if (!watched)
            throw Cancelled();
        co_return result;
    }
}

void logFailure(const char *flow, const std::exception &error);

// Runs a flow that nobody awaits.
template <typename T>
void launch(QCoro::Task<T> task, const char *name = "task")
{
    [](QCoro::Task<T> running, const char *flow) -> QCoro::Task<> {
        try {
            co_await running;
        } catch (const Cancelled &) {
        } catch (const std::exception &error) {
            logFailure(flow, error);
        }
    }(std::move(task), name);
}

} // namespace tindrel
