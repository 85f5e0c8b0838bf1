#include "services/job_board.h"

#include <algorithm>

namespace tindrel
{

JobBoard::JobBoard(QObject *parent)
    : RecordList({{"jobId", [](const JobEntry &entry) { return entry.id; }},
                  {"state", [](const JobEntry &entry) { return entry.status.state; }},
                  {"fraction", [](const JobEntry &entry) { return entry.status.fraction; }},
                  {"text", [](const JobEntry &entry) { return entry.status.text; }},
                  {"isUpload", [](const JobEntry &entry) { return entry.kind == Upload; }}},
                 parent)
{
}

Job JobBoard::start(const QString &title, bool canCancel, Kind kind, const QString &work)
{
    removeIf(
        [&](const JobEntry &entry) { return entry.name == title && entry.status.state == JobStatus::error; });
    const bool wasBusy = busy();
    const JobStatus begun{JobStatus::inProgressIndefinite, 0, {}};
    insert(count(), {{++m_lastId, title, begun, canCancel, kind, {}, title, work.isEmpty() ? title : work}});
    if (!wasBusy)
        emit busyChanged();
    return Job(this, m_lastId, items().last().stop.get_token());
}

static void requestStop(std::stop_source stop)
{
    stop.request_stop();
}

void JobBoard::cancel(qint64 id)
{
    if (const int row = rowOf(id); row >= 0)
        requestStop(items()[row].stop);
}

void JobBoard::cancelAll(Kind kind)
{
    const QList<JobEntry> entries = items(); // a job that stops takes its entry away
    for (const JobEntry &entry : entries) {
        if (entry.kind == kind)
            requestStop(entry.stop);
    }
}

void JobBoard::dismiss(qint64 id)
{
    const int row = rowOf(id);
    if (row >= 0 && items()[row].status.state == JobStatus::error)
        finish(id);
}

QStringList JobBoard::running() const
{
    QStringList works;
    for (const JobEntry &entry : items()) {
        if (entry.status.state == JobStatus::inProgress ||
            entry.status.state == JobStatus::inProgressIndefinite)
            works.append(entry.work);
    }
    return works;
}

bool JobBoard::uploading() const
{
    return std::ranges::any_of(items(), [](const JobEntry &entry) { return entry.kind == Upload; });
}

JobStatus JobBoard::status(qint64 id) const
{
    const int row = rowOf(id);
    return row < 0 ? JobStatus() : items()[row].status;
}

void JobBoard::update(qint64 id, const JobStatus &status)
{
    const int row = rowOf(id);
    if (row < 0 || items()[row].status == status)
        return;
    const bool wasBusy = busy();
    JobEntry changed = items()[row];
    changed.status = status;
    replace(row, changed);
    if (status.state == JobStatus::error)
        emit failed(changed.title, status.text);
    if (busy() != wasBusy)
        emit busyChanged();
}

void JobBoard::setTitle(qint64 id, const QString &title)
{
    const int row = rowOf(id);
    if (row < 0 || items()[row].title == title)
        return;
    JobEntry changed = items()[row];
    changed.title = title;
    replace(row, changed);
}

void JobBoard::finish(qint64 id)
{
    const int row = rowOf(id);
    if (row < 0)
        return;
    const bool wasBusy = busy();
    removeAt(row);
    if (busy() != wasBusy)
        emit busyChanged();
}

int JobBoard::rowOf(qint64 id) const
{
    const auto found = std::ranges::find(items(), id, &JobEntry::id);
    return found == items().end() ? -1 : int(found - items().begin());
}

// Runs at once on the board's own thread, and later when called from another.
template <typename Change>
void Job::onBoard(Change change) const
{
    if (m_board)
        QMetaObject::invokeMethod(m_board, change, Qt::AutoConnection);
}

Job::~Job()
{
    if (!m_failed)
        onBoard([board = m_board, id = m_id] { board->finish(id); });
}

void Job::setTitle(const QString &title)
{
    onBoard([board = m_board, id = m_id, title] { board->setTitle(id, title); });
}

void Job::progress(double fraction, const QString &text)
{
    const JobStatus status{JobStatus::inProgress, std::clamp(fraction, 0.0, 1.0), text};
    onBoard([board = m_board, id = m_id, status] { board->update(id, status); });
}

void Job::progress(const QString &text)
{
    const JobStatus status{JobStatus::inProgressIndefinite, 0, text};
    onBoard([board = m_board, id = m_id, status] { board->update(id, status); });
}

void Job::fail(const QString &message)
{
    m_failed = true;
    const JobStatus status{JobStatus::error, 0, message};
    onBoard([board = m_board, id = m_id, status] { board->update(id, status); });
}

} // namespace tindrel
