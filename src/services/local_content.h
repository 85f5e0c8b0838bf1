#pragma once

#include "core/task.h"
#include "services/qml_instance.h"

#include <QObject>

namespace tindrel
{

class JobBoard;
class Presenter;

// Clears what the application keeps on this machine, in its own folders only. What work needs stays
// (core/file_in_use.h). Each run is a job, and ends with one message that says what was removed and what was
// not.
class LocalContent : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(LocalContent)

public:
    LocalContent(JobBoard &jobs, Presenter &presenter, QObject *parent = nullptr);

    QCoro::Task<> removeDocuments(); // pictures, videos and chats that the user made
    QCoro::Task<> clearCache();      // the downloaded models, and copies of what is on the web

signals:
    void documentsRemoved();

private:
    struct Wording {
        QString job;
        QString headline;
        QString message;
    };
    QCoro::Task<> empty(QString folder, Wording wording);

    JobBoard &m_jobs;
    Presenter &m_presenter;
};

} // namespace tindrel
