#pragma once

#include <QQmlEngine>
#include <QQuickAsyncImageProvider>
#include <QThreadPool>
#include <QUrl>

namespace tindrel
{

// Reads picture files for the views, several at a time. A view that names a size gets a picture that just
// covers it, in the file's proportions; one that names none gets all pixels. Nothing is read for views that
// are gone.
class PictureProvider : public QQuickAsyncImageProvider
{
public:
    PictureProvider();
    ~PictureProvider() override;

    QQuickImageResponse *requestImageResponse(const QString &id, const QSize &size) override;

private:
    QThreadPool m_threads;
};

// For QML: Image { source: Pictures.of(fileUrl) }. The kit's `Picture` does so by itself.
class Pictures : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    static Pictures *create(QQmlEngine *engine, QJSEngine *);

    // Addresses of other kinds than files stay as they are.
    Q_INVOKABLE static QUrl of(const QUrl &source);

    // What the web sent for this address is no picture.
    Q_INVOKABLE static void forget(const QUrl &source);

private:
    Pictures() = default;
};

} // namespace tindrel
