#include "services/presenter.h"
#include "support/wound_clock.h"

#include <QCoroFuture>
#include <QImage>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

using namespace tindrel;
using namespace std::chrono_literals;

namespace
{

// Where the answer to a question arrives.
struct Answers {
    QList<bool> given;

    QCoro::Task<> wait(Presenter &presenter, QString headline)
    {
        const bool yes = co_await presenter.confirm({headline, {}});
        given.append(yes);
    }
};

} // namespace

TEST(Presenter, MessagesEndAndQuestionsStay)
{
    tests::WoundClock clock;
    Presenter presenter(clock);
    Answers answers;
    presenter.showToast({"Saved", "All is well."});
    presenter.showNotification({NotificationItem::success, "Published"});
    clock.wind(1s);
    launch(answers.wait(presenter, "Delete?"));
    clock.wind(2199ms);
    EXPECT_TRUE(presenter.notificationShown());
    clock.wind(1ms);
    EXPECT_FALSE(presenter.notificationShown());
    EXPECT_EQ(presenter.toast().headline, "Delete?") << "the message's time is over";

    presenter.showToast({"Saved again", {}});
    EXPECT_EQ(presenter.toast().headline, "Delete?");
    presenter.answerToast();
    EXPECT_EQ(presenter.toast().headline, "Saved again");
    clock.wind(2199ms);
    EXPECT_TRUE(presenter.toastShown());
    clock.wind(1ms);
    EXPECT_FALSE(presenter.toastShown());
    QTest::qWait(10);
    EXPECT_EQ(answers.given, QList<bool>{true});
}

TEST(Presenter, EveryQuestionGetsOneAnswer)
{
    Answers answers;
    {
        Presenter presenter;
        launch(answers.wait(presenter, "replaced"));
        launch(answers.wait(presenter, "closed"));
        presenter.dismissTop();
        launch(answers.wait(presenter, "confirmed"));
        presenter.answerToast();
        presenter.answerToast();
        launch(answers.wait(presenter, "left open at the end"));
    }
    QTest::qWait(10);
    EXPECT_EQ(answers.given, (QList<bool>{false, false, true, false}));
}

TEST(Presenter, ClosesOneThingAtATime)
{
    Presenter presenter;
    presenter.studio.open("settings");
    presenter.setPaletteOpen(true);
    presenter.openSheet("report");
    presenter.showWebsite(QUrl("https://tindrel.example/terms"));
    presenter.showToast({"Hello", {}});

    const auto open = [&] {
        const std::pair<bool, QString> layers[] = {{presenter.toastShown(), "toast"},
                                                   {presenter.overlayShown(), "overlay"},
                                                   {presenter.sheetShown(), "sheet"},
                                                   {presenter.paletteOpen(), "palette"},
                                                   {presenter.studio.isOpen(), "studio"}};
        QStringList names;
        for (const auto &[isOpen, name] : layers)
            if (isOpen)
                names.append(name);
        return names;
    };
    QStringList expected{"toast", "overlay", "sheet", "palette", "studio"};
    EXPECT_EQ(open(), expected);
    while (!expected.isEmpty()) {
        EXPECT_TRUE(presenter.dismissTop());
        expected.removeFirst();
        EXPECT_EQ(open(), expected);
    }
    EXPECT_FALSE(presenter.dismissTop());
}

TEST(Presenter, AnOverlayCanMakeWayForTheOneBefore)
{
    Presenter presenter;
    const QUrl first("https://tindrel.example/terms");
    presenter.showWebsite(first);
    presenter.showWebsite(QUrl("https://tindrel.example/help"));
    presenter.dismissOverlay();
    EXPECT_EQ(presenter.overlay().url, first);
    presenter.dismissOverlay();
    EXPECT_FALSE(presenter.overlayShown());
    presenter.showWebsite(first);
    presenter.showWebsite(first);
    presenter.closeOverlay();
    presenter.dismissOverlay();
    EXPECT_FALSE(presenter.overlayShown()) << "what was closed does not come back";
}

static QCoro::Task<QImage> arrivalOf(QFuture<QImage> picture)
{
    const QImage image = co_await picture;
    co_return image;
}

static QCoro::Task<QImage> smallPicture()
{
    co_return QImage(1, 1, QImage::Format_RGB32);
}

