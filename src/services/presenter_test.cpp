#include "services/presenter.h"

#include <QElapsedTimer>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

using namespace tindrel;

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
    Presenter presenter;
    Answers answers;
    QElapsedTimer clock;
    clock.start();
    presenter.showToast({"Saved", "All is well."});
    presenter.showNotification({NotificationItem::success, "Published"});
    QTest::qWait(1000);
    launch(answers.wait(presenter, "Delete?"));

    ASSERT_TRUE(QTest::qWaitFor([&] { return !presenter.notificationShown(); }));
    EXPECT_NEAR(double(clock.elapsed()), 3200, 300);
    EXPECT_EQ(presenter.toast().headline, "Delete?"); // the message's 2.2 seconds are over
    EXPECT_TRUE(answers.given.isEmpty());

    presenter.showToast({"Saved again", {}});
    EXPECT_EQ(presenter.toast().headline, "Delete?");
    clock.restart();
    presenter.answerToast();
    EXPECT_EQ(presenter.toast().headline, "Saved again");
    ASSERT_TRUE(QTest::qWaitFor([&] { return !presenter.toastShown(); }));
    EXPECT_NEAR(double(clock.elapsed()), 2200, 300);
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
    presenter.openStudio("settings");
    presenter.setPaletteOpen(true);
    presenter.showWebsite(QUrl("https://tindrel.example/terms"));
    presenter.openSheet("report");
    presenter.showToast({"Hello", {}});

    const auto open = [&] {
        const std::pair<bool, QString> layers[] = {{presenter.toastShown(), "toast"},
                                                   {presenter.sheetShown(), "sheet"},
                                                   {presenter.overlayShown(), "overlay"},
                                                   {presenter.paletteOpen(), "palette"},
                                                   {presenter.studioOpen(), "studio"}};
        QStringList names;
        for (const auto &[isOpen, name] : layers)
            if (isOpen)
                names.append(name);
        return names;
    };
    QStringList expected{"toast", "sheet", "overlay", "palette", "studio"};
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

TEST(Presenter, AsksBeforeAPanelWithUnsavedWorkCloses)
{
    Presenter presenter;
    presenter.openStudio("video/latentTraverse");
    presenter.confirmsDismiss = true;
    presenter.dismissTop();
    EXPECT_EQ(presenter.toast().headline, "Confirm to Dismiss");
    presenter.dismissToast();
    QTest::qWait(10);
    EXPECT_TRUE(presenter.studioOpen());
    presenter.dismissStudio();
    presenter.answerToast();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !presenter.studioOpen(); }));
}

TEST(Presenter, ARecordingHearsWhatItIsToldToDo)
{
    Presenter presenter;
    QSignalSpy events(&presenter, &Presenter::recordingEvent);
    emit presenter.recordingEvent({RecordingEvent::zoom, 1.5});
    ASSERT_EQ(events.size(), 1);
    EXPECT_EQ(events[0][0].value<RecordingEvent>().factor, 1.5);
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
