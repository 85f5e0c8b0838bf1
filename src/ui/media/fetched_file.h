#pragma once

#include "core/task.h"

#include <QQmlEngine>
#include <QQmlParserStatus>
#include <QTemporaryFile>
#include <QUrl>
#include <stop_token>

namespace tindrel
{

// A file that a view needs on this machine: a local one at once, one at a web address when it has arrived.
class FetchedFile : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QUrl source READ source WRITE setSource NOTIFY sourceChanged)
    Q_PROPERTY(bool isFilm MEMBER m_isFilm) // to play; otherwise a document
    // One of many that play by themselves: they come a few at a time, and only if they are small.
    Q_PROPERTY(bool isPreview MEMBER m_isPreview)
    Q_PROPERTY(QUrl file READ file NOTIFY changed) // empty until it is there
    Q_PROPERTY(QString error READ error NOTIFY changed)
    Q_PROPERTY(bool offline READ offline NOTIFY changed) // there was no connection: fetch() may help later
    QML_ELEMENT

public:
    using QObject::QObject;
    ~FetchedFile() override;

    const QUrl &source() const { return m_source; }
    void setSource(const QUrl &source);
    const QUrl &file() const { return m_file; }
    const QString &error() const { return m_error; }
    bool offline() const { return m_offline; }

    Q_INVOKABLE void fetch();

    void classBegin() override { m_isComplete = false; }
    void componentComplete() override;

signals:
    void sourceChanged();
    void changed();

private:
    QCoro::Task<> download(QUrl address);
    void finish(const QUrl &file, const QString &error = {}, bool offline = false);

    QUrl m_source;
    QUrl m_file;
    std::unique_ptr<QTemporaryFile> m_copy; // of one that the application brings along
    QString m_error;
    bool m_offline = false;
    std::stop_source m_stop;
    bool m_isFilm = false;
    bool m_isPreview = false;
    bool m_isComplete = true; // all properties are set
};

} // namespace tindrel
