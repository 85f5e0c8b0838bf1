#include "support/interface.h"

#include <QAccessible>
#include <QGuiApplication>
#include <QPalette>
#include <QSet>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Gallery, OpensInLightAndDark)
{
    const QPalette before = QGuiApplication::palette();
    const bool isWholeWanted = qEnvironmentVariableIsSet("TINDREL_SCREENSHOTS"); // it takes long to draw
    for (const bool dark : {false, true}) {
        QGuiApplication::setPalette(QPalette(dark ? Qt::black : Qt::white));
        tests::QmlView view(isWholeWanted ? "Gallery {}" : "Gallery { implicitHeight: 800 }");
        QTest::qWait(1000); // what fades in is there
        const QImage picture = tests::picture(view, dark ? "gallery-dark" : "gallery-light");
        EXPECT_EQ(picture.pixelColor(1, 1).lightness() < 128, dark);
    }
    QGuiApplication::setPalette(before);
}

TEST(Gallery, IsWalkedThroughWithTheTabKey)
{
    tests::QmlView view("Gallery { implicitHeight: 800 }");
    QSet<QQuickItem *> reached;
    while (true) {
        QTest::keyClick(&view, Qt::Key_Tab);
        QQuickItem *control = view.activeFocusItem();
        ASSERT_NE(control, nullptr);
        if (reached.contains(control))
            break;
        reached.insert(control);
        const QRectF place = control->mapRectToScene(control->boundingRect());
        const QString name = QAccessible::queryAccessibleInterface(control)->text(QAccessible::Name);
        EXPECT_FALSE(name.isEmpty()) << control->metaObject()->className() << " at " << place.y();
        EXPECT_TRUE(QRectF(0, 0, 1280, 800).contains(place.center())) << name.toStdString();
    }
    EXPECT_GT(reached.size(), 50);
}

} // namespace tindrel
