#include "support/interface.h"

#include <QGuiApplication>
#include <QPalette>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Gallery, OpensInLightAndDark)
{
    const QPalette before = QGuiApplication::palette();
    for (const bool dark : {false, true}) {
        QGuiApplication::setPalette(QPalette(dark ? Qt::black : Qt::white));
        tests::QmlView view("Gallery {}");
        QTest::qWait(700); // what fades in is there
        const QImage picture = tests::picture(view, dark ? "gallery-dark" : "gallery-light");
        EXPECT_EQ(picture.pixelColor(1, 1).lightness() < 128, dark);
    }
    QGuiApplication::setPalette(before);
}

} // namespace tindrel
