#pragma once

#include <QCoreApplication>
#include <QThreadPool>

namespace tindrel
{

// Work that keeps a processor busy.
struct Computing;

// A pool for one kind of work, with that many threads at most, or one for each processor. The application waits for
// them when it ends. Qt's own pool is Qt's: it paints there, and the window would stand still behind our work.
//
//   inBackground(work, &threadsFor<FilmSound, 32>());
template <typename Kind, int most = 0>
QThreadPool &threadsFor()
{
    static QThreadPool threads;
    [[maybe_unused]] static const bool isReady = [] {
        if (most > 0)
            threads.setMaxThreadCount(most);
        qAddPostRoutine([] { threads.waitForDone(); });
        return true;
    }();
    return threads;
}

} // namespace tindrel
