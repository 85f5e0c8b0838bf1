#include "app/application.h"

#include <QQuickWindow>
#include <QSignalSpy>
#include <gtest/gtest.h>

TEST(MainWindow, Opens)
{
    tindrel::Application app;
    QQuickWindow *window = app.open();
    ASSERT_TRUE(window);
    QSignalSpy frames(window, &QQuickWindow::frameSwapped);
    EXPECT_TRUE(frames.wait());
}
