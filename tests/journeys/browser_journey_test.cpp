#include "journeys/journey.h"

#include "core/paths.h"
#include "core/settings_store.h"

#include <QGuiApplication>

using namespace tindrel;

namespace
{

struct BrowserJourney : tests::Journey {
    QQuickItem *page() { return qobject_cast<QQuickItem *>(app->browser.activeView()); }

    bool isAt(const QString &path)
    {
        return QTest::qWaitFor(
            [&] { return page() && page()->property("loadProgress") == 100 && address().path() == path; },
            20'000);
    }
    QUrl address() { return page()->property("url").toUrl(); }

    // What a script says in the page. It answers by the title, so that nothing else is needed.
    QString ask(const QString &script)
    {
        const QString title = page()->property("title").toString();
        QMetaObject::invokeMethod(page(), "runJavaScript",
                                  Q_ARG(QString, "document.title = 'answer ' + (" + script + ")"));
        (void)QTest::qWaitFor([&] { return page()->property("title").toString().startsWith("answer "); });
        const QString answer = page()->property("title").toString().mid(qstrlen("answer "));
        QMetaObject::invokeMethod(page(), "runJavaScript",
                                  Q_ARG(QString, "document.title = '" + title + "'"));
        (void)QTest::qWaitFor([&] { return page()->property("title") == title; });
        return answer;
    }

    // Clicks what a selector finds, as a hand does: pages open windows only then.
    void clickInPage(const QString &selector)
    {
        const QStringList centre =
            ask("(r => [r.x + r.width / 2, r.y + r.height / 2])(document.querySelector('" + selector +
                "').getBoundingClientRect())")
                .split(',');
        const QPointF place = page()->mapToScene({centre.value(0).toDouble(), centre.value(1).toDouble()});
        QTest::mouseClick(window, Qt::LeftButton, {}, place.toPoint());
    }

    QStringList strip()
    {
        const WebEngine &web = app->browser;
        QStringList addresses;
        for (int row = 0; row < web.rowCount(); ++row)
            addresses.append(web.index(row).data(web.roleNames().key("urlString")).toString());
        return addresses;
    }
};

} // namespace

TEST_F(BrowserJourney, KeepsTabsThroughTheDayAndAfterACrash)
{
    start();
    signIn();
    press(Qt::Key_K, Qt::ControlModifier);
    fill("search", "candle");
    ASSERT_TRUE(shows("candle"));
    press(Qt::Key_Return);
    ASSERT_TRUE(reaches("browser"));
    ASSERT_TRUE(isAt("/website/search"));
    clickInPage("h2 a");
    ASSERT_TRUE(isAt("/website/light"));
    look("browser");
    const QPalette light = QGuiApplication::palette();
    QGuiApplication::setPalette(QPalette(QColor("#2c2c33"), QColor("#17171b")));
    look("browser-dark");
    QGuiApplication::setPalette(light);

    clickInPage("header a:nth-child(2)");
    ASSERT_TRUE(isAt("/website/guestbook"));
    EXPECT_TRUE(strip().last().endsWith("/website/guestbook")) << "the field follows";

    clickInPage("textarea");
    type("half a thought");
    click("Home");
    ASSERT_TRUE(reaches("explore/video"));
    app->router.open("browser");
    ASSERT_TRUE(isAt("/website/guestbook"));
    EXPECT_EQ(ask("document.querySelector('textarea').value"), "half a thought");

    press(Qt::Key_Left, Qt::AltModifier);
    ASSERT_TRUE(isAt("/website/light"));
    clickInPage("header a");
    ASSERT_TRUE(isAt("/website"));
    clickInPage("a[target]");
    ASSERT_TRUE(isAt("/website/support"));
    EXPECT_EQ(strip().size(), 3);
    EXPECT_EQ(app->browser.activeRow(), 2);

    for (const service::Request &request : service.service.received()) {
        if (request.path.startsWith("/website"))
            EXPECT_FALSE(request.headers.contains("authorization") || request.headers.contains("cookie"))
                << request.path.toStdString();
    }

    // What a process leaves that is killed now.
    QTest::qWait(2000);
    const QStringList before = strip();
    const SettingsStore onDisk(paths::state() + "/settings.json");
    EXPECT_EQ(onDisk.value("tabs"), SettingsStore::standard().value("tabs"));
    EXPECT_EQ(onDisk.value("active_tab")["id"], app->browser.activeTab());

    quit();
    start();
    ASSERT_TRUE(reaches("explore/video"));
    app->router.open("browser");
    ASSERT_TRUE(isAt("/website/support"));
    EXPECT_EQ(strip(), before);
}

TEST_F(BrowserJourney, LeavesKeysToThePageAndRefusesWhatNobodyAskedFor)
{
    service->on(
        "GET", "/trial",
        [](const service::Request &) {
            return service::Response{200,
                                     "<title>Trial</title><script>open('/website');"
                                     "onkeydown = event => document.title = event.key</script>"
                                     "<a id=file download=notes.txt href=/content/terms.pdf>Save</a>",
                                     "text/html"};
        },
        service::Access::everyone);
    start();
    signIn();
    app->webPages.open(service.address().resolved(QUrl("/trial")));
    ASSERT_TRUE(isAt("/trial"));
    QTest::qWait(500);
    EXPECT_TRUE(strip().last().endsWith("/trial")) << "no click asked for the window";

    clickInPage("#file");
    EXPECT_TRUE(reads("Not downloaded. The browser keeps no files: notes.txt"));
    EXPECT_FALSE(app->presenter.toastShown()) << "the other pages have nothing to do with it";

    press(Qt::Key_Escape);
    EXPECT_TRUE(QTest::qWaitFor([&] { return page()->property("title") == "Escape"; }));
    EXPECT_EQ(app->router.path(), "browser");

    click("Search or enter website name");
    type("half an addr");
    press(Qt::Key_Escape);
    EXPECT_EQ(tests::named(*window, "Search or enter website name")->property("text"), address().toString());

    tests::named(*window, "New tab")->forceActiveFocus();
    press(Qt::Key_Escape);
    EXPECT_TRUE(reaches("explore/video"));
}
