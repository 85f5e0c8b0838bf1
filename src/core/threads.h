#pragma once

#include <QCoreApplication>
#include <QThreadPool>

namespace tindrel
{

// A pool for one kind of work, with that many threads at most. The application waits for them when it ends.
//
//   inBackground(work, &threadsFor<FilmSound, 32>());
template <typename Kind, int most>
QThreadPool &threadsFor()
{
    static QThreadPool threads;
    [[maybe_unused]] static const bool isReady = [] {
        threads.setMaxThreadCount(most);
        qAddPostRoutine([] { threads.waitForDone(); });
        return true;
    }();
    return threads;
}

} // namespace tindrel
