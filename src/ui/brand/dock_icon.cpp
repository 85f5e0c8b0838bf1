#include "ui/brand/dock_icon.h"

#include <QGuiApplication>
#include <QIcon>
#include <QPainter>

namespace tindrel
{

void showDockIconProgress(double fraction)
{
    constexpr int size = 256;
    QPixmap icon = QGuiApplication::windowIcon().pixmap(size, size);
    if (icon.isNull())
        return;
    icon.setDevicePixelRatio(1);
    const QRectF badge(0.7 * icon.width(), 0.7 * icon.height(), 0.2 * icon.width(), 0.2 * icon.height());
    QPainter painter(&icon);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::black);
    painter.drawEllipse(badge);
    QFont font;
    font.setPixelSize(int(0.12 * icon.height()));
    painter.setFont(font);
    painter.setPen(Qt::white);
    painter.drawText(badge, Qt::AlignCenter | Qt::TextDontClip, QString::number(int(100 * fraction)) + '%');
    painter.end();
    QGuiApplication::setWindowIcon(icon);
}

} // namespace tindrel
