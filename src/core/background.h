#pragma once

#include "core/error.h"
#include "core/threads.h"

#include <QCoroSignal>
#include <QCoroTask>
#include <QFutureWatcher>
#include <QPromise>
#include <exception>
#include <memory>
#include <optional>

namespace tindrel
{

// Runs work that takes its time on another thread. What it throws arrives as an Error, also what libraries
// throw. Work that mostly waits brings a pool of its own. The result comes through the event loop, also of work that
// is over at once: whoever starts it can note that it runs first.
//
//   auto reading = inBackground([text] { return fromJson<Page>(text); });
//   const Page page = co_await alive(this, std::move(reading));
template <typename Work>
QCoro::Task<std::invoke_result_t<Work>> inBackground(Work work, QThreadPool *pool = &threadsFor<Computing>())
{
    using Result = std::invoke_result_t<Work>;
    constexpr bool yields = !std::is_void_v<Result>;
    struct Outcome {
        std::optional<std::conditional_t<yields, Result, bool>> value;
        std::exception_ptr failure;
    };

    const auto outcome = std::make_shared<Outcome>();
    const auto done = std::make_shared<QPromise<void>>();
    done->start();
    pool->start([work = std::move(work), outcome, done]() mutable {
        try {
            if constexpr (yields)
                outcome->value.emplace(work());
            else
                work();
        } catch (const Error &) {
            outcome->failure = std::current_exception();
        } catch (const std::exception &error) {
            outcome->failure = std::make_exception_ptr(Error(QString::fromUtf8(error.what())));
        }
        done->finish();
    });

    const std::unique_ptr<QFutureWatcher<void>, QScopedPointerDeleteLater> end(new QFutureWatcher<void>);
    end->setFuture(done->future());
    co_await qCoro(end.get(), &QFutureWatcher<void>::finished);
    if (outcome->failure)
        std::rethrow_exception(outcome->failure);
    if constexpr (yields)
        co_return std::move(*outcome->value);
}

} // namespace tindrel
