#include "support/interface.h"

#include <QHttpServer>
#include <QTcpServer>
#include <QTcpSocket>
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

TEST(WebView, GivesUpOnAServerThatNeverAnswers)
{
    QTcpServer server;
    server.listen(QHostAddress::LocalHost);
    bool answers = false;
    QObject::connect(&server, &QTcpServer::newConnection, [&] {
        QTcpSocket *socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, [&answers, socket] {
            if (!answers)
                return;
            socket->write("HTTP/1.0 200 OK\r\nContent-Type: text/html\r\n\r\n<title>Here</title>");
            socket->disconnectFromHost();
        });
    });
    tests::QmlView window("WebView { width: 500; height: 300 }");
    ASSERT_TRUE(QTest::qWaitFor([&] { return window.value("content").value<QObject *>(); }));
    auto *content = window.value("content").value<QObject *>();
    content->setProperty("patience", 500);
    window.rootObject()->setProperty("url", QString("http://127.0.0.1:%1/").arg(server.serverPort()));
    EXPECT_TRUE(tests::reads(window, "This page doesn't answer."));
    tests::picture(window, "silent_page");

    answers = true;
    content->setProperty("patience", 60'000);
    window.click("Try Again");
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("title") == "Here"; }, 20'000));
    EXPECT_TRUE(tests::disappears(window, "Try Again"));
}

} // namespace tindrel
