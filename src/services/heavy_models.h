#pragma once

#include "core/background.h"
#include "core/task.h"
#include "services/job_board.h"

#include <QScopeGuard>
#include <filesystem>

namespace tindrel
{

// The models in memory: those that run, and those that earlier work left for the next time. Exists for work
// only; see HeavyModels.
class LoadedModels
{
public:
    // The model of a folder, as earlier work left it or opened now. Where the machine lacks the memory that it
    // will take, others go: the longest unused ones, never one that somebody holds. Those let go of what they
    // don't need at the moment, if they have a function saveMemory().
    template <typename Model>
    std::shared_ptr<Model> get(const std::filesystem::path &folder)
    {
        const std::shared_ptr<void> known = find(folder);
        const auto model = known ? std::static_pointer_cast<Model>(known) : std::make_shared<Model>(folder);
        makeRoom(model->memoryToLoad(), folder);
        if (!known)
            m_entries.append({folder, model, [model = model.get()] {
                                  if constexpr (requires { model->saveMemory(); })
                                      model->saveMemory();
                              }});
        return model;
    }

    void drop(const std::filesystem::path &folder);

private:
    struct Entry {
        std::filesystem::path folder;
        std::shared_ptr<void> model;
        std::function<void()> saveMemory;
    };

    std::shared_ptr<void> find(const std::filesystem::path &folder);  // counts as a use
    void makeRoom(size_t bytes, const std::filesystem::path &folder); // for the model of that folder

    QList<Entry> m_entries; // the last used at the end
};

// The one place where models run: one at a time, whoever asks, since each takes all processors and much of
// the memory.
//
//   auto looking = m_models.run(job, [folder, image](LoadedModels &loaded) {
//       return look(*loaded.get<compute::Model>(folder), image);
//   });
//   const QImage seen = co_await alive(this, std::move(looking));
//
// What has to wait says so on the job board. Cancelled there, it ends at once, with Cancelled; work that runs
// already asks its job itself. Outlives everyone who uses it.
class HeavyModels : public QObject
{
    Q_OBJECT

public:
    explicit HeavyModels(QObject *parent = nullptr);

    template <typename Work>
    QCoro::Task<std::invoke_result_t<Work, LoadedModels &>> run(std::shared_ptr<Job> job, Work work)
    {
        co_await turnOf(job);
        const auto end = qScopeGuard([self = QPointer(this)] {
            if (self)
                self->passOn();
        });
        if (job->isCancelled())
            throw Cancelled();
        auto running = inBackground(
            [this, work = std::move(work)]() mutable { return std::invoke(work, m_loaded); }, &m_thread);
        co_return co_await running;
    }

    // For a model that nobody will ask for again soon. Not before the work that runs is done.
    void drop(const std::filesystem::path &folder);

private:
    struct Place;

    QCoro::Task<> turnOf(std::shared_ptr<Job> job);
    void passOn(); // the turn, to the one that waits longest

    LoadedModels m_loaded; // used on the thread only
    QThreadPool m_thread;
    QList<std::shared_ptr<Place>> m_waiting;
    bool m_isTaken = false;
};

} // namespace tindrel
