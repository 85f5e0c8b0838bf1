#pragma once

#include <QObject>
#include <QQmlNetworkAccessManagerFactory>
#include <QUrl>
#include <chrono>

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

    std::chrono::milliseconds patience{60'000}; // for a server that says nothing

signals:
    void unreadable(const QUrl &address); // is forgotten, and fetched anew the next time

private:
    WebPictures() = default;
};

} // namespace tindrel
