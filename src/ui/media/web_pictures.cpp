#include "ui/media/web_pictures.h"

#include "core/paths.h"
#include "net/web_cache.h"

#include <QDeadlineTimer>
#include <QHash>
#include <QNetworkAccessManager>
#include <QNetworkCookieJar>
#include <QNetworkReply>
#include <QSet>
#include <QTimer>
#include <algorithm>

namespace tindrel
{

namespace
{

constexpr qint64 cacheSize = 500 * 1024 * 1024;
constexpr qint64 mostBytes = 64 * 1024 * 1024; // of one picture, however small it was made for the way

class NoCookies : public QNetworkCookieJar
{
public:
    using QNetworkCookieJar::QNetworkCookieJar;
    bool setCookiesFromUrl(const QList<QNetworkCookie> &, const QUrl &) override { return false; }
};

// An address has the same picture for ever, whatever its server says about its age. One that doesn't end is given up,
// and so is one that doesn't come: the toolkit fetches only a few at a time, and others wait for it.
class Manager : public QNetworkAccessManager
{
public:
    using QNetworkAccessManager::QNetworkAccessManager;

protected:
    QNetworkReply *createRequest(Operation operation, const QNetworkRequest &request,
                                 QIODevice *data) override
    {
        QNetworkRequest wanted(request);
        if (cache()->metaData(request.url()).isValid() || m_tooLarge.contains(request.url()))
            wanted.setAttribute(QNetworkRequest::CacheLoadControlAttribute, QNetworkRequest::AlwaysCache);
        QNetworkReply *reply = QNetworkAccessManager::createRequest(operation, wanted, data);
        limitSize(reply);
        limitSilence(reply);
        endWhatIsPackedWrongly(reply);
        return reply;
    }

private:
    void limitSize(QNetworkReply *reply)
    {
        connect(reply, &QNetworkReply::readyRead, this, [this, reply] {
            if (reply->bytesAvailable() <= mostBytes)
                return;
            m_tooLarge.insert(reply->request().url());
            reply->abort();
        });
    }

    // It would go on arriving, and fill the memory. Other errors end a reply themselves.
    void endWhatIsPackedWrongly(QNetworkReply *reply)
    {
        const auto end = [reply](QNetworkReply::NetworkError error) {
            if (error == QNetworkReply::UnknownContentError)
                reply->abort();
        };
        connect(reply, &QNetworkReply::errorOccurred, reply, end, Qt::QueuedConnection);
    }

    // A server that has used up all of it gets less for some minutes, or until it speaks again. Not for ever: it may
    // only be slow.
    void limitSilence(QNetworkReply *reply)
    {
        auto *silence = new QTimer(reply);
        const bool getsLess = !m_silent.value(reply->url().host()).hasExpired();
        silence->callOnTimeout(this, [=, this] {
            const QString host = reply->url().host();
            if (!isAsked(reply) && isBusy(host))
                return;
            if (!getsLess)
                m_silent[host] = QDeadlineTimer(std::chrono::minutes(5));
            reply->abort();
        });
        const auto patience = WebPictures::shared().patience;
        silence->start(getsLess ? patience / 4 : patience);
        connect(reply, &QNetworkReply::requestSent, silence, [=] {
            reply->setProperty(asked, true);
            silence->start();
        });
        connect(reply, &QNetworkReply::redirected, silence, [=] { reply->setProperty(asked, false); });
        connect(reply, &QNetworkReply::readyRead, silence, [=, this] {
            m_silent.remove(reply->url().host());
            silence->start(patience);
        });
    }

    // Others have all lines to this server, and it serves them: whoever waits isn't forgotten.
    bool isBusy(const QString &host) const
    {
        return std::ranges::any_of(findChildren<QNetworkReply *>(), [&](const QNetworkReply *other) {
            return other->isRunning() && isAsked(other) && other->url().host() == host;
        });
    }

    static constexpr auto asked = "asked"; // the server has the request
    static bool isAsked(const QNetworkReply *reply) { return reply->property(asked).toBool(); }

    QSet<QUrl> m_tooLarge;
    QHash<QString, QDeadlineTimer> m_silent; // servers, until when they get less time
};

} // namespace

WebPictures &WebPictures::shared()
{
    static WebPictures pictures;
    return pictures;
}

QNetworkAccessManager *WebPictures::create(QObject *parent)
{
    auto *manager = new Manager(parent);
    manager->setCookieJar(new NoCookies(manager));
    auto *files = new WebCache(paths::cache() + "/pictures", cacheSize, manager);
    manager->setCache(files);
    connect(this, &WebPictures::unreadable, files, &WebCache::remove);
    return manager;
}

} // namespace tindrel
