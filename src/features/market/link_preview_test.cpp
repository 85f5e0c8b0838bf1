#include "features/market/link_preview.h"

#include <QNetworkAccessManager>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(LinkPreview, TakesTheFirstThatAViewMayShow)
{
    const QUrl page("https://lantern.example/news/1");
    const struct {
        const char *html;
        PagePreview preview;
    } pages[] = {
        {R"(<meta property="og:video" content="https://v.example/embed/7"><meta property="og:video:url" content="/a.mp4">
            <meta property="og:image" content="b.jpg">)",
         {QUrl("https://lantern.example/a.mp4"), QUrl("https://lantern.example/news/b.jpg"), {}}},
        {R"(<head><link rel="shortcut icon" href="//cdn.example/i.png"><meta property=og:image content=https://x.example/1.png)",
         {{}, QUrl("https://x.example/1.png"), QUrl("https://cdn.example/i.png")}}, // cut off
        {R"(<meta property="og:image" content="file:///home/me/private.png"><p>)", {}},
        {"", {}},
        {"\0\1\2 no page at all", {}},
    };
    for (const auto &[html, preview] : pages)
        EXPECT_EQ(PagePreview::of(html, page), preview) << html;

    const QByteArray deep = QByteArray("<div>").repeated(100'000) + "<meta property=og:image content=/a.png>";
    EXPECT_EQ(PagePreview::of(deep, page).video, QUrl());
}

TEST(LinkPreview, ReadsNoMoreThanTheBeginningOfAPageThatNeverEnds)
{
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    QByteArray request;
    QObject::connect(&server, &QTcpServer::newConnection, [&] {
        QTcpSocket *socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, socket, [socket, &request] {
            request += socket->readAll();
            socket->write("HTTP/1.1 200 OK\r\nSet-Cookie: a=b\r\nContent-Type: text/html\r\n\r\n"
                          "<meta property=og:image content=/a.png>");
        });
        QObject::connect(socket, &QTcpSocket::bytesWritten, socket,
                         [socket] { socket->write(QByteArray(64 * 1024, ' ')); });
    });
    QNetworkAccessManager manager;
    const QUrl page(QString("http://127.0.0.1:%1/").arg(server.serverPort()));
    const LinkPreview preview(page, manager);
    QSignalSpy changes(&preview, &LinkPreview::changed);
    ASSERT_TRUE(changes.wait(8000));
    EXPECT_EQ(preview.image(), page.resolved(QUrl("/a.png")));
    EXPECT_FALSE(request.toLower().contains("authorization"));
}

} // namespace tindrel
