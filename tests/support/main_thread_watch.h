#pragma once

#include <QTimer>
#include <chrono>
#include <ctime>

namespace tindrel::tests
{

// Measures how long the event loop of this thread was held at a time. It counts the thread's own work, so
// that a busy machine changes nothing.
class MainThreadWatch
{
public:
    MainThreadWatch()
    {
        m_timer.callOnTimeout([this] {
            const auto now = worked();
            m_longest = std::max(m_longest, now - m_last);
            m_last = now;
        });
        m_timer.start(1);
    }

    std::chrono::milliseconds longest() const
    {
        return std::chrono::duration_cast<std::chrono::milliseconds>(std::max(m_longest, worked() - m_last));
    }

private:
    static std::chrono::nanoseconds worked()
    {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    }

    QTimer m_timer;
    std::chrono::nanoseconds m_last = worked();
    std::chrono::nanoseconds m_longest{0};
};

} // namespace tindrel::tests
