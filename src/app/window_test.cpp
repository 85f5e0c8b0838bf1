#include <QQmlApplicationEngine>
#include <QQuickWindow>
#include <QSignalSpy>
#include <gtest/gtest.h>

TEST(MainWindow, Opens)
{
    QQmlApplicationEngine engine(QUrl("qrc:/qt-project.org/imports/Tindrel/App/MainWindow.qml"));
    ASSERT_FALSE(engine.rootObjects().isEmpty());
    auto *window = qobject_cast<QQuickWindow *>(engine.rootObjects().constFirst());
    QSignalSpy frames(window, &QQuickWindow::frameSwapped);
    EXPECT_TRUE(frames.wait());
}
