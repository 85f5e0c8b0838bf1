#include "app/application.h"
#include "core/settings_store.h"

#include <QJsonArray>
#include <QQuickWindow>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

TEST(MainWindow, Opens)
{
    tindrel::Application app;
    QQuickWindow *window = app.open();
    ASSERT_TRUE(window);
    QSignalSpy frames(window, &QQuickWindow::frameSwapped);
    EXPECT_TRUE(frames.wait());
}

TEST(MainWindow, ComesBackMaximizedAndLeadsToItsFormerSize)
{
    const auto keeps = [](const char *key, const QJsonValue &value) {
        return QTest::qWaitFor([&] { return tindrel::SettingsStore::standard().value(key) == value; });
    };
    {
        tindrel::Application app;
        QQuickWindow *window = app.open();
        ASSERT_TRUE(window);
        window->resize(1000, 700);
        ASSERT_TRUE(keeps("window_size", QJsonArray{1000, 700}));
        window->showMaximized();
        ASSERT_TRUE(keeps("window_maximized", true));
        for (const auto leave : {&QWindow::showFullScreen, &QWindow::showMinimized}) {
            (window->*leave)();
            QTest::qWait(600); // so long that it would be kept
        }
    }
    tindrel::Application app;
    QQuickWindow *window = app.open();
    ASSERT_TRUE(window);
    EXPECT_EQ(window->visibility(), QWindow::Maximized);
    window->showNormal();
    EXPECT_TRUE(QTest::qWaitFor([&] { return window->size() == QSize(1000, 700); }));
}
