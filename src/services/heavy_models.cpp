#include "services/heavy_models.h"

#include "compute/program/huge_memory.h"

#include <QCoroFuture>
#include <sys/resource.h>

namespace tindrel
{
namespace
{

namespace fs = std::filesystem;

constexpr int lowPriority = 10;

} // namespace

std::shared_ptr<void> LoadedModels::find(const fs::path &folder)
{
    const auto found = std::ranges::find(m_entries, folder, &Entry::folder);
    if (found == m_entries.end())
        return nullptr;
    std::rotate(found, found + 1, m_entries.end());
    return m_entries.last().model;
}

void LoadedModels::makeRoom(size_t bytes, const fs::path &folder)
{
    const auto isEnough = [bytes] { return compute::availableMemory() >= bytes; };
    for (qsizetype i = 0; i < m_entries.size() && !isEnough();) {
        if (m_entries[i].model.use_count() == 1)
            m_entries.removeAt(i);
        else
            ++i;
    }
    for (const Entry &entry : m_entries)
        if (entry.folder != folder && !isEnough())
            entry.saveMemory();
}

void LoadedModels::drop(const fs::path &folder)
{
    m_entries.removeIf([&](const Entry &entry) { return entry.folder == folder; });
}

// In the queue.
struct HeavyModels::Place {
    QPromise<void> end; // of the waiting
    bool hasLeft = false;
};

HeavyModels::HeavyModels(QObject *parent) : QObject(parent)
{
    m_thread.setMaxThreadCount(1);
    m_thread.setExpiryTimeout(-1);
    m_thread.start(
        [] { setpriority(PRIO_PROCESS, 0, lowPriority); }); // of this thread: the interface goes first
}

void HeavyModels::drop(const fs::path &folder)
{
    m_thread.start([this, folder] { m_loaded.drop(folder); });
}

QCoro::Task<> HeavyModels::turnOf(std::shared_ptr<Job> job)
{
    if (!m_isTaken) {
        m_isTaken = true;
        co_return;
    }
    job->progress("Waiting for another model");
    const auto place = std::make_shared<Place>();
    place->end.start();
    m_waiting.append(place);
    const std::stop_callback leave(job->stopToken(), [this, place] {
        place->hasLeft = m_waiting.removeOne(place);
        if (place->hasLeft)
            place->end.finish();
    });
    const QFuture<void> end = place->end.future();
    co_await end;
    if (place->hasLeft)
        throw Cancelled();
}

void HeavyModels::passOn()
{
    m_isTaken = !m_waiting.isEmpty();
    if (m_isTaken)
        m_waiting.takeFirst()->end.finish();
}

} // namespace tindrel
