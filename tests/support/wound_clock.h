/*
 * Queues actions by due time and runs them in that order, on the caller's thread, when a test
 * winds the clock.
 */
#pragma once

#include "core/clock.h"

#include <QPointer>
#include <map>

namespace tindrel::tests
{

// Stands still until it is wound forward.
class WoundClock : public Clock
{
public:
    void after(std::chrono::milliseconds pause, QObject *context, std::function<void()> action) override
    {
        m_waiting.insert({m_now + pause, {context, std::move(action)}});
    }

    void wind(std::chrono::milliseconds time)
    {
        const auto end = m_now + time;
        while (!m_waiting.empty() && m_waiting.begin()->first <= end) {
            // Taken out before it runs, so the action may queue another; one that falls due by the
            // end runs in this same call.
            auto next = m_waiting.extract(m_waiting.begin());
            // The clock shows the action's own due time, so pauses it asks for count from there.
            m_now = next.key();
            // Null once the context is destroyed: its action is dropped.
            if (next.mapped().context)
                next.mapped().action();
        }
        m_now = end;
    }

private:
    struct Waiting {
        QPointer<QObject> context;
        std::function<void()> action;
    };

    std::chrono::milliseconds m_now{0};
    std::multimap<std::chrono::milliseconds, Waiting> m_waiting;
};

} // namespace tindrel::tests
