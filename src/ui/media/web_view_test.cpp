#include "support/interface.h"

#include <QHttpServer>
#include <QTcpServer>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(WebView, FollowsLinksAndGoesBackAndLoadsAnotherAddress)
{
    QHttpServer server;
    server.route("/two", [] { return "<title>Two</title>"; });
    server.route("/three",
                 [] { return "<title>Three</title><script>location = 'file:///etc/hosts'</script>"; });
    const int port = server.listen(QHostAddress::LocalHost);
    const auto address = [port](const QString &path) {
        return QUrl(QString("http://127.0.0.1:%1/%2").arg(port).arg(path));
    };

    tests::QmlView window(
        "WebView { property int closings: 0; onClosed: ++closings; width: 500; height: 300 }");
    QQuickItem *view = window.rootObject();
    const auto shows = [&](const QString &title) {
        return QTest::qWaitFor([&] { return window.value("title") == title; }, 20'000);
    };

    EXPECT_FALSE(window.named("Back")->isEnabled());
    view->setProperty("url", address("two"));
    EXPECT_TRUE(shows("Two"));
    view->setProperty("url", address("three"));
    EXPECT_TRUE(shows("Three"));
    QTest::qWait(200);
    EXPECT_EQ(window.value("title"), "Three") << "a page leads to no files of this machine";
    window.click("Back");
    EXPECT_TRUE(shows("Two"));
    EXPECT_TRUE(window.named("Forward")->isEnabled());

    window.click("Close");
    EXPECT_EQ(window.value("closings"), 1);
}

} // namespace tindrel
