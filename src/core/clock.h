#pragma once

#include <QObject>
#include <chrono>
#include <functional>

namespace tindrel
{

// Whatever waits for a time asks a clock, so that a test can wind it forward.
class Clock
{
public:
    virtual ~Clock() = default;

    // Runs the action after this time, unless the context is gone by then.
    virtual void after(std::chrono::milliseconds pause, QObject *context, std::function<void()> action) = 0;

    static Clock &system();
};

} // namespace tindrel
