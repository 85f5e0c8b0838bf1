#pragma once

#include "core/task.h"
#include "services/job_board.h"
#include "store/media_file.h"

#include <QThreadPool>
#include <QUrl>

namespace tindrel
{

// Pictures and films on the web as files of this machine. Each is fetched once, as a job that the user can
// cancel.
//
//   const QString film = co_await alive(this, m_downloads.fetch(address, MediaKind::film));
class Downloads : public QObject
{
    Q_OBJECT

public:
    explicit Downloads(JobBoard &board, QObject *parent = nullptr);
    ~Downloads() override;

    // The file in the cache (store/media_file.h), downloaded first where it is missing. Throws what went
    // wrong, or Cancelled.
    QCoro::Task<QString> fetch(QUrl address, MediaKind kind);

private:
    using Running = std::shared_ptr<QCoro::Task<>>;

    QCoro::Task<> download(QUrl address, MediaKind kind, QString path);

    JobBoard &m_board;
    QThreadPool m_threads;
    QHash<QString, Running> m_running; // by the path that it fills
};

} // namespace tindrel