TEST(Presenter, ALatePictureIsShownToWhoeverStillWaitsForIt)
{
    struct Case {
        const char *meanwhile;
        std::function<void(Presenter &)> happens;
        bool isAwaited;
    };
    const auto openAnother = [](Presenter &presenter) {
        launch(presenter.showPicture(smallPicture()));
        presenter.closeOverlay();
    };
    const Case cases[] = {
        {"a message", [](Presenter &presenter) { presenter.showToast({"Saved", {}}); }, true},
        {"a banner", [](Presenter &presenter) { presenter.showNotification({}); }, true},
        {"a panel that has long been closed", [](Presenter &presenter) { presenter.studio.close(); }, true},
        {"a panel", [](Presenter &presenter) { presenter.studio.open("settings"); }, false},
        {"the palette", [](Presenter &presenter) { presenter.setPaletteOpen(true); }, false},
        {"a form", [](Presenter &presenter) { presenter.openSheet("report"); }, false},
        {"another picture", openAnother, false},
        {"Escape", [](Presenter &presenter) { EXPECT_TRUE(presenter.dismissTop()); }, false},
    };
    for (const Case &item : cases) {
        Presenter presenter;
        QPromise<QImage> picture;
        picture.start();
        launch(presenter.showPicture(arrivalOf(picture.future())));
        item.happens(presenter);
        picture.addResult(QImage(100, 100, QImage::Format_RGB32));
        picture.finish();
        QTest::qWait(10);
        EXPECT_EQ(presenter.overlayShown(), item.isAwaited) << item.meanwhile;
        presenter.closeAll();
        EXPECT_FALSE(presenter.dismissTop()) << "nothing is awaited any longer";
    }
}

TEST(Presenter, AsksBeforeAPanelWithUnsavedWorkCloses)
{
    Presenter presenter;
    presenter.studio.open("video/latentTraverse");
    presenter.studio.confirmsDismiss = true;
    presenter.dismissTop();
    EXPECT_EQ(presenter.toast().headline, "Confirm to Dismiss");
    presenter.dismissToast();
    QTest::qWait(10);
    EXPECT_TRUE(presenter.studio.isOpen());
    presenter.studio.dismiss();
    presenter.answerToast();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !presenter.studio.isOpen(); }));
}

TEST(Presenter, ARequiredSheetStaysAndKeepsThePage)
{
    Presenter presenter;
    presenter.requireSheet("terms");
    presenter.showWebsite(QUrl("https://tindrel.example/terms"));
    EXPECT_TRUE(presenter.dismissTop());
    EXPECT_FALSE(presenter.overlayShown());
    EXPECT_TRUE(presenter.dismissTop());
    EXPECT_EQ(presenter.sheet().name, "terms");
    presenter.requireSheet({});
    EXPECT_FALSE(presenter.dismissTop());
}

TEST(Presenter, AFormIsLeftAloneWhileNothingIsRequired)
{
    Presenter presenter;
    presenter.openSheet("report");
    QSignalSpy changes(&presenter, &Presenter::sheetChanged);
    presenter.requireSheet({});
    EXPECT_TRUE(changes.isEmpty());
}

TEST(Presenter, ABannerActsOnce)
{
    Presenter presenter;
    int taps = 0;
    presenter.showNotification({NotificationItem::notification, "Finished", {}, {}, [&] { ++taps; }});
    presenter.tapNotification();
    presenter.tapNotification();
    EXPECT_EQ(taps, 1);
}

TEST(Presenter, OpensOnlyWebPagesAsWebPages)
{
    Presenter presenter;
    presenter.showWebsite(QUrl("file:///etc/passwd"));
    EXPECT_FALSE(presenter.overlayShown());
}

TEST(Presenter, ACancelledFilePanelAnswersWithNothing)
{
    Presenter presenter;
    QList<QList<QUrl>> answers;
    const auto choose = [](Presenter &asked, QList<QList<QUrl>> &given) -> QCoro::Task<> {
        const QList<QUrl> files = co_await asked.chooseFile({"A picture"});
        given.append(files);
    };
    launch(choose(presenter, answers));
    presenter.answerFileRequest({});
    QTest::qWait(10);
    EXPECT_EQ(answers, QList<QList<QUrl>>{{}});
}
