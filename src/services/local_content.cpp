#include "services/local_content.h"

#include "core/background.h"
#include "core/paths.h"
#include "services/job_board.h"
#include "services/library.h"
#include "services/presenter.h"

#include <QDebug>
#include <filesystem>

namespace tindrel
{

namespace
{

namespace fs = std::filesystem;

// What could not be removed from a folder, by name. Links are removed, never followed.
QStringList emptyFolder(const QString &path)
{
    QStringList left;
    std::error_code error;
    for (const fs::directory_entry &item : fs::directory_iterator(fs::path(path.toStdString()), error)) {
        std::error_code failure;
        fs::remove_all(item.path(), failure);
        if (!failure)
            continue;
        left.append(QString::fromStdString(item.path().filename()));
        qWarning().noquote() << "Failed to remove" << left.last()
                             << "with error:" << failure.message().c_str();
    }
    if (error && error != std::errc::no_such_file_or_directory)
        left.append(path);
    return left;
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
    const QStringList folders{paths::documents()};
    const Wording wording{"Removing documents", "Removed Documents", "Successfully removed documents."};
    co_await alive(this, empty(folders, wording));
    LibraryModel::documentsRemoved();
    emit documentsRemoved();
}

QCoro::Task<> LocalContent::clearCache()
{
    const QStringList folders{paths::cache(), paths::library()};
    const Wording wording{"Clearing cache", "Cleared Cache", "Successfully cleared cache."};
    co_await alive(this, empty(folders, wording));
    emit cacheCleared();
}

QCoro::Task<> LocalContent::empty(QStringList folders, Wording wording)
{
    const Job job = m_jobs.start(wording.job);
    auto removal = inBackground([folders] {
        QStringList left;
        for (const QString &folder : folders)
            left += emptyFolder(folder);
        return left;
    });
    const QStringList left = co_await alive(this, std::move(removal));
    if (left.isEmpty())
        m_presenter.showToast({wording.headline, wording.message, "checkmark.circle"});
    else
        m_presenter.explain({"Cache Error", "These could not be removed, all else was: " + left.join(", "),
                             "exclamationmark.triangle"});
}

} // namespace tindrel
