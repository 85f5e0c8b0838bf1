#include "ui/effects/blur_view.h"

#include "ui/effects/backdrop_capture.h"
#include "ui/effects/backdrop_texture.h"

#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGMaterial>
#include <QSGRectangleNode>
#include <QSGRendererInterface>
#include <QtQuick/private/qquickitem_p.h>
#include <cstring>

namespace tindrel
{

namespace
{

// The node that carries the view and all in it.
class LeftOutNode : public QSGTransformNode
{
public:
    bool isSubtreeBlocked() const override { return BackdropLayer::isLeavingOut(this); }
};

// A control whose background blurs is left out as a whole: its text must not be seen behind itself.
void leaveOutControl(QQuickItem *control, const QQuickItem *background)
{
    if (!control || control->property("background").value<QQuickItem *>() != background)
        return;
    auto *d = QQuickItemPrivate::get(control);
    if (d->itemNodeInstance)
        return; // already drawn: nothing worse than a faint haze
    d->itemNodeInstance = new LeftOutNode;
    d->itemNodeInstance->setFlag(QSGNode::OwnedByParent, false);
}

class BlurViewPrivate : public QQuickItemPrivate
{
public:
    QSGTransformNode *createTransformNode() override { return new LeftOutNode; }
};

class BlurMaterial : public QSGMaterial
{
public:
    BlurMaterial() { setFlag(Blending); }

    QSGMaterialType *type() const override
    {
        static QSGMaterialType type;
        return &type;
    }
    QSGMaterialShader *createShader(QSGRendererInterface::RenderMode) const override;
    int compare(const QSGMaterial *other) const override
    {
        const auto *material = static_cast<const BlurMaterial *>(other);
        return std::memcmp(&values, &material->values, sizeof values);
    }

    // As the shaders declare them.
    struct Values {
        float size[2];
        float sceneSize[2];
        QVector4D radii;
        QVector4D part;
        QVector4D tint;
        QVector2D fade;
        float opacity;
    };
    Values values{};
    QPointer<QSGTextureProvider> backdrop;
    std::unique_ptr<QSGTexture> emptyBackdrop;
};

class BlurShader : public QSGMaterialShader
{
public:
    BlurShader()
    {
        setShaderFileName(VertexStage, ":/qt-project.org/imports/Tindrel/Ui/effects/backdrop.vert.qsb");
        setShaderFileName(FragmentStage, ":/qt-project.org/imports/Tindrel/Ui/effects/backdrop.frag.qsb");
    }

    bool updateUniformData(RenderState &state, QSGMaterial *newMaterial, QSGMaterial *) override
    {
        constexpr size_t matrixSize = 64;
        char *buffer = state.uniformData()->data();
        std::memcpy(buffer, state.combinedMatrix().constData(), matrixSize);
        std::memcpy(buffer + matrixSize, state.modelViewMatrix().constData(), matrixSize);
        BlurMaterial::Values values = static_cast<BlurMaterial *>(newMaterial)->values;
        values.opacity = state.opacity();
        std::memcpy(buffer + 2 * matrixSize, &values, sizeof values);
        return true;
    }

    void updateSampledImage(RenderState &state, int, QSGTexture **texture, QSGMaterial *newMaterial,
                            QSGMaterial *) override
    {
        const auto *material = static_cast<BlurMaterial *>(newMaterial);
        *texture = material->backdrop ? material->backdrop->texture() : material->emptyBackdrop.get();
        (*texture)->setFiltering(QSGTexture::Linear);
        (*texture)->commitTextureOperations(state.rhi(), state.resourceUpdateBatch());
    }
};

QSGMaterialShader *BlurMaterial::createShader(QSGRendererInterface::RenderMode) const
{
    return new BlurShader;
}

class BlurNode : public QSGGeometryNode
{
public:
    BlurNode() : m_geometry(QSGGeometry::defaultAttributes_TexturedPoint2D(), 4)
    {
        setGeometry(&m_geometry);
        setMaterial(&material);
        setFlag(UsePreprocess);
    }

