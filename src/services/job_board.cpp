#include "services/job_board.h"

#include <algorithm>

namespace tindrel
{

JobBoard::JobBoard(QObject *parent) : QAbstractListModel(parent) {}

Job JobBoard::start(const QString &title, bool canCancel, Kind kind)
{
    const bool wasBusy = busy();
    const int row = count();
    beginInsertRows({}, row, row);
    m_entries.append({++m_lastId, title, {JobStatus::inProgressIndefinite, 0, {}}, canCancel, kind, {}});
    endInsertRows();
    emit countChanged();
    if (!wasBusy)
        emit busyChanged();
    return Job(this, m_lastId, m_entries.last().stop.get_token());
}

void JobBoard::cancel(qint64 id)
{
    const qsizetype row = rowOf(id);
    if (row >= 0)
        m_entries[row].stop.request_stop();
}

void JobBoard::cancelAll(Kind kind)
{
    for (Entry &entry : m_entries) {
        if (entry.kind == kind)
            entry.stop.request_stop();
    }
}

void JobBoard::dismiss(qint64 id)
{
    const qsizetype row = rowOf(id);
    if (row >= 0 && m_entries[row].status.state == JobStatus::error)
        finish(id);
}

bool JobBoard::busy() const
{
    return std::ranges::any_of(m_entries, [](const Entry &entry) {
        return entry.status.state == JobStatus::inProgress ||
               entry.status.state == JobStatus::inProgressIndefinite;
    });
}

bool JobBoard::uploading() const
{
    return std::ranges::any_of(m_entries, [](const Entry &entry) { return entry.kind == Upload; });
}

JobStatus JobBoard::status(qint64 id) const
{
    const qsizetype row = rowOf(id);
    return row < 0 ? JobStatus() : m_entries[row].status;
}

void JobBoard::update(qint64 id, const JobStatus &status)
{
    const qsizetype row = rowOf(id);
    if (row < 0 || m_entries[row].status == status)
        return;
    const bool wasBusy = busy();
    m_entries[row].status = status;
    emit dataChanged(index(int(row)), index(int(row)), {StateRole, FractionRole, TextRole});
    if (status.state == JobStatus::error)
        emit failed(m_entries[row].title, status.text);
    if (busy() != wasBusy)
        emit busyChanged();
}

void JobBoard::setTitle(qint64 id, const QString &title)
{
    const qsizetype row = rowOf(id);
    if (row < 0 || m_entries[row].title == title)
        return;
    m_entries[row].title = title;
    emit dataChanged(index(int(row)), index(int(row)), {TitleRole});
}

void JobBoard::finish(qint64 id)
{
    const qsizetype row = rowOf(id);
    if (row < 0)
        return;
    const bool wasBusy = busy();
    beginRemoveRows({}, int(row), int(row));
    m_entries.removeAt(row);
    endRemoveRows();
    emit countChanged();
    if (busy() != wasBusy)
        emit busyChanged();
}

qsizetype JobBoard::rowOf(qint64 id) const
{
    const auto found = std::ranges::find(m_entries, id, &Entry::id);
    return found == m_entries.end() ? -1 : found - m_entries.begin();
}

int JobBoard::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : count();
}

QVariant JobBoard::data(const QModelIndex &index, int role) const
{
    const Entry &entry = m_entries.at(index.row());
    switch (role) {
    case IdRole:
        return entry.id;
    case TitleRole:
        return entry.title;
    case StateRole:
        return entry.status.state;
    case FractionRole:
        return entry.status.fraction;
    case TextRole:
        return entry.status.text;
    case CanCancelRole:
        return entry.canCancel;
    case UploadRole:
        return entry.kind == Upload;
    }
    return {};
}

QHash<int, QByteArray> JobBoard::roleNames() const
{
    return {{IdRole, "jobId"},          {TitleRole, "title"}, {StateRole, "state"},
            {FractionRole, "fraction"}, {TextRole, "text"},   {CanCancelRole, "canCancel"},
            {UploadRole, "isUpload"}};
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
