#pragma once

#include <QPointer>
#include <QQuickItem>

namespace tindrel
{

class BackdropTexture;

// Draws what lies in `content` into a small texture, without the blur views in it. `blurred` is the item that
// makes the soft picture of it; every blur view of the window shows a part of that one. Used by Backdrop.qml.
class BackdropCapture : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem *content READ content WRITE setContent)
    Q_PROPERTY(QQuickItem *blurred MEMBER m_blurred)
    Q_PROPERTY(int captures READ captures) // how often the content was drawn for it
    QML_ELEMENT

public:
    explicit BackdropCapture(QQuickItem *parent = nullptr);
    ~BackdropCapture() override;

    static BackdropCapture *of(const QQuickWindow *window);

    QQuickItem *content() const { return m_content; }
    void setContent(QQuickItem *content);
    QQuickItem *blurred() const { return m_blurred; }
    int captures() const;

    bool isTextureProvider() const override { return true; }
    QSGTextureProvider *textureProvider() const override;

protected:
    QSGNode *updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *data) override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void releaseResources() override;

private slots:
    void invalidateSceneGraph(); // called by the scene graph, by name

private:
    void setCapturedWindow(const QQuickWindow *window);

    QPointer<QQuickItem> m_content;
    QQuickItem *m_blurred = nullptr;
    const QQuickWindow *m_window = nullptr;
    mutable BackdropTexture *m_texture = nullptr; // belongs to the rendering thread
};

} // namespace tindrel