    // The first view of a frame has the backdrop drawn, the others find it fresh.
    void preprocess() override
    {
        if (!material.backdrop)
            return;
        if (auto *texture = qobject_cast<QSGDynamicTexture *>(material.backdrop->texture()))
            texture->updateTexture();
    }

    void setSize(QSizeF size)
    {
        QSGGeometry::updateTexturedRectGeometry(&m_geometry, QRectF(QPointF(), size), QRectF(0, 0, 1, 1));
        markDirty(DirtyGeometry);
    }

    BlurMaterial material;

private:
    QSGGeometry m_geometry;
};

} // namespace

BlurView::BlurView(QQuickItem *parent) : QQuickItem(*new BlurViewPrivate, parent)
{
    setFlag(ItemHasContents);
}

void BlurView::setRadius(qreal radius)
{
    if (m_radius == radius)
        return;
    m_radius = radius;
    update();
    emit radiiChanged();
}

QVector4D BlurView::radii() const
{
    const auto all = float(m_radius);
    return m_radii.value_or(QVector4D(all, all, all, all));
}

void BlurView::setRadii(const QVector4D &radii)
{
    if (m_radii == radii)
        return;
    m_radii = radii;
    update();
    emit radiiChanged();
}

void BlurView::setColor(const QColor &color)
{
    if (m_color == color)
        return;
    m_color = color;
    update();
    emit colorChanged();
}

void BlurView::setFade(const QVector2D &fade)
{
    if (m_fade == fade)
        return;
    m_fade = fade;
    update();
    emit fadeChanged();
}

QSGNode *BlurView::flatNode(QSGNode *oldNode)
{
    auto *node = static_cast<QSGRectangleNode *>(oldNode);
    if (!node)
        node = window()->createRectangleNode();
    node->setRect(boundingRect());
    node->setColor(m_color);
    return node;
}

QSGNode *BlurView::updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *)
{
    if (size().isEmpty() || m_color.alpha() == 0) {
        delete oldNode;
        return nullptr;
    }
    if (window()->rendererInterface()->graphicsApi() == QSGRendererInterface::Software)
        return flatNode(oldNode);

    auto *node = static_cast<BlurNode *>(oldNode);
    if (!node)
        node = new BlurNode;
    BlurMaterial &material = node->material;
    const float alpha = m_color.alphaF();
    material.values = {
        .size = {float(width()), float(height())},
        .sceneSize = {1, 1},
        .radii = radii(),
        .part = {},
        .tint = {m_color.redF() * alpha, m_color.greenF() * alpha, m_color.blueF() * alpha, alpha},
        .fade = m_fade,
        .opacity = 1};

    const BackdropCapture *capture = BackdropCapture::of(window());
    material.backdrop = capture && capture->blurred() ? capture->blurred()->textureProvider() : nullptr;
    if (material.backdrop) {
        const QRectF part = material.backdrop->texture()->normalizedTextureSubRect();
        material.values.part =
            QVector4D(float(part.x()), float(part.y()), float(part.width()), float(part.height()));
        material.values.sceneSize[0] = float(capture->width());
        material.values.sceneSize[1] = float(capture->height());
        connect(capture, &QQuickItem::widthChanged, this, &QQuickItem::update, Qt::UniqueConnection);
        connect(capture, &QQuickItem::heightChanged, this, &QQuickItem::update, Qt::UniqueConnection);
    } else if (!material.emptyBackdrop) {
        QImage empty(1, 1, QImage::Format_ARGB32_Premultiplied);
        empty.fill(Qt::transparent);
        material.emptyBackdrop.reset(window()->createTextureFromImage(empty));
    }
    node->markDirty(QSGNode::DirtyMaterial);
    node->setSize(size());
    return node;
}

void BlurView::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() != before.size())
        update();
}

void BlurView::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemSceneChange)
        update();
    else if (change == ItemParentHasChanged)
        leaveOutControl(data.item, this);
    QQuickItem::itemChange(change, data);
}

} // namespace tindrel
