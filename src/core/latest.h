#pragma once

#include <QTimer>
#include <functional>

namespace tindrel
{

// Latest wins: an answer counts only while nothing newer was asked.
//
//   const auto ticket = m_search.next();
//   const auto found = co_await alive(this, search(text));
//   if (m_search.isCurrent(ticket))
//       show(found);
class Latest
{
public:
    using Ticket = quint64;

    Ticket next() { return ++m_newest; }
    void cancel() { ++m_newest; }
    bool isCurrent(Ticket ticket) const { return ticket == m_newest; }

private:
    Ticket m_newest = 0;
};

// Runs an action once the calls for it have paused.
class Debounce
{
public:
    explicit Debounce(std::chrono::milliseconds pause)
    {
        m_timer.setSingleShot(true);
        m_timer.setInterval(pause);
        m_timer.callOnTimeout([this] { m_action(); });
    }

    void run(std::function<void()> action)
    {
        m_action = std::move(action);
        m_timer.start();
    }
    void cancel() { m_timer.stop(); }

private:
    QTimer m_timer;
    std::function<void()> m_action;
};

} // namespace tindrel
