#include "service/fresh_service.h"
#include "support/interface.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(WebView, FollowsLinksAndGoesBackAndLoadsAnotherAddress)
{
    service::FreshSite site;
    site.add("two", "<title>Two</title>");
    site.add("three", "<title>Three</title><script>location = 'file:///etc/hosts'</script>");

    tests::QmlView window(
        "WebView { property int closings: 0; onClosed: ++closings; width: 500; height: 300 }");
    QQuickItem *view = window.rootObject();
    const auto shows = [&](const QString &title) {
        return QTest::qWaitFor([&] { return window.value("title") == title; }, 20'000);
    };

    EXPECT_FALSE(window.named("Back")->isEnabled());
    view->setProperty("url", site.address("two"));
    EXPECT_TRUE(shows("Two"));
    view->setProperty("url", site.address("three"));
    EXPECT_TRUE(shows("Three"));
    QTest::qWait(200);
    EXPECT_EQ(window.value("title"), "Three") << "a page leads to no files of this machine";
    window.click("Back");
    EXPECT_TRUE(shows("Two"));
    EXPECT_TRUE(window.named("Forward")->isEnabled());

    window.click("Close");
    EXPECT_EQ(window.value("closings"), 1);
}

TEST(WebView, OpensNoWindowForAPageToWriteInto)
{
    service::FreshSite site;
    site.add("article", "<title>Article</title><style>button { width: 400px; height: 200px }</style>"
                        "<script>onload = () => open('/two')?.document.write('x')</script>"
                        "<form method=post action=/guests target=_blank><button name=guest "
                        "value=Ann>Sign</button></form>");
    const auto welcome = [](const service::Request &request) {
        return service::Response{
            200,
            "<title>" + request.body +
                "</title><a href=/two target=_blank style='display:block;height:300px'>2</a>",
            "text/html"};
    };
    site.service.on("POST", "guests", welcome, service::Access::everyone);
    site.add("two", "<title>Two</title>");

    tests::QmlView window("WebView { width: 500; height: 300 }");
    const auto shows = [&](const QString &title) {
        return QTest::qWaitFor([&] { return window.value("title") == title; }, 20'000);
    };
    const auto clickInPage = [&] { QTest::mouseClick(&window, Qt::LeftButton, {}, {100, 120}); };
    window.rootObject()->setProperty("url", site.address("article"));
    ASSERT_TRUE(shows("Article"));
    QTest::qWait(1000);
    EXPECT_EQ(window.value("title"), "Article") << "nobody clicked";
    clickInPage();
    ASSERT_TRUE(shows("guest=Ann")) << "a form arrives with its fields";
    QTest::qWait(500);
    clickInPage();
    EXPECT_TRUE(shows("Two"));
}

TEST(WebView, AsksWhatItsPageAsks)
{
    service::FreshSite site;
    site.add("", "<script>setTimeout(() => { document.title = confirm('Leave?') + prompt('Name?', 'Ada') + "
                 "confirm('Stay?'); }, 100)</script>");
    tests::QmlView window("WebView { width: 500; height: 400 }");
    window.rootObject()->setProperty("url", site.address());
    const auto press = [&](const QString &question, Qt::Key key) {
        ASSERT_TRUE(tests::reads(window, question));
        QTest::keyClick(&window, key);
    };
    press("Leave?", Qt::Key_Return);
    press("Name?", Qt::Key_Return);
    press("Stay?", Qt::Key_Escape);
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("title") == "trueAdafalse"; }, 20'000));
}

// For members only: ann, whose password is "open sea".
static service::Response club(const service::Request &request)
{
    const QByteArray expected = "Basic " + QByteArray("ann:open sea").toBase64();
    if (request.headers.value("authorization") == expected)
        return {200, "<title>Welcome</title>", "text/html"};
    return {401, "<title>Refused</title>", "text/html", {{"WWW-Authenticate", "Basic realm=Club"}}};
}

TEST(WebView, SignsInWhereTheServerAsks)
{
    service::FreshSite site;
    site.on("", club);
    tests::QmlView window("WebView { width: 500; height: 400 }");
    window.rootObject()->setProperty("url", site.address());
    window.click("Name");
    tests::type(window, "ann");
    QTest::keyClick(&window, Qt::Key_Return);
    tests::type(window, "open sea");
    EXPECT_FALSE(window.named("Password")->property("displayText").toString().contains("sea"));
    tests::picture(window, "sign_in_to_page");
    QTest::keyClick(&window, Qt::Key_Return);
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("title") == "Welcome"; }, 20'000));
}

// A page that fetches a file for members every moment, and counts how many it got.
struct PageOfAClub : testing::Test {
    service::FreshSite site;
    int refusals = 0;
    std::optional<tests::QmlView> window;

    void SetUp() override
    {
        site.add("", "<title>0</title><script>setInterval(async () => { if ((await fetch('/file')).ok) "
                     "++document.title }, 100)</script>");
        site.on("file", [this](const service::Request &request) {
            const service::Response answer = club(request);
            refusals += answer.status == 401;
            return answer;
        });
        window.emplace("WebView { width: 500; height: 400 }");
        window->rootObject()->setProperty("url", site.address());
    }
    bool refuses(int times) // more
    {
        return QTest::qWaitFor([this, all = refusals + times] { return refusals >= all; }, tests::patience);
    }
};

TEST_F(PageOfAClub, AsksOnceForAllItsFilesWhileSomebodyTypes)
{
    window->click("Name");
    tests::type(*window, "an");
    ASSERT_TRUE(refuses(2));
    QTest::qWait(200);
    tests::type(*window, "n");
    EXPECT_EQ(window->named("Name")->property("text"), "ann");
    QTest::keyClick(&*window, Qt::Key_Tab);
    tests::type(*window, "open sea");
    QTest::keyClick(&*window, Qt::Key_Return);
    EXPECT_TRUE(QTest::qWaitFor([&] { return window->value("title").toInt() > 5; }, tests::patience));
    EXPECT_TRUE(tests::disappears(*window, "Name"));
}

TEST_F(PageOfAClub, AsksNoMoreAfterCancel)
{
    window->click("Name");
    QTest::keyClick(&*window, Qt::Key_Escape);
    ASSERT_TRUE(refuses(5));
    EXPECT_TRUE(tests::disappears(*window, "Name"));
    ASSERT_TRUE(refuses(5));
    EXPECT_TRUE(tests::disappears(*window, "Name"));
}

TEST(WebView, TellsOfDownloadsInOneLine)
{
    service::FreshSite site;
    site.add("", "<title>Files</title><a download=notes.txt href=/file></a>"
                 "<script>setInterval(() => document.querySelector('a').click(), 50)</script>");
    site.add("file", "text");
    tests::QmlView window("WebView { width: 700; height: 400 }");
    window.rootObject()->setProperty("url", site.address());
    EXPECT_TRUE(tests::reads(window, "Not downloaded. The browser keeps no files: notes.txt"));
    tests::picture(window, "refused_download");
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
    EXPECT_TRUE(tests::reads(window, QString("127.0.0.1:%1 doesn't answer.").arg(server.serverPort())));
    tests::picture(window, "silent_page");

    answers = true;
    content->setProperty("patience", 60'000);
    window.click("Try Again");
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.value("title") == "Here"; }, 20'000));
    EXPECT_TRUE(tests::disappears(window, "Try Again"));
}

} // namespace tindrel
