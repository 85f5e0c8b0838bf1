#include "ui/media/picture_provider.h"

#include <QImageReader>
#include <QRunnable>
#include <atomic>
#include <memory>

namespace tindrel
{

namespace
{

constexpr auto providerName = "pictures";
constexpr int threads = 4;

QImage readPicture(const QString &path, QSize wanted, QString *error)
{
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    const QSize size = reader.size();
    if (reader.transformation() & QImageIOHandler::TransformationRotate90)
        wanted.transpose(); // it is scaled first and turned afterwards
    if (size.isValid() && !wanted.isEmpty()) {
        const QSize covering = size.scaled(wanted, Qt::KeepAspectRatioByExpanding);
        if (covering.width() < size.width())
            reader.setScaledSize(covering);
    }
    const QImage image = reader.read();
    if (image.isNull())
        *error = reader.errorString();
    return image;
}

class Response : public QQuickImageResponse
{
public:
    Response(const QString &path, QSize size, QThreadPool *threads)
    {
        threads->start([this, path, size, cancelled = m_cancelled] {
            // A cancelled response still waits for the end of its reading.
            if (!*cancelled)
                m_image = readPicture(path, size, &m_error);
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
    m_threads.waitForDone();
}

QQuickImageResponse *PictureProvider::requestImageResponse(const QString &id, const QSize &size)
{
    return new Response(QUrl::fromPercentEncoding(id.toUtf8()), size, &m_threads);
}

Pictures *Pictures::create(QQmlEngine *engine, QJSEngine *)
{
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

} // namespace tindrel
