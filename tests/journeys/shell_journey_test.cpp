/*
 * Checks the window around the pages: bars, palette, overlays, notices, jobs and the question
 * before quitting. Shell::part() finds QML items by type, while most other steps go through keys,
 * clicks and visible text, or set the presenter and router directly as a page would. Jobs are
 * started on app->jobs and last as long as their Job object, so a test ends one by leaving a block
 * or by resetting an optional. Each test starts the application and signs in before it touches any
 * of this.
 */
#include "journeys/journey.h"

#include <QStyleHints>

using namespace tindrel;

namespace
{

// What a page or a caller may ask of the window around it.
struct Shell : tests::Journey {
    // Searches depth first and returns the first match, or null when there is none; an item is
    // tried before its children. The item given as within is not tried itself.
    QQuickItem *part(const QString &type, QQuickItem *within = nullptr)
    {
        const QList<QQuickItem *> items = (within ? within : window->contentItem())->childItems();
        for (QQuickItem *item : items) {
            // QML adds an underscore and a suffix of its own to the type's name, so the underscore
            // makes the whole name match and not just its beginning.
            if (QString(item->metaObject()->className()).startsWith(type + "_"))
                return item;
            if (QQuickItem *found = part(type, item))
                return found;
        }
        return nullptr;
    }
};

} // namespace

TEST_F(Shell, ShowsWhatAPageAsksOfTheBars)
{
    start();
    signIn();
    Router &router = app->router;
    app->presenter.setProperty("raw", true);
    EXPECT_TRUE(reads("[RAW]"));
    app->presenter.setProperty("raw", false);

    router.open("explore/spheres");
    EXPECT_TRUE(reads("Use Apple Vision Pro to experience Spheres"));
    router.open("asset/ABC");
    // Going back leaves asset/ABC ahead in the history, which gives the Forward button somewhere
    // to go.
    router.goBack();
    router.setForwardBackward(true);
    router.setHidesMenuButton(true);
    EXPECT_TRUE(hides("Search and commands"));
    look("70-bars");
    click("Forward");
    EXPECT_TRUE(reaches("asset/ABC"));
    // The hidden button was the wish of the page that was left, so it must be back on the next
    // one.
    EXPECT_TRUE(shows("Search and commands"));

    part("TopBar")->setProperty("showsRouteTitle", true);
    part("TabBar")->setProperty("showTitles", false);
    EXPECT_FALSE(part("TabBar")->property("showTitles").toBool());
    look("71-title-in-the-middle");
}

TEST_F(Shell, AClickOnATabLeavesTheKeysToThePage)
{
    start();
    signIn();
    ASSERT_TRUE(card());
    click("Videos");
    // The arrow key only reaches a picture or film if the click on the tab left the focus in the
    // page.
    press(Qt::Key_Right);
    EXPECT_TRUE(
        QString(window->activeFocusItem()->metaObject()->className()).startsWith("RemoteGeneratedView_"));
}

TEST_F(Shell, TheFirstLetterCountsInAPanelThatWasAskedFor)
{
    start();
    signIn();
    press(Qt::Key_K, Qt::ControlModifier);
    // There is deliberately no wait for the palette to appear: letters typed right after the
    // shortcut must arrive, the first one included.
    type("browser");
    EXPECT_EQ(app->palette.query(), "browser");
}

