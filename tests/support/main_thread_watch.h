#pragma once

#include <QElapsedTimer>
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

// Measures by the clock how long the event loop stood still at a time: it sees a wait, but also a busy
// machine.
class StandstillWatch
{
public:
    StandstillWatch()
    {
        m_timer.callOnTimeout([this] { m_longest = std::max(m_longest, m_sinceLast.restart()); });
        m_sinceLast.start();
        m_timer.start(1);
    }

    std::chrono::milliseconds longest() const
    {
        return std::chrono::milliseconds(std::max(m_longest, m_sinceLast.elapsed()));
    }

private:
    QTimer m_timer;
    QElapsedTimer m_sinceLast;
    qint64 m_longest = 0;
};

} // namespace tindrel::tests
