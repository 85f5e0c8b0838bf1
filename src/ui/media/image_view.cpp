/*
 * Paints one QImage as a textured node of the scene graph, either fitted into the item or cropped
 * to fill it. The setters only store values and ask for an update; updatePaintNode() then makes
 * the texture anew if m_imageIsNew says so.
 */
#include "ui/media/image_view.h"

#include <QQuickWindow>
#include <QSGImageNode>

namespace tindrel
{

ImageView::ImageView(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void ImageView::setImage(const QVariant &value)
{
    const auto image = value.value<QImage>();
    // Equal keys mean the same shared pixels, so nothing has to be compared or uploaded again.
    if (m_image.cacheKey() == image.cacheKey())
        return;
    m_image = image;
    m_imageIsNew = true;
    setImplicitSize(image.width(), image.height());
    update();
    emit imageChanged();
}

void ImageView::setCrop(bool crop)
{
    if (m_crop == crop)
        return;
    m_crop = crop;
    update();
    emit cropChanged();
}

QSGNode *ImageView::updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *)
{
    auto *node = static_cast<QSGImageNode *>(oldNode);
    if (m_image.isNull() || size().isEmpty()) {
        delete node;
        return nullptr;
    }
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        node->setMipmapFiltering(m_mipmaps ? QSGTexture::Linear : QSGTexture::None);
        // A new node has no texture yet, even if the image was already uploaded for an earlier
        // one.
        m_imageIsNew = true;
    }
    if (m_imageIsNew)
        node->setTexture(window()->createTextureFromImage(
            m_image, m_mipmaps ? QQuickWindow::TextureHasMipmaps : QQuickWindow::CreateTextureOptions()));
    m_imageIsNew = false;

    const QSizeF picture = m_image.size();
    QRectF target(QPointF(), size());
    QRectF source(QPointF(), picture);
    if (m_crop) {
        // For a picture of 400 by 200 in a view of 100 by 100, this takes the middle 200 by 200;
        // without crop, the whole picture is drawn 100 by 50.
        source.setSize(size().scaled(picture, Qt::KeepAspectRatio));
        source.moveCenter(QRectF(QPointF(), picture).center());
    } else {
        target.setSize(picture.scaled(size(), Qt::KeepAspectRatio));
        target.moveCenter(boundingRect().center());
    }
    node->setRect(target);
    node->setSourceRect(source);
    return node;
}

} // namespace tindrel
