#pragma once

#include <QObject>
#include <QQmlNetworkAccessManagerFactory>
#include <QUrl>

namespace tindrel
{

// Pictures on the web are the toolkit's business. What it has fetched once stays on this machine, as far as
// there is room. Their servers get nothing to know the reader by, in this session or the next.
class WebPictures : public QObject, public QQmlNetworkAccessManagerFactory
{
    Q_OBJECT

public:
    static WebPictures &shared();

    QNetworkAccessManager *create(QObject *parent) override; // also for threads that read pictures

signals:
    void unreadable(const QUrl &address); // is forgotten, and fetched anew the next time

private:
    WebPictures() = default;
};

} // namespace tindrel
