#pragma once

#include <QImage>
#include <QQuickItem>

namespace tindrel
{

// Shows an image that C++ holds in memory, such as a preview; nothing while there is none.
class ImageView : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(QVariant image READ image WRITE setImage NOTIFY imageChanged) // a QImage, or nothing
    // Fills the view instead of fitting into it
    Q_PROPERTY(bool crop READ crop WRITE setCrop NOTIFY cropChanged)
    QML_ELEMENT

public:
    explicit ImageView(QQuickItem *parent = nullptr);

    QVariant image() const { return m_image; }
    void setImage(const QVariant &value);

    bool crop() const { return m_crop; }
    void setCrop(bool crop);

signals:
    void imageChanged();
    void cropChanged();

protected:
    void setMipmaps(bool mipmaps) { m_mipmaps = mipmaps; }
    QSGNode *updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *data) override;

private:
    QImage m_image;
    bool m_crop = false;
    bool m_mipmaps = true; // so that it looks well at any size
    bool m_imageIsNew = false;
};

} // namespace tindrel
