#pragma once

#include <QCoroTask>
#include <QTest>
#include <memory>
#include <optional>
#include <stdexcept>

namespace tindrel::tests
{

constexpr int patience = 150'000; // milliseconds: a busy machine takes its time

// Runs the event loop until the task has ended, and gives its value or throws what it threw.
template <typename T>
T outcome(QCoro::Task<T> task)
{
    struct Outcome {
        std::optional<std::conditional_t<std::is_void_v<T>, bool, T>> value;
        std::exception_ptr failure;
    };
    const auto outcome = std::make_shared<Outcome>();
    [](QCoro::Task<T> running, std::shared_ptr<Outcome> result) -> QCoro::Task<> {
        try {
            if constexpr (std::is_void_v<T>) {
                co_await running;
                result->value = true;
            } else {
                result->value.emplace(co_await running);
            }
        } catch (...) {
            result->failure = std::current_exception();
        }
    }(std::move(task), outcome);

    if (!QTest::qWaitFor([&] { return outcome->value || outcome->failure; }, patience))
        throw std::runtime_error("The task did not end in time");
    if (outcome->failure)
        std::rethrow_exception(outcome->failure);
    if constexpr (!std::is_void_v<T>)
        return std::move(*outcome->value);
}

} // namespace tindrel::tests
