#include "ui/media/web_pictures.h"

#include "core/paths.h"
#include "net/web_cache.h"

#include <QNetworkAccessManager>
#include <QNetworkCookieJar>

namespace tindrel
{

namespace
{

constexpr qint64 cacheSize = 500 * 1024 * 1024;

class NoCookies : public QNetworkCookieJar
{
public:
    using QNetworkCookieJar::QNetworkCookieJar;
    bool setCookiesFromUrl(const QList<QNetworkCookie> &, const QUrl &) override { return false; }
};

// An address has the same picture for ever, whatever its server says about its age.
class Manager : public QNetworkAccessManager
{
public:
    using QNetworkAccessManager::QNetworkAccessManager;

protected:
    QNetworkReply *createRequest(Operation operation, const QNetworkRequest &request,
                                 QIODevice *data) override
    {
        QNetworkRequest wanted(request);
        if (cache()->metaData(request.url()).isValid())
            wanted.setAttribute(QNetworkRequest::CacheLoadControlAttribute, QNetworkRequest::AlwaysCache);
        return QNetworkAccessManager::createRequest(operation, wanted, data);
    }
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
