#pragma once

#include <QSGTextureProvider>
#include <QtQuick/private/qsgrhilayer_p.h>
#include <atomic>

namespace tindrel
{

// A layer that leaves out the nodes of blur views: they show what lies behind them, and must not show
// themselves.
class BackdropLayer : public QSGRhiLayer
{
public:
    explicit BackdropLayer(QSGRenderContext *context) : QSGRhiLayer(context) {}

    bool updateTexture() override;
    void markDirtyTexture() override;
    void setContent(QSGNode *node);

    int captures() const { return m_captures; }

    // Whether a layer of this kind is being drawn that would draw `node` itself. A node within a layer of its
    // own stays: that layer is drawn once for everybody.
    static bool isLeavingOut(const QSGNode *node);

private:
    QSGNode *m_content = nullptr;
    bool m_hasMetAll = false; // nodes of the content, its renderer
    std::atomic_int m_captures = 0;
};

class BackdropTexture : public QSGTextureProvider
{
public:
    explicit BackdropTexture(QSGRenderContext *context);

    QSGTexture *texture() const override { return layer.get(); }

    std::unique_ptr<BackdropLayer> layer;
};

} // namespace tindrel
