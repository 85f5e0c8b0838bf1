#include "journeys/journey.h"

#include "core/paths.h"
#include "core/settings_store.h"
#include "support/outcome.h"

#include <QGuiApplication>
#include <QQmlEngine>

#include <csignal>

using namespace tindrel;

namespace
{

struct BrowserJourney : tests::Journey {
    QQuickItem *page() { return qobject_cast<QQuickItem *>(app->browser.activeView()); }

    // And has been painted: the web engine of Qt 6.8 gives it no keys and clicks before.
    bool isAt(const QString &path)
    {
        return comesTrue([&] {
            return page() && page()->property("loadProgress") == 100 && address().path() == path &&
                   ask("performance.getEntriesByType('paint').length") != "0";
        });
    }
    QUrl address() { return page()->property("url").toUrl(); }

    // What a script says in the page.
    QString ask(const QString &script)
    {
        QQmlEngine &engine = *qmlEngine(page());
        QJSValue answer = engine.newObject();
        const QJSValue keep =
            engine.evaluate("answer => text => { answer.text = String(text) }").call({answer});
        QMetaObject::invokeMethod(page(), "runJavaScript", Q_ARG(QString, script), Q_ARG(QJSValue, keep));
        (void)comesTrue([&] { return answer.hasProperty("text"); });
        return answer.property("text").toString();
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

    // A page that asks before somebody leaves it.
    void serveLetter()
    {
        service->on(
            "GET", "/letter",
            [](const service::Request &) {
                return service::Response{200,
                                         "<title>Letter</title><textarea></textarea>"
                                         "<script>onbeforeunload = () => 'stay'</script>",
                                         "text/html"};
            },
            service::Access::everyone);
    }
    const QString typed = "document.querySelector('textarea').value";
    void writeLetter()
    {
        app->webPages.open(service.address().resolved(QUrl("/letter")));
        ASSERT_TRUE(isAt("/letter"));
        clickInPage("textarea");
        type("Dear Ada");
        ASSERT_TRUE(comesTrue([&] { return ask(typed) == "Dear Ada"; }));
    }

    void keepBusy(int seconds)
    {
        const QString work = "for (const end = Date.now() + 1000 * %1; Date.now() < end;);";
        QMetaObject::invokeMethod(page(), "runJavaScript", Q_ARG(QString, work.arg(seconds)));
    }

    bool closes() // the window, without a question
    {
        QGuiApplication::setQuitOnLastWindowClosed(false); // the test goes on
        window->close();
        return comesTrue([this] { return !window->isVisible(); });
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
    press(Qt::Key_Home);
    press(Qt::Key_K, Qt::ControlModifier); // in web pages it deletes the rest of a line
    ASSERT_TRUE(shows("search"));
    press(Qt::Key_Escape);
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

    // What a process leaves that is killed a moment later.
    const QStringList before = strip();
    EXPECT_TRUE(comesTrue([&] {
        const SettingsStore onDisk(paths::state() + "/settings.json");
        return onDisk.value("tabs") == SettingsStore::standard().value("tabs") &&
               onDisk.value("active_tab")["id"] == app->browser.activeTab();
    }));

    quit();
    start();
    ASSERT_TRUE(reaches("explore/video"));
    app->router.open("browser");
    ASSERT_TRUE(isAt("/website/support"));
    EXPECT_EQ(strip(), before);
}

TEST_F(BrowserJourney, GivesWhatIsTypedToThePageThatComesToTheFront)
{
    for (const QByteArray title : {"One", "Two"}) {
        const QByteArray page =
            "<title>" + title +
            "</title><script>typed = ''; onkeypress = event => typed += event.key</script>"
            "<a target=_blank href=/Two>Two</a>";
        service->on(
            "GET", "/" + title,
            [page](const service::Request &) { return service::Response{200, page, "text/html"}; },
            service::Access::everyone);
    }
    const auto takes = [this](const QString &path, const QString &text) {
        const bool isThere = isAt(path);
        type(text);
        return isThere && comesTrue([&] { return ask("typed").endsWith(text); });
    };
    start();
    signIn();
    app->webPages.open(service.address().resolved(QUrl("/One")));
    EXPECT_TRUE(takes("/One", "from the palette"));
    clickInPage("a");
    EXPECT_TRUE(takes("/Two", "behind a link"));
    press(Qt::Key_W, Qt::ControlModifier);
    EXPECT_TRUE(takes("/One", "after a tab was closed"));
    click("Home");
    ASSERT_TRUE(reaches("explore/video"));
    app->router.open("browser");
    EXPECT_TRUE(takes("/One", "back in the browser"));

    press(Qt::Key_PageUp, Qt::ControlModifier);
    click("One");
    type("an address");
    app->browser.reloadActiveTab();
    ASSERT_TRUE(isAt("/One"));
    type(" at once");
    const QString field = "Search or enter website name";
    EXPECT_EQ(tests::named(*window, field)->property("text"), "an address at once");
    app->webPages.open(service.address().resolved(QUrl("/One")));
    EXPECT_TRUE(takes("/One", "chosen once more"));

    press(Qt::Key_T, Qt::ControlModifier);
    type("new ");
    press(Qt::Key_PageUp, Qt::ControlModifier);
    EXPECT_TRUE(takes("/One", "beside an empty tab"));
    press(Qt::Key_PageDown, Qt::ControlModifier);
    type("words");
    EXPECT_EQ(tests::named(*window, field)->property("text"), "words");

    press(Qt::Key_T, Qt::ControlModifier);
    QTest::keyPress(window, Qt::Key_Return);
    app->webPages.open(service.address().resolved(QUrl("/One")));
    qt_handleKeyEvent(window, QEvent::KeyPress, Qt::Key_Return, {}, "\r", true);
    QTest::keyRelease(window, Qt::Key_Return);
    EXPECT_TRUE(takes("/One", "once a held key is released"));
    EXPECT_FALSE(ask("typed").contains("Enter")) << "which was for something else";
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
    EXPECT_EQ(ask("document.readyState"), "complete");
    EXPECT_TRUE(strip().last().endsWith("/trial")) << "no click asked for the window";

    clickInPage("#file");
    EXPECT_TRUE(reads("Not downloaded. The browser keeps no files: notes.txt"));
    EXPECT_FALSE(app->presenter.toastShown()) << "the other pages have nothing to do with it";

    press(Qt::Key_Escape);
    EXPECT_TRUE(comesTrue([&] { return page()->property("title") == "Escape"; }));
    EXPECT_EQ(app->router.path(), "browser");

    click("Search or enter website name");
    type("half an addr");
    press(Qt::Key_Escape);
    EXPECT_EQ(tests::named(*window, "Search or enter website name")->property("text"), address().toString());

    tests::named(*window, "New tab")->forceActiveFocus();
    press(Qt::Key_Escape);
    EXPECT_TRUE(reaches("explore/video"));
}

TEST_F(BrowserJourney, LeadsBackToThePageItCameFromAndAsksBeforeTypedWordsGo)
{
    serveLetter();
    start();
    signIn();
    app->router.open("personal/aiArt");
    app->webPages.open(service.address().resolved(QUrl("/website/light")));
    ASSERT_TRUE(isAt("/website/light"));
    click("Back");
    ASSERT_TRUE(reaches("personal/aiArt"));

    writeLetter();
    press(Qt::Key_W, Qt::ControlModifier);
    ASSERT_TRUE(reads("Leave this page?"));
    look("browser-leave");
    press(Qt::Key_Escape);
    EXPECT_TRUE(hides("Leave this page?"));
    press(Qt::Key_Q, Qt::ControlModifier);
    ASSERT_TRUE(reads("What you have typed in the browser may be lost: Letter."));
    look("browser-quit");
    press(Qt::Key_Space);
    EXPECT_TRUE(hides("Quit Tindrel?"));
    EXPECT_EQ(ask(typed), "Dear Ada");
    keepBusy(4);
    press(Qt::Key_Q, Qt::ControlModifier);
    press(Qt::Key_Q, Qt::ControlModifier); // as nothing seems to happen
    ASSERT_TRUE(reads("What you have typed in the browser may be lost: Letter.")) << "and the page is busy";
    press(Qt::Key_Space);
    EXPECT_TRUE(hides("Quit Tindrel?"));
    EXPECT_EQ(ask(typed), "Dear Ada");

    const qsizetype tabs = strip().size();
    press(Qt::Key_PageUp, Qt::ControlModifier);
    ASSERT_TRUE(isAt("/website/light"));
    app->browser.closeTab(
        app->browser.index(int(tabs) - 1).data(app->browser.roleNames().key("tab")).toString());
    ASSERT_TRUE(reads("Leave this page?")) << "where it can be seen";
    press(Qt::Key_Return, Qt::ControlModifier);
    EXPECT_TRUE(comesTrue([&] { return strip().size() == tabs - 1; }));
    press(Qt::Key_Left, Qt::AltModifier);
    EXPECT_TRUE(reaches("personal/aiArt"));

    EXPECT_TRUE(closes()) << "no page has anything to lose";
}

TEST_F(BrowserJourney, WaitsForWhatABusyPageHasToSay)
{
    serveLetter();
    start();
    signIn();
    writeLetter();
    const std::function<void()> reload = [&] { app->browser.reloadActiveTab(); };
    const std::function<void()> close = [&] { press(Qt::Key_W, Qt::ControlModifier); };
    for (const auto &leave : {reload, close}) {
        keepBusy(2);
        leave();
        ASSERT_TRUE(reads("Leave this page?"));
        press(Qt::Key_Escape);
        EXPECT_TRUE(hides("Leave this page?"));
        EXPECT_EQ(ask(typed), "Dear Ada");
    }

    QMetaObject::invokeMethod(page(), "runJavaScript", Q_ARG(QString, "alert('Saved?')"));
    ASSERT_TRUE(reads("Saved?"));
    close();
    ASSERT_TRUE(reads("Leave this page?")) << "though the page waits for an answer itself";
    press(Qt::Key_Escape);
    ASSERT_TRUE(reads("Saved?"));
    press(Qt::Key_Escape);
    EXPECT_EQ(ask(typed), "Dear Ada");

    keepBusy(60);
    close();
    ASSERT_TRUE(reads("Leave this page?")) << "and the page can't ask";
    const qsizetype tabs = strip().size();
    press(Qt::Key_Return, Qt::ControlModifier);
    EXPECT_TRUE(comesTrue([&] { return strip().size() == tabs - 1; }));

    writeLetter();
    ask("onbeforeunload = () => {}; onpagehide = () => document.title = 'Left'");
    keepBusy(4);
    close();
    ASSERT_TRUE(reads("Leave this page?"));
    press(Qt::Key_Escape);
    ASSERT_TRUE(comesTrue([&] { return ask("document.title") == "Left"; }));
    EXPECT_EQ(ask(typed), "Dear Ada");
    close();
    EXPECT_TRUE(comesTrue([&] { return strip().size() == tabs - 1; })) << "staying was for that one time";
}

TEST_F(BrowserJourney, IsHeldByNoPage)
{
    serveLetter();
    start();
    signIn();
    writeLetter();
    ask("onbeforeunload = () => { for (let i = 0; i < 50; ++i) setTimeout(() => location.href = '/website'); "
        "return 'stay' }");
    const qsizetype tabs = strip().size();
    press(Qt::Key_W, Qt::ControlModifier);
    ASSERT_TRUE(reads("Leave this page?"));
    press(Qt::Key_Return, Qt::ControlModifier);
    ASSERT_TRUE(comesTrue([&] { return strip().size() == tabs - 1; })) << "though it asks again and again";

    writeLetter();
    kill(page()->property("renderProcessPid").toInt(), SIGKILL);
    ASSERT_TRUE(comesTrue([&] { return page()->property("renderProcessPid") == 0; }));
    EXPECT_TRUE(closes()) << "a page that crashed has nothing to lose";
}

TEST_F(BrowserJourney, KeepsTypedWordsForWhoSignsInAgainAndForNobodyElse)
{
    serveLetter();
    start();
    signIn();
    writeLetter();
    app->network.session.signOut();
    ASSERT_TRUE(reaches("auth/checkEmail"));
    signIn();
    EXPECT_TRUE(page()->property("audioMuted").toBool());
    app->router.open("browser");
    ASSERT_TRUE(isAt("/letter"));
    EXPECT_EQ(ask(typed), "Dear Ada");
    EXPECT_FALSE(page()->property("audioMuted").toBool());

    service::addAccount(service->state(), "grace@tindrel.example", service::samplePassword,
                        {{"username", "grace"}, {"terms", true}, {"privacy", true}});
    app->network.session.signOut();
    ASSERT_TRUE(reaches("auth/checkEmail"));
    tests::outcome(app->network.session.signIn("grace@tindrel.example", service::samplePassword));
    EXPECT_FALSE(page());
    app->router.open("browser");
    ASSERT_TRUE(isAt("/letter"));
    EXPECT_EQ(ask(typed), "");
}
