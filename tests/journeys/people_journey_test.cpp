#include "journeys/journey.h"
#include "records/library_files.h"

using namespace tindrel;

namespace
{

struct PeopleJourney : tests::Journey {
    // The pointer over a card brings up its author.
    void pointAt(const QQuickItem *card)
    {
        QTest::mouseMove(window, card->mapToScene({150, 150}).toPoint());
        QTest::mouseMove(window, card->mapToScene({160, 150}).toPoint());
    }

    bool isOnFeed(const QString &username)
    {
        const auto &items = app->feeds.generatedImagePaginator.items();
        return std::ranges::any_of(
            items, [&](const UserGeneratedImage &item) { return item.user.username == username; });
    }

    // The pictures on the page of the person who is shown.
    bool publishes(int count)
    {
        const auto &list = app->feeds.userGeneratedImagePaginator;
        return comesTrue([&] { return list.count() == count; });
    }
};

} // namespace

TEST_F(PeopleJourney, FromACardToItsAuthorWhoIsBlockedInTheEnd)
{
    start();
    signIn();
    app->router.open("explore/image");
    const QQuickItem *picture = card();
    ASSERT_TRUE(picture);
    const User::Micro author = app->feeds.generatedImagePaginator.items().first().user;
    pointAt(picture);
    click(*author.name);
    const QString page = "user/" + idText(*author.id);
    ASSERT_TRUE(reaches(page + "/aiArt"));
    ASSERT_TRUE(card());
    EXPECT_EQ(app->router.title(), author.username);
    look("people-1-author");

    click("Video");
    ASSERT_TRUE(reaches(page + "/aiVideo"));
    look("people-2-videos");
    click("Back");
    click("Back");
    ASSERT_TRUE(reaches("explore/image"));
    EXPECT_TRUE(isOnFeed(*author.username));

    click("Search and commands");
    ASSERT_TRUE(shows("search"));
    type(*author.name);
    look("people-3-search");
    click(*author.username);
    ASSERT_TRUE(reaches(page + "/aiArt"));
    const QQuickItem *actions = tests::named(*window, "Actions");
    press(Qt::Key_Tab);
    EXPECT_EQ(window->activeFocusItem(), actions) << "the head of the page comes before its cards";
    click("Actions");
    click("Report");
    EXPECT_TRUE(reads("Please select a reason."));
    look("people-4-report");
    press(Qt::Key_Escape);
    click("Actions");
    look("people-4-menu");
    click("Block");
    look("people-5-question");
    click("Confirm");
    ASSERT_TRUE(comesTrue([&] { return app->presenter.notificationShown(); }));
    app->router.open("explore/image");
    EXPECT_TRUE(comesTrue([&] { return !isOnFeed(*author.username); }));
    look("people-6-without-them");
}

TEST_F(PeopleJourney, OnOnesOwnPage)
{
    start();
    signIn();
    click("Profile");
    ASSERT_TRUE(reaches("personal/aiArt"));
    EXPECT_TRUE(reads("Welcome to Tindrel"));
    EXPECT_TRUE(reads("8")); // pictures
    look("people-7-own");

    click("accept");
    EXPECT_TRUE(hides("decline"));

    service::State &state = service.service.state();
    state.remove("images", state.idWhere("images", "account", service.sampleAccount())); // by another window
    press(Qt::Key_F5);
    EXPECT_TRUE(reads("7"));
    EXPECT_TRUE(publishes(7));
    look("people-8-answered");

    const QUrl before = app->network.session.picture();
    QTemporaryDir folder;
    QImage picture(300, 200, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    picture.save(folder.filePath("me.png"));
    choose(folder.filePath("me.png"));
    click("Change picture");
    EXPECT_TRUE(comesTrue([&] { return app->network.session.picture() != before; }));
    look("people-9-new-picture");

    card()->forceActiveFocus(Qt::TabFocusReason); // scrolls to it
    click("Actions");
    click("Remove From Public Feed");
    EXPECT_TRUE(reads("6"));
    EXPECT_TRUE(publishes(6));
}
