/*
 * Tests the feeds against a local service, with a real router and session as the drivers. They
 * cover the paging of the public lists, the switch to the user whose page is opened, when that
 * user's lists are kept or dropped, and what remains after signing out. Opening a route only
 * prepares the user's lists, so the tests load them explicitly.
 */
#include "services/feeds.h"

#include "service/fresh_service.h"
#include "services/network.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// The private bus has to be in place before the network is created, so the network and the feeds
// are made in the constructor's body. The feeds refer to the network and the router, and are
// declared last so that they are destroyed first.
struct FeedsTest : testing::Test {
    FeedsTest()
    {
        tests::usePrivateBus();
        network = std::make_unique<Network>();
        feeds = std::make_unique<Feeds>(network->client, network->session, router);
    }

    // A failed assertion leaves this helper but not the test that called it, which goes on with
    // its next line.
    static void load(PagedModel &list)
    {
        list.loading()->load();
        ASSERT_TRUE(QTest::qWaitFor([&] { return !list.loading()->active(); }));
        ASSERT_EQ(list.loading()->error(), "");
    }

    service::FreshService service;
    std::unique_ptr<Network> network;
    Router router;
    std::unique_ptr<Feeds> feeds;
};

} // namespace

TEST_F(FeedsTest, ShowWhatEverybodyPublished)
{
    load(feeds->generatedImagePaginator);
    EXPECT_EQ(feeds->generatedImagePaginator.count(), 100);
    EXPECT_EQ(
        feeds->generatedImagePaginator.value(0, "generatedImage").toMap()["remoteImageURL"].toUrl().path(),
        "/content/samples/0.jpg");
    // Pages count from zero, and the 100 asked for here is the count expected above.
    EXPECT_EQ(service->received().last().query.toString(), "page=0&per=100");
    load(feeds->generatedVideoPaginator);
    EXPECT_FALSE(feeds->generatedVideoPaginator.value(0, "user").toMap()["username"].toString().isEmpty());
}

TEST_F(FeedsTest, FollowTheUserWhoIsShown)
{
    load(feeds->generatedImagePaginator);
    const QList<UserGeneratedImage> &images = feeds->generatedImagePaginator.items();
    for (const int author : {0, 1}) {
        const User::Micro user = images[author].user;
        // Opening the route has already pointed the user's lists at this author, so the load that
        // follows reads the right person.
        router.open(routes::User{*user.id});
        load(feeds->userGeneratedImagePaginator);
        ASSERT_GT(feeds->userGeneratedImagePaginator.count(), 0);
        for (const UserGeneratedImage &image : feeds->userGeneratedImagePaginator.items())
            EXPECT_EQ(image.user, user);
        feeds->userLoader.load();
        ASSERT_TRUE(QTest::qWaitFor([&] { return feeds->userLoader.ready(); }));
        EXPECT_EQ(feeds->userLoader.value()->micro, user);
    }
}

TEST_F(FeedsTest, ReadSomebodysPageAnewWhenItIsOpened)
{
    load(feeds->generatedImagePaginator);
    const QUuid person = *feeds->generatedImagePaginator.items().first().user.id;
    const auto &published = feeds->userGeneratedImagePaginator;
    router.open(routes::User{person});
    load(feeds->userGeneratedImagePaginator);
    const int count = published.count();
    ASSERT_GT(count, 0);
    // Another mode of the same person keeps the lists.
    router.open(routes::User{person, UserMode::aiVideo});
    router.open(routes::Explore{});
    // The first step leads from Explore to the video mode, the second to the page as first opened.
    router.goBack();
    router.goBack();
    EXPECT_EQ(published.count(), count) << "a step back finds it as it was left";
    router.open(routes::Explore{});
    router.open(routes::User{person});
    // Opened from Explore, the page counts as new: its list is emptied and holds nothing until it
    // is loaded.
    EXPECT_EQ(published.count(), 0);
}

TEST_F(FeedsTest, ForgetEverythingWithTheSession)
{
    tests::outcome(network->session.signIn(service::sampleEmail, service::samplePassword));
    // Nothing is loaded by hand here; the start of the session refreshes the pinned spheres.
    ASSERT_TRUE(QTest::qWaitFor([&] { return feeds->pinnedSpheres.ready(); }));
    const auto *pinned = feeds->property("pinnedSpheres").value<Loading *>(); // as QML sees them
    EXPECT_FALSE(pinned->record().toList().value(0).toMap()["user"].toMap()["username"].toString().isEmpty());
    load(feeds->generatedImagePaginator);
    EXPECT_TRUE(service->received().last().headers["authorization"].startsWith("Bearer "));

    network->session.signOut();
    // The end of the session drops the public lists too, as they were read with the user's token.
    EXPECT_FALSE(feeds->pinnedSpheres.value());
    EXPECT_EQ(feeds->generatedImagePaginator.count(), 0);
    load(feeds->generatedImagePaginator);
    // The same list can be read again signed out, now without a token.
    EXPECT_FALSE(service->received().last().headers.contains("authorization"));
}

} // namespace tindrel
