/*
 * Serves local pictures to QML through an image provider that reads them on a few threads of its
 * own. Pictures::of() turns a file's address into one for the provider, and requestImageResponse()
 * decodes it and starts a Response, which reads the file in the background. Other addresses stay
 * as they are.
 */
#include "ui/media/picture_provider.h"

#include "core/error.h"
#include "store/images/picture_file.h"
#include "ui/media/web_pictures.h"

#include <QRunnable>
#include <atomic>
#include <memory>

namespace tindrel
{

namespace
{

constexpr auto providerName = "pictures";
constexpr int threads = 4;

class Response : public QQuickImageResponse
{
public:
    Response(const QString &path, QSize size, QThreadPool *threads)
    {
        threads->start([this, path, size, cancelled = m_cancelled] {
            // A cancelled response still waits for the end of its reading.
            if (!*cancelled)
                read(path, size);
            // Emitted after a cancel or an error too, since the engine keeps the response until
            // this signal comes.
            emit finished();
        });
    }

    void cancel() override { *m_cancelled = true; }
    QString errorString() const override { return m_error; }
    QQuickTextureFactory *textureFactory() const override
    {
        return QQuickTextureFactory::textureFactoryForImage(m_image);
    }

private:
    void read(const QString &path, QSize size)
    {
        try {
            m_image = images::readPicture(path, size);
        } catch (const Error &error) {
            m_error = error.message();
        }
    }

    std::shared_ptr<std::atomic_bool> m_cancelled = std::make_shared<std::atomic_bool>(false);
    QImage m_image;
    QString m_error;
};

} // namespace

PictureProvider::PictureProvider()
{
    m_threads.setMaxThreadCount(threads);
}

PictureProvider::~PictureProvider()
{
    // Tasks in the pool use their responses, so they have to end before the provider goes.
    m_threads.waitForDone();
}

QQuickImageResponse *PictureProvider::requestImageResponse(const QString &id, const QSize &size)
{
    return new Response(QUrl::fromPercentEncoding(id.toUtf8()), size, &m_threads);
}

Pictures *Pictures::create(QQmlEngine *engine, QJSEngine *)
{
    engine->setNetworkAccessManagerFactory(&WebPictures::shared());
    // The engine takes ownership of the provider.
    engine->addImageProvider(providerName, new PictureProvider);
    return new Pictures;
}

QUrl Pictures::of(const QUrl &source)
{
    if (!source.isLocalFile())
        return source;
    return QUrl(QString("image://%1/%2")
                    .arg(providerName, QString::fromLatin1(QUrl::toPercentEncoding(source.toLocalFile()))));
}

void Pictures::forget(const QUrl &source)
{
    emit WebPictures::shared().unreadable(source);
}

} // namespace tindrel
