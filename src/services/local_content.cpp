/*
 * Empties one of the application's own folders and then tells the user how it went. Both public
 * tasks hand a folder and their wording to one shared coroutine, which starts a job, deletes in
 * the background and shows a single message. The walk through the folder calls itself for folders
 * inside and returns its findings by value, so that the background work touches no member. What is
 * in use counts as kept, not as failed.
 */
#include "services/local_content.h"

#include "core/background.h"
#include "core/file_in_use.h"
#include "core/paths.h"
#include "net/file_cache.h"
#include "services/job_board.h"
#include "services/library.h"
#include "services/presenter.h"

#include <QDebug>
#include <algorithm>
#include <filesystem>
#include <vector>

namespace tindrel
{

namespace
{

namespace fs = std::filesystem;

struct Remains {
    QStringList failed; // names of what could not be removed
    // Something in use was left, here or deeper down.
    bool hasUsed = false;
};

// As it is now: what comes meanwhile stays. Links are removed, never followed.
Remains emptyFolder(const fs::path &path)
{
    Remains remains;
    std::error_code error;
    const fs::directory_iterator folder(path, error);
    // Listed in full before anything goes, as it is unspecified whether an open iteration notices
    // removals.
    std::vector items(begin(folder), end(folder));
    std::ranges::sort(items); // by their endings, too: the record of a picture or film goes after it
    for (const fs::directory_entry &item : items) {
        const QString itemPath = QString::fromStdString(item.path());
        // A link is also kept when something needed is reached through it, since the walk won't go
        // in there to ask. For a real folder it will.
        if (FileInUse::isNeeded(itemPath) || (item.is_symlink() && FileInUse::isNeededWithin(itemPath))) {
            remains.hasUsed = true;
            continue;
        }
        std::error_code failure;
        // The first test follows links, so the second is what keeps the walk out of a linked
        // folder.
        const bool isFolder = item.is_directory(failure) && !item.is_symlink(failure);
        const Remains inside = isFolder ? emptyFolder(item) : Remains();
        remains.hasUsed = remains.hasUsed || inside.hasUsed;
        fs::remove(item.path(), failure);
        // A folder that still has content isn't a failure in itself: it may hold what is in use,
        // or what came meanwhile.
        const bool isDone = !failure || failure == std::errc::directory_not_empty;
        // A failure deep down is passed up as the name of the folder around it: if a/b/c can't be
        // removed, the caller at the top gets "a".
        if (isDone && inside.failed.isEmpty())
            continue;
        if (!isDone && remains.failed.isEmpty()) // the others fail alike
            qWarning().noquote() << "Failed to remove" << itemPath
                                 << "with error:" << failure.message().c_str();
        remains.failed.append(QString::fromStdString(item.path().filename()));
    }
    // Set when the folder couldn't be opened, and then the loop had no items. One that doesn't
    // exist counts as emptied.
    if (error && error != std::errc::no_such_file_or_directory)
        remains.failed.append(QString::fromStdString(path));
    return remains;
}

} // namespace

LocalContent::LocalContent(JobBoard &jobs, Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_jobs(jobs)
    , m_presenter(presenter)
{
}

QCoro::Task<> LocalContent::removeDocuments()
{
    const Wording wording{"Removing documents", "Removed Documents", "Successfully removed documents."};
    co_await alive(this, empty(paths::documents(), wording));
    LibraryModel::documentsRemoved();
    emit documentsRemoved();
}

QCoro::Task<> LocalContent::clearCache()
{
    const Wording wording{"Clearing cache", "Cleared Cache", "Successfully cleared cache."};
    file_cache::setFoldersAside(); // also for who ends this half way
    co_await empty(paths::cache(), wording);
}

// Takes copies, as a coroutine may go on after the caller's own strings are gone.
QCoro::Task<> LocalContent::empty(QString folder, Wording wording)
{
    // Held until the coroutine ends, so the job covers the message too.
    const Job job = m_jobs.start(wording.job);
    auto removal = inBackground([folder] {
        const Removal removal;
        return emptyFolder(folder.toStdString());
    });
    const Remains remains = co_await alive(this, std::move(removal));
    if (remains.hasUsed)
        wording.message += " What is in use has stayed.";
    if (remains.failed.isEmpty())
        m_presenter.showToast(
            {.headline = wording.headline, .message = wording.message, .iconImage = "checkmark.circle"});
    else
        m_presenter.explain(
            {.headline = "Cache Error",
             .message = "These could not be removed, all else was: " + remains.failed.join(", "),
             .iconImage = "exclamationmark.triangle"});
}

} // namespace tindrel
