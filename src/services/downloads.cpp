/*
 * Fetches media into the cache, with one transfer for callers who want the same file at the same
 * time. They share a task in m_running under the file's path, and download takes it out at the
 * end, so a later call starts afresh.
 */
#include "services/downloads.h"

#include "core/background.h"

namespace tindrel
{

Downloads::Downloads(JobBoard &board, QObject *parent) : QObject(parent), m_board(board) {}

Downloads::~Downloads()
{
    // The pool's destructor waits for its threads; cancelling first shortens that wait.
    m_board.cancelAll(JobBoard::Download);
}

QCoro::Task<QString> Downloads::fetch(QUrl address, MediaKind kind)
{
    const QString path = pathOfMedia(address, kind);
    if (!m_running.contains(path))
        m_running.insert(path, std::make_shared<QCoro::Task<>>(download(address, kind, path)));
    // This copy keeps the task alive once download has removed the entry.
    const Running running = m_running.value(path);
    co_await *running;
    co_return path;
}

QCoro::Task<> Downloads::download(QUrl address, MediaKind kind, QString path)
{
    const auto job = std::make_shared<Job>(m_board.start("Downloading", true, JobBoard::Download));
    auto transfer = inBackground(
        [address, kind, job] {
            const auto report = [&job](const TransferProgress &progress) { job->progress(progress); };
            fetchMedia(address, kind, {report, job->stopToken()});
        },
        &m_threads);

    const QPointer<Downloads> self(this);
    std::exception_ptr failure;
    try {
        co_await transfer;
    } catch (...) {
        failure = std::current_exception();
    }
    // The object may have been destroyed during the wait.
    if (self)
        m_running.remove(path);
    if (failure)
        std::rethrow_exception(failure);
}

} // namespace tindrel
