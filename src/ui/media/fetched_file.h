#pragma once

#include "core/task.h"

#include <QQmlEngine>
#include <QTemporaryDir>
#include <QUrl>
#include <stop_token>

namespace tindrel
{

// A file that a view needs on this machine: a local one at once, one at a web address when it has arrived. It
// is fetched anew for each view and gone with it.
class FetchedFile : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QUrl source READ source WRITE setSource NOTIFY sourceChanged)
    Q_PROPERTY(QUrl file READ file NOTIFY changed) // empty until it is there
    Q_PROPERTY(QString error READ error NOTIFY changed)
    QML_ELEMENT

public:
    using QObject::QObject;
    ~FetchedFile() override;

    const QUrl &source() const { return m_source; }
    void setSource(const QUrl &source);
    const QUrl &file() const { return m_file; }
    const QString &error() const { return m_error; }

    Q_INVOKABLE void fetch();

signals:
    void sourceChanged();
    void changed();

private:
    QCoro::Task<> download(QUrl address);
    void finish(const QUrl &file, const QString &error);

    QUrl m_source;
    QUrl m_file;
    QString m_error;
    std::stop_source m_stop;
    std::shared_ptr<QTemporaryDir> m_folder; // shared with the download
};

} // namespace tindrel