TEST_F(Shell, TheHelpLeadsBackToWhatWasOpenAndSettingsOpenAnywhere)
{
    start();
    signIn();
    Presenter &presenter = app->presenter;
    presenter.showVideo(QUrl("http://127.0.0.1:1/film.mp4"));
    press(Qt::Key_H, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(presenter.overlay().mode, Overlay::website);
    const auto pageHasKeys = [&] {
        return QString(window->activeFocusItem()->metaObject()->className()).contains("WebEngine");
    };
    // The web page takes the focus some time after it opens. The shortcut has to work from inside
    // it too, so the test waits until the page has the keys.
    EXPECT_TRUE(comesTrue(pageHasKeys));
    // Asking for the help again while it is open must not make the help the thing to return to.
    // One Escape still leads to the film and the next one closes it.
    press(Qt::Key_H, Qt::ControlModifier | Qt::ShiftModifier);
    press(Qt::Key_Escape);
    EXPECT_EQ(presenter.overlay().mode, Overlay::video);
    press(Qt::Key_Escape);
    EXPECT_FALSE(presenter.overlayShown());

    app->router.open("browser");
    press(Qt::Key_Comma, Qt::ControlModifier);
    EXPECT_TRUE(presenter.studio.isOpen());
    ASSERT_TRUE(shows("Log Out"));
    // The same shortcut closes the settings again.
    press(Qt::Key_Comma, Qt::ControlModifier);
    EXPECT_FALSE(presenter.studio.isOpen());
}

TEST_F(Shell, AClickOnABarOpensNothingBeneathIt)
{
    start();
    signIn();
    // Without films in the feed there would be nothing beneath the bars that a click could open.
    ASSERT_TRUE(comesTrue([&] { return app->feeds.generatedVideoPaginator.count() > 0; }));
    const auto clickOn = [this](const QQuickItem *item, QPointF place) {
        QTest::mouseClick(window, Qt::LeftButton, {}, item->mapToScene(place).toPoint());
        QTest::qWait(50);
    };
    clickOn(part("TopBar"), {60, 30}); // the title
    clickOn(part("TopBar"), {300, 30});
    // Places are relative to the item: 3 is just inside the left edge of the mode buttons, and -3
    // in the line after it is just outside that of the tab bar.
    clickOn(part("ModeButtons"), {3, 10});
    clickOn(part("TabBar"), {-3, 10});
    EXPECT_FALSE(app->presenter.overlayShown());
}

TEST_F(Shell, AnUploadHasTheKeysOfWhatItCovers)
{
    start();
    signIn();
    press(Qt::Key_K, Qt::ControlModifier);
    ASSERT_TRUE(shows("search"));
    // With this in the palette, a Return that got through to it would sign out.
    type("log out");
    {
        // The upload covers the window until this object goes at the end of the block.
        const Job upload = app->jobs.start("A wave", true, JobBoard::Upload);
        ASSERT_TRUE(shows("Cancel A wave"));
        look("75-upload");
        press(Qt::Key_Return);
        press(Qt::Key_Escape);
        EXPECT_EQ(app->network.session.state(), Session::SignedIn);
    }
    ASSERT_TRUE(hides("Cancel A wave"));
    // The palette is still open, so the Escape above did not reach it. Now that the upload is
    // gone, it hears the key again.
    press(Qt::Key_Escape);
    EXPECT_TRUE(hides("search"));
}

TEST_F(Shell, AsksBeforeWhatRunsIsLostAlsoOverAMenuOrAnUpload)
{
    QGuiApplication::setQuitOnLastWindowClosed(false); // the test goes on
    start();
    signIn();
    const Job film = app->jobs.start("A film");
    ASSERT_TRUE(card());
    QTest::mouseClick(window, Qt::RightButton, {}, card()->mapToScene({50, 50}).toPoint());
    ASSERT_TRUE(shows("Share..."));
    // The menu is open at this point; the question has to close it and not wait behind it.
    press(Qt::Key_Q, Qt::ControlModifier);
    EXPECT_TRUE(reads("Still running, and lost if you quit: A film."));
    EXPECT_TRUE(hides("Share..."));
    {
        const Job upload = app->jobs.start("A wave", true, JobBoard::Upload);
        ASSERT_TRUE(shows("Cancel A wave"));
        press(Qt::Key_Space); // typed on
        EXPECT_TRUE(hides("Quit Tindrel?"));
        // The question is gone after the space and the window still stands, so closing it asks
        // anew, this time naming both jobs.
        window->close();
        EXPECT_TRUE(reads("Still running, and lost if you quit: A film, A wave."));
        EXPECT_TRUE(window->isVisible());
        look("75-quit-during-an-upload");
        click("Confirm");
        // Once confirmed, the window goes although both jobs are still alive.
        EXPECT_TRUE(comesTrue([this] { return !window->isVisible(); }));
    }
}

TEST_F(Shell, ClosesByItselfOnceNothingIsLeftToLose)
{
    QGuiApplication::setQuitOnLastWindowClosed(false); // the test goes on
    start();
    signIn();
    // Held in optionals so that each job can be ended at a chosen moment.
    std::optional<Job> film = app->jobs.start("A film");
    std::optional<Job> song = app->jobs.start("A song");
    press(Qt::Key_Q, Qt::ControlModifier);
    ASSERT_TRUE(reads("Still running, and lost if you quit: A film, A song."));
    press(Qt::Key_Tab);
    // A QPointer becomes null when its item is destroyed, so a button that was built anew with the
    // changed text would not pass the comparison below.
    const QPointer<QQuickItem> confirm = window->activeFocusItem();
    song.reset();
    EXPECT_TRUE(reads("Still running, and lost if you quit: A film."));
    film.reset();
    EXPECT_TRUE(reads("Nothing runs any more. Tindrel closes."));
    EXPECT_EQ(window->activeFocusItem(), confirm) << "whoever is about to press a button does so";
    // The closing can still be called off after the last job has ended.
    click("Cancel");
    EXPECT_TRUE(hides("Quit Tindrel?"));

    film = app->jobs.start("A film");
    press(Qt::Key_Q, Qt::ControlModifier);
    ASSERT_TRUE(reads("Still running, and lost if you quit: A film."));
    // A failed job no longer counts as running, even while its object exists.
    film->fail("No room");
    EXPECT_TRUE(reads("Nothing runs any more. Tindrel closes."));
    // A job that begins during the wait before closing has to stop the closing and be named in the
    // question. Only when it ends too does the window go.
    film = app->jobs.start("A song"); // the next step of the same work
    EXPECT_TRUE(reads("Still running, and lost if you quit: A song."));
    film.reset();
    EXPECT_TRUE(comesTrue([this] { return !window->isVisible(); }));
}

TEST_F(Shell, ThePaletteStandsStillWhileItGrows)
{
    start();
    signIn();
    // Asks for the panel each time, as it may be another item after the palette was closed and
    // opened again.
    const auto upperEdge = [this] { return part("CommandPanel")->parentItem()->y(); };
    press(Qt::Key_K, Qt::ControlModifier);
    ASSERT_TRUE(shows("search"));
    type("e");
    ASSERT_TRUE(shows("Simple Video"));
    // Measured with results in the list. The empty palette must settle at the same height
    // afterwards, so only its lower edge moves as it grows.
    const double grown = upperEdge();
    press(Qt::Key_Escape);
    ASSERT_TRUE(hides("search"));
    press(Qt::Key_K, Qt::ControlModifier);
    ASSERT_TRUE(shows("search"));
    EXPECT_TRUE(comesTrue([&] { return upperEdge() == grown; }));
}

TEST_F(Shell, ShowsNoticesPanelsAndTheColourOfABanner)
{
    start();
    signIn();
    Presenter &presenter = app->presenter;
    const auto asked = [&] { // again, as a slow machine may draw nothing while it lasts
        presenter.setInsight(Presenter::HeadphonesRequired);
        return part("InsightPanel") != nullptr;
    };
    EXPECT_TRUE(comesTrue(asked));
    look("72-insight");
    // Nothing dismisses the notice here; it has to go by itself.
    EXPECT_TRUE(hides("Headphones required"));

    presenter.showNotification(
        {.notificationType = NotificationItem::error, .headline = "Lost", .accentColor = Qt::magenta});
    // Magenta has a red of 255, so the edge takes its colour from the banner and not from a
    // default.
    EXPECT_GT(presenter.edgeColor.red(), 150);
    look("73-banner");
    presenter.dismissNotification();
    EXPECT_EQ(presenter.edgeColor.alpha(), 0);

    presenter.setProperty("loadIndefinite", true);
    EXPECT_TRUE(shows("Busy"));
    look("74-whole-window-waits");
    presenter.setProperty("loadIndefinite", false);
    EXPECT_TRUE(hides("Busy"));

    presenter.studio.open(studio::Video{studio::GenerativeMode::latentTraverse});
    EXPECT_TRUE(reads("Latent Traverse"));
    look("74-studio-video");
    presenter.studio.open(studio::Pelloria{});
    // The second studio page must replace the first, not lie on top of it.
    EXPECT_TRUE(comesTrue([this] { return !part("VideoStudioPage"); }));
}

TEST_F(Shell, IsAChatUnderAnotherName)
{
    // The name is set in the function given to start(), which receives the application to prepare
    // it.
    start([](Application &app) { app.network.app = AppName::marlune; });
    launch(app->network.session.signIn(service::sampleEmail, service::samplePassword));
    ASSERT_TRUE(reaches("chat/assistant"));
    app->presenter.setPaletteOpen(true);
    EXPECT_TRUE(hides("Help"));
    look("75-compact-menu");
    click("Settings");
    EXPECT_EQ(app->presenter.studio.page(), "settings");
}

TEST_F(Shell, ReconnectsWhenSomebodyComesBackToTheWindow)
{
    QPointer<QWebSocket> peer;
    // Registered before the application starts, so that the first connection is caught. The
    // pointer stays null until then.
    service->onSocket("/v1/heartbeat", [&](QWebSocket *socket) { peer = socket; });
    start();
    signIn();
    const Heartbeat &heartbeat = app->network.heartbeat;
    ASSERT_TRUE(comesTrue([&] { return peer; }));
    peer->close();
    ASSERT_TRUE(comesTrue([&] { return heartbeat.status() == HeartbeatStatus::offline; }));
    emit qGuiApp->applicationStateChanged(Qt::ApplicationActive);
    // Checked at once and without waiting: the signal itself has to start the connection.
    EXPECT_EQ(heartbeat.status(), HeartbeatStatus::connecting);
}

TEST_F(Shell, ThePaletteStandsQuickFingers)
{
    start();
    signIn();
    ASSERT_TRUE(shows("Explore"));
    const int rounds =
        qEnvironmentVariableIsSet("TINDREL_ROUNDS") ? qEnvironmentVariableIntValue("TINDREL_ROUNDS") : 100;
    for (int round = 0; round < rounds; ++round) {
        press(Qt::Key_K, Qt::ControlModifier);
        // The pauses run from 0 to 6 ms and from 0 to 10 ms. As 7 and 11 share no divisor, the
        // same pair returns only after 77 rounds, so many different timings are tried.
        QTest::qWait(round % 7);
        QTest::keyClick(window, char('a' + round % 26));
        QTest::qWait(round % 11);
        press(Qt::Key_Escape);
    }
    EXPECT_TRUE(hides("Command palette"));
}

TEST_F(Shell, ReturnPressedTwiceAnswersOneQuestion)
{
    start();
    signIn();
    bool agreed = false;
    // The coroutine reaches what it captured through the lambda object, so the lambda has a name
    // and outlives the call.
    const auto ask = [&]() -> QCoro::Task<> {
        agreed = co_await app->presenter.confirmTwice({"Delete it?", ""}, {"Once more", ""});
    };
    launch(ask(), "question");
    ASSERT_TRUE(reads("Delete it?"));
    press(Qt::Key_Home); // Return has just signed in
    // Return pressed again within this interval counts as the same press. A long interval makes
    // sure that the second one falls within it.
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(
        tests::patience); // however busy the machine is
    press(Qt::Key_Return, Qt::ControlModifier);
    press(Qt::Key_Return, Qt::ControlModifier);
    EXPECT_TRUE(reads("Once more"));
    // Only the first question has been answered; the second one must still be waiting.
    EXPECT_FALSE(agreed);
    // A negative value brings back the platform's own interval, so later tests in the same process
    // are not affected.
    QGuiApplication::styleHints()->setMouseDoubleClickInterval(-1);
}
