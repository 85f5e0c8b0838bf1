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

// The task's value, or what it threw. Once the owner is gone it is always Cancelled, so that no handler after
// it touches the owner either.
template <typename T>
QCoro::Task<T> alive(const QObject *owner, QCoro::Task<T> task)
{
    const QPointer<const QObject> watched(owner);
    try {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            if (watched)
                co_return;
        } else {
            T result = co_await task;
            if (watched)
                co_return result;
        }
    } catch (...) {
        if (watched)
            throw;
    }
    throw Cancelled();
}

// What went wrong in a flow, for a person to read: empty when it ended well, or was cancelled.
QCoro::Task<QString> problemOf(QCoro::Task<> flow);

void logFailure(const char *flow, const std::exception &error);

// Runs a flow that nobody awaits. What the user asked for goes through Presenter::run() or a UserAction,
// which tell of a failure.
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
