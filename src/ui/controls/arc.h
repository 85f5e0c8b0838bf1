#pragma once

#include <QColor>
#include <QQuickPaintedItem>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// A part of a circle's outline, from the top clockwise, with a soft halo around it.
class Arc : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal fraction MEMBER m_fraction NOTIFY changed)
    Q_PROPERTY(qreal lineWidth MEMBER m_lineWidth NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    explicit Arc(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

signals:
    void changed();

private:
    qreal m_fraction = 1;
    qreal m_lineWidth = 2;
    QColor m_color = Qt::black;
};

} // namespace tindrel
