#include "ui/effects/backdrop_texture.h"

namespace tindrel
{

namespace
{

thread_local const QSGNode *contentBeingCaptured = nullptr;

} // namespace

bool BackdropLayer::updateTexture()
{
    contentBeingCaptured = m_content;
    const bool updated = QSGRhiLayer::updateTexture();
    contentBeingCaptured = nullptr;
    m_captures += updated;
    return updated;
}

void BackdropLayer::setContent(QSGNode *node)
{
    m_content = node;
    setItem(node);
}

bool BackdropLayer::isLeavingOut(const QSGNode *node)
{
    if (!contentBeingCaptured)
        return false;
    while (node && node->type() != QSGNode::RootNodeType)
        node = node->parent();
    // The root lies a few nodes below the content's own.
    while (node && node != contentBeingCaptured && node->type() != QSGNode::TransformNodeType)
        node = node->parent();
    return node == contentBeingCaptured;
}

BackdropTexture::BackdropTexture(QSGRenderContext *context) : layer(std::make_unique<BackdropLayer>(context))
{
    connect(layer.get(), &QSGLayer::updateRequested, this, &QSGTextureProvider::textureChanged,
            Qt::DirectConnection);
}

} // namespace tindrel
