/*
 * Checks a person's page against a local test service: blocking, reporting, the website, the
 * message list and the renewal of one's own page. The fixture signs in after the profile exists,
 * so the profile learns of the user by the session's signal. Tests move by the router and read the
 * outcome from the profile, the presenter and the count of requests. A page must have been loaded
 * before its rows or its person are looked at.
 */
#include "features/profile/profile.h"

#include "service/fresh_service.h"
#include "services/feeds.h"
#include "services/inbox.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/report_request.h"
#include "services/router.h"
#include "services/web_pages.h"
#include "support/interface.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct ProfileTest : testing::Test {
    ProfileTest()
    {
        tests::usePrivateBus();
        network = std::make_unique<Network>();
        feeds = std::make_unique<Feeds>(network->client, network->session, router);
        profile = std::make_unique<Profile>(*network, *feeds, presenter, router, webPages);
        tests::outcome(network->session.signIn(service::sampleEmail, service::samplePassword));
    }

    void openPageOf(const QString &username)
    {
        // Must name somebody other than the signed-in user, because the loader used below is null
        // on one's own page.
        const QString id = service.service.state().idWhere("accounts", "username", username);
        router.open(routes::User{QUuid(id)});
        profile->loading()->load();
        ASSERT_TRUE(isLoaded());
    }

    bool isLoaded()
    {
        // Also wants at least one row, so it suits only people who have published something in the
        // current mode.
        return QTest::qWaitFor([&] { return !profile->refreshing(); }) && profile->list()->rowCount() > 0;
    }

    qsizetype requests(const QString &path)
    {
        return std::ranges::count_if(service->received(), [&](const service::Request &request) {
            return request.path.startsWith(path);
        });
    }

    service::FreshService service;
    Router router;
    Presenter presenter;
    WebPages webPages{presenter};
    std::unique_ptr<Network> network;
    std::unique_ptr<Feeds> feeds;
    std::unique_ptr<Profile> profile;
};

} // namespace

TEST_F(ProfileTest, ARefusedBlockIsSaidAndChangesNothing)
{
    openPageOf("mirel");
    // Only the first attempt is refused. The second one below goes through, and the person's list
    // becomes empty.
    service->inject("/v1/user/relationship/*", {.status = 500, .times = 1});
    profile->block()->trigger();
    ASSERT_TRUE(presenter.questionWaits());
    presenter.answerToast(true);
    ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.notificationShown(); }));
    EXPECT_EQ(presenter.notification().notificationType, NotificationItem::error);
    EXPECT_GT(profile->list()->rowCount(), 0);

    profile->block()->trigger();
    presenter.answerToast(true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return profile->list()->rowCount() == 0; }));
}

TEST_F(ProfileTest, LeadsToAPersonsSiteAndToAReportAboutThem)
{
    openPageOf("mirel");
    QUrl opened;
    QObject::connect(&webPages, &WebPages::openTab, &webPages, [&](const QUrl &page) { opened = page; });
    EXPECT_EQ(profile->website(), "mirel.localhost");
    profile->openWebsite();
    EXPECT_EQ(opened.path(), "/website/harbour");

    profile->report();
    EXPECT_EQ(presenter.sheet().name, "report");
    const auto request = presenter.sheet().subject.value<ReportRequest>();
    // The report must be about the person whom the loader holds, not about one of their pictures.
    EXPECT_EQ(request.item.modelID, feeds->userLoader.value()->micro.id);
}

TEST_F(ProfileTest, MakesAndReadsOnlyTheMessagesInSight)
{
    Inbox inbox(*network, presenter);
    // Far more than fit into a view 400 high, so making or reading them all would show in the
    // counts below.
    QList<Message> messages(1000);
    for (Message &message : messages)
        message.id = QUuid::createUuid();
    inbox.show(messages);
    const auto prepare = [&](QQmlEngine &engine) {
        provide(engine, network.get());
        provide(engine, feeds.get());
        provide(engine, &inbox);
        provide(engine, &presenter);
        provide(engine, &router);
        provide(engine, &webPages);
    };
    const QString list = "import Tindrel.Profile\n"
                         "MessageList { columns: 2; viewY: 0; viewHeight: 400 }";
    openPageOf("mirel");
    tests::QmlView view(list, {}, prepare);
    EXPECT_EQ(view.value("count"), 0) << "on somebody else's page";

    router.open(routes::Personal{});
    EXPECT_EQ(view.value("count"), 1000);
    ASSERT_TRUE(view.named("Unread"));
    EXPECT_LT(requests("/v1/message/"), 20);
    // Scrolling far down must read the messages that come into sight, but not the many that were
    // passed over: the total stays below 40.
    view.rootObject()->setProperty("viewY", 10'000);
    EXPECT_TRUE(QTest::qWaitFor([&] { return requests("/v1/message/") > 10; }));
    EXPECT_LT(requests("/v1/message/"), 40);
}

TEST_F(ProfileTest, PressedAgainOnesOwnPageIsReadAnewInEveryMode)
{
    // Videos are loaded first and images second, so both lists are ready and the videos are the
    // ones out of sight.
    router.open(routes::Personal{UserMode::aiVideo});
    profile->list()->loading()->load();
    ASSERT_TRUE(isLoaded());
    router.open(routes::Personal{});
    profile->list()->loading()->load();
    ASSERT_TRUE(isLoaded());

    const qsizetype renewals = requests("/v1/auth/token");
    // The same route once more does not change the page but reopens it, which renews the user and
    // the lists.
    router.open(routes::Personal{});
    EXPECT_TRUE(profile->refreshing());
    ASSERT_TRUE(isLoaded());
    EXPECT_EQ(requests("/v1/auth/token"), renewals + 1);
    // One request from the first load and one from the renewal.
    EXPECT_EQ(requests("/v1/aiart/user/"), 2);
    // Waited for on its own, because the profile's refreshing state covers only the list that is
    // shown.
    EXPECT_TRUE(QTest::qWaitFor([&] { return requests("/v1/aivideo/user/") == 2; }));
}

} // namespace tindrel
