/*
 * Provides the clock that really waits, through single-shot timers of the event loop; its one
 * instance is made at the first call of system() and shared from then on.
 */
#include "core/clock.h"

#include <QTimer>

namespace tindrel
{

namespace
{

class SystemClock : public Clock
{
public:
    void after(std::chrono::milliseconds pause, QObject *context, std::function<void()> action) override
    {
        // The context is the timer's receiver: Qt drops the action when it is destroyed, and runs
        // it in that object's thread.
        QTimer::singleShot(pause, context, std::move(action));
    }
};

} // namespace

Clock &Clock::system()
{
    static SystemClock clock;
    return clock;
}

} // namespace tindrel
