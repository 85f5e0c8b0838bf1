#include "ui/brand/dock_icon.h"

#include <QGuiApplication>
#include <QIcon>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(DockIcon, TellsHowMuchIsDone)
{
    const QIcon before = QGuiApplication::windowIcon();
    QPixmap plain(256, 256);
    plain.fill(Qt::red);
    QGuiApplication::setWindowIcon(plain);
    const auto icon = [] { return QGuiApplication::windowIcon().pixmap(256, 256).toImage(); };
    showDockIconProgress(0.42);
    const QImage half = icon();
    EXPECT_EQ(half.pixelColor(20, 20), QColor(Qt::red));
    EXPECT_EQ(half.pixelColor(205, 185), QColor(Qt::black)) << "above the number";
    showDockIconProgress(0.87);
    EXPECT_NE(icon(), half);
    QGuiApplication::setWindowIcon(before);
}

} // namespace tindrel
