#include "ui/effects/backdrop_texture.h"

namespace tindrel
{

namespace
{

thread_local const BackdropLayer *layerBeingDrawn = nullptr;

} // namespace

bool BackdropLayer::updateTexture()
{
    layerBeingDrawn = this;
    const bool updated = QSGRhiLayer::updateTexture();
    layerBeingDrawn = nullptr;
    m_captures += updated;
    return updated;
}

// What comes into a node that it doesn't know, a renderer keeps also when that is gone, and reads it as the window
// closes. So nothing is left out until it has met them all: a new one tells of its first change then, before it draws.
void BackdropLayer::markDirtyTexture()
{
    m_hasMetAll |= layerBeingDrawn == this;
    QSGRhiLayer::markDirtyTexture();
}

void BackdropLayer::setContent(QSGNode *node)
{
    m_content = node;
    setItem(node);
}

bool BackdropLayer::isLeavingOut(const QSGNode *node)
{
    if (!layerBeingDrawn || !layerBeingDrawn->m_hasMetAll)
        return false;
    const QSGNode *content = layerBeingDrawn->m_content;
    while (node && node->type() != QSGNode::RootNodeType)
        node = node->parent();
    // The root lies a few nodes below the content's own.
    while (node && node != content && node->type() != QSGNode::TransformNodeType)
        node = node->parent();
    return node == content;
}

BackdropTexture::BackdropTexture(QSGRenderContext *context) : layer(std::make_unique<BackdropLayer>(context))
{
    connect(layer.get(), &QSGLayer::updateRequested, this, &QSGTextureProvider::textureChanged,
            Qt::DirectConnection);
}

} // namespace tindrel
