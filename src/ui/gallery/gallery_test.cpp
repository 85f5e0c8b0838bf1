#include <QGuiApplication>
#include <QPalette>
#include <QQuickView>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

// Look at it: TINDREL_SCREENSHOTS=/tmp ui_tests --gtest_filter='Gallery*' leaves a picture of each
// appearance.
TEST(Gallery, OpensInLightAndDark)
{
    const QPalette before = QGuiApplication::palette();
    for (const bool dark : {false, true}) {
        QGuiApplication::setPalette(QPalette(dark ? Qt::black : Qt::white));
        QQuickView view(QUrl("qrc:/qt-project.org/imports/Tindrel/Ui/Gallery.qml"));
        view.setResizeMode(QQuickView::SizeRootObjectToView);
        view.resize(1280, 2200);
        view.show();
        ASSERT_EQ(view.status(), QQuickView::Ready);
        QTest::qWait(700);
        const QImage picture = view.grabWindow();
        EXPECT_EQ(picture.pixelColor(1, 1).lightness() < 128, dark);
        const QString folder = qEnvironmentVariable("TINDREL_SCREENSHOTS");
        if (!folder.isEmpty())
            picture.save(folder + (dark ? "/gallery-dark.png" : "/gallery-light.png"));
    }
    QGuiApplication::setPalette(before);
}
