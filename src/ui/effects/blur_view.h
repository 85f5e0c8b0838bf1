#pragma once

#include <QColor>
#include <QQuickItem>
#include <QVector2D>
#include <QVector4D>
#include <optional>

namespace tindrel
{

// A translucent ground: within rounded corners it shows the blurred backdrop of its window (see Backdrop.qml)
// under a tint. Without a backdrop there is the tint alone, and where shaders are not available the corners
// are square.
class BlurView : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(qreal radius READ radius WRITE setRadius NOTIFY radiiChanged)
    // Top left, top right, bottom right and bottom left, in place of one radius for all
    Q_PROPERTY(QVector4D radii READ radii WRITE setRadii NOTIFY radiiChanged)
    // Of the tint; a clear one shows nothing
    Q_PROPERTY(QColor color READ color WRITE setColor NOTIFY colorChanged)
    // How much of it is there at its upper and at its lower edge
    Q_PROPERTY(QVector2D fade READ fade WRITE setFade NOTIFY fadeChanged)
    QML_ELEMENT

public:
    explicit BlurView(QQuickItem *parent = nullptr);

    qreal radius() const { return m_radius; }
    void setRadius(qreal radius);
    QVector4D radii() const;
    void setRadii(const QVector4D &radii);
    const QColor &color() const { return m_color; }
    void setColor(const QColor &color);

    const QVector2D &fade() const { return m_fade; }
    void setFade(const QVector2D &fade);

signals:
    void radiiChanged();
    void colorChanged();
    void fadeChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *data) override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    QSGNode *flatNode(QSGNode *oldNode);

    qreal m_radius = 0;
    std::optional<QVector4D> m_radii;
    QColor m_color = Qt::transparent;
    QVector2D m_fade{1, 1};
};

} // namespace tindrel
