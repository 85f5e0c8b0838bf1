#include "ui/effects/backdrop_capture.h"

#include "ui/effects/backdrop_texture.h"

#include <QHash>
#include <QQuickWindow>
#include <QRunnable>
#include <QtQuick/private/qquickitem_p.h>

namespace tindrel
{

namespace
{

constexpr int reduction = 4;

// The first backdrop of a window is the one that its panels show.
QHash<const QQuickWindow *, BackdropCapture *> &captureOfWindow()
{
    static QHash<const QQuickWindow *, BackdropCapture *> captures;
    return captures;
}

} // namespace

BackdropCapture::BackdropCapture(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

BackdropCapture::~BackdropCapture()
{
    setCapturedWindow(nullptr);
    setContent(nullptr);
}

BackdropCapture *BackdropCapture::of(const QQuickWindow *window)
{
    return captureOfWindow().value(window);
}

void BackdropCapture::setContent(QQuickItem *content)
{
    if (m_content)
        QQuickItemPrivate::get(m_content)->derefFromEffectItem(false);
    m_content = content;
    if (m_content)
        QQuickItemPrivate::get(m_content)->refFromEffectItem(false);
    update();
}

int BackdropCapture::captures() const
{
    return m_texture ? m_texture->layer->captures() : 0;
}

QSGTextureProvider *BackdropCapture::textureProvider() const
{
    if (!m_texture) {
        auto *context = QQuickWindowPrivate::get(window())->context;
        m_texture = new BackdropTexture(context);
        m_texture->layer->setFiltering(QSGTexture::Linear); // the blur reads between the texels
        connect(window(), &QQuickWindow::sceneGraphInvalidated, m_texture->layer.get(),
                &QSGLayer::invalidated, Qt::DirectConnection);
    }
    return m_texture;
}

QSGNode *BackdropCapture::updatePaintNode(QSGNode *, UpdatePaintNodeData *)
{
    textureProvider();
    BackdropLayer &layer = *m_texture->layer;
    layer.setLive(true);
    layer.setContent(m_content ? QQuickItemPrivate::get(m_content)->itemNode() : nullptr);
    layer.setRect(boundingRect());
    layer.setSize((size() / reduction).toSize().expandedTo({1, 1}));
    return nullptr;
}

void BackdropCapture::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    update();
}

void BackdropCapture::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemSceneChange)
        setCapturedWindow(data.window);
    QQuickItem::itemChange(change, data);
}

void BackdropCapture::setCapturedWindow(const QQuickWindow *window)
{
    if (of(m_window) == this)
        captureOfWindow().remove(m_window);
    m_window = window;
    if (window && !of(window))
        captureOfWindow().insert(window, this);
}

void BackdropCapture::releaseResources()
{
    if (!m_texture)
        return;
    window()->scheduleRenderJob(QRunnable::create([texture = m_texture] { delete texture; }),
                                QQuickWindow::AfterSynchronizingStage);
    m_texture = nullptr;
}

void BackdropCapture::invalidateSceneGraph()
{
    delete std::exchange(m_texture, nullptr);
}

} // namespace tindrel
