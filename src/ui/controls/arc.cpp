#include "ui/controls/arc.h"

#include <QPainter>

namespace tindrel
{

Arc::Arc(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &Arc::changed, this, [this] { update(); });
}

void Arc::paint(QPainter *painter)
{
    const qreal side = qMin(width(), height());
    QRectF circle(0, 0, side, side);
    circle.moveCenter(boundingRect().center());

    const auto stroke = [&](qreal width, qreal strength) {
        QColor color = m_color;
        color.setAlphaF(float(color.alphaF() * strength));
        painter->setPen(QPen(color, width, Qt::SolidLine, Qt::RoundCap));
        const qreal inset = m_lineWidth * 1.5;
        painter->drawArc(circle.adjusted(inset, inset, -inset, -inset), 90 * 16,
                         qRound(-360 * 16 * m_fraction));
    };
    stroke(m_lineWidth * 3, 0.12);
    stroke(m_lineWidth * 2, 0.16);
    stroke(m_lineWidth, 1);
}

} // namespace tindrel
