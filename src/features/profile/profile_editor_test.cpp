/*
 * Runs the profile editor against a local test service and checks which values it sends, when it
 * sends them and where the user ends up. The fixture signs in the sample account and opens the
 * edit page before the editor is made. Tests type through the editor, trigger its actions and then
 * compare the session's user, the requests the service received and the route. Since the actions
 * run asynchronously, each result is waited for before it is read.
 */
#include "features/profile/profile_editor.h"

#include "service/fresh_service.h"
#include "services/feeds.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/router.h"
#include "services/uploads.h"
#include "support/interface.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct EditProfile : testing::Test {
    EditProfile()
    {
        // The private bus has to stand before the network is made, hence the pointers that are
        // filled in here instead of plain members.
        tests::usePrivateBus();
        network = std::make_unique<Network>();
        feeds = std::make_unique<Feeds>(network->client, network->session, router);
        uploads = std::make_unique<Uploads>(network->client, jobs);
        tests::outcome(network->session.signIn(service::sampleEmail, service::samplePassword));
        router.open(routes::EditProfile{});
        editor = std::make_unique<ProfileEditor>(*network, *feeds, *uploads, presenter, router);
    }

    QList<service::Request> requests(const QString &path)
    {
        QList<service::Request> found = service->received();
        // Works on a copy, so the service's own record stays whole for the next call.
        found.removeIf([&](const service::Request &request) { return !request.path.startsWith(path); });
        return found;
    }

    // Needs a signed-in user. The reference points into the session's record, so read it at once
    // and do not keep it across an update.
    const User::Micro &saved() { return network->session.user()->global.micro; }

    // Members are destroyed from the last to the first: the editor goes before the objects it
    // refers to, and the service goes last.
    service::FreshService service;
    JobBoard jobs;
    Router router;
    Presenter presenter;
    std::unique_ptr<Network> network;
    std::unique_ptr<Feeds> feeds;
    std::unique_ptr<Uploads> uploads;
    std::unique_ptr<ProfileEditor> editor;
};

} // namespace

TEST_F(EditProfile, AsksOnceForANameThatChanged)
{
    const QString check = "/v1/auth/isUsernameAvailable/";
    editor->setProperty("name", "Ada M.");
    editor->setUsername("ADA");
    // Time enough for a request to show up, had one been caused.
    QTest::qWait(500);
    EXPECT_TRUE(requests(check).isEmpty()) << "one's own name is not taken";

    // Five names in quick succession must lead to a single request, for the last of them.
    for (const char *typed : {"m", "mi", "mir", "mire", "mirel"})
        editor->setUsername(typed);
    EXPECT_FALSE(editor->usernameFree());
    ASSERT_TRUE(QTest::qWaitFor([&] { return editor->usernameTaken(); }));
    EXPECT_EQ(requests(check).size(), 1);

    service->inject(check + "*", {.status = 500, .times = 1});
    editor->setUsername("nobody");
    ASSERT_TRUE(QTest::qWaitFor([&] { return requests(check).size() == 2; }));
    // The request is counted when it reaches the service; its failed answer needs a moment more to
    // come back.
    QTest::qWait(100);
    EXPECT_FALSE(editor->usernameFree() || editor->usernameTaken()) << "a failed check says nothing";
}

TEST_F(EditProfile, SavesTheNewPictureAtOnceAndKeepsItWithTheNames)
{
    QImage(1600, 900, QImage::Format_RGB32).save(service.folder.filePath("new.png"));
    // Answers the file chooser in the user's place as soon as it is asked for.
    QObject::connect(&presenter, &Presenter::fileRequested, &presenter, [&] {
        presenter.answerFileRequest({QUrl::fromLocalFile(service.folder.filePath("new.png"))});
    });
    // One's own cards are loaded first, so there are some with the old name that can be seen to
    // change at the end. Going back opens the edit page anew, and only then is the name typed.
    router.open(routes::Personal{});
    const auto &published = feeds->userGeneratedImagePaginator;
    feeds->userGeneratedImagePaginator.loadMore();
    ASSERT_TRUE(QTest::qWaitFor([&] { return published.count() > 0; }));
    router.goBack();

    editor->setProperty("name", "Ada M.");
    editor->pickAvatar()->trigger();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !editor->pickAvatar()->running(); }));
    const QString picture = saved().profilePicURL.value_or("");
    EXPECT_TRUE(picture.startsWith(service->origin() + "/media/")) << qPrintable(picture);
    EXPECT_EQ(saved().name, "Ada") << "the names wait for their button";
    // The height follows the width: 900 * 1080 / 1600 is 607.5, and 607 arrives.
    EXPECT_EQ(QImage::fromData(requests("/store/").first().body).size(), QSize(1080, 607));

    editor->submitProfile()->trigger();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !editor->submitProfile()->running(); }));
    EXPECT_EQ(saved().name, "Ada M.");
    EXPECT_EQ(saved().profilePicURL, picture);
    EXPECT_EQ(router.path(), "personal/aiArt");
    EXPECT_TRUE(QTest::qWaitFor([&] { return published.items().first().user.name == "Ada M."; }))
        << "one's cards show it, too";
}

TEST_F(EditProfile, SavesOnlyWhatWasTyped)
{
    editor->setProperty("name", "Ada M.");
    QJsonObject account = *service->state().find("accounts", service.sampleAccount());
    account.insert("username", "ada.m"); // by another device
    account.insert("name", "Countess");
    service->state().put("accounts", service.sampleAccount(), account);
    // Brings the other device's change into the session. The typed name must still win over
    // "Countess", while the untouched username follows to "ada.m".
    tests::outcome(network->session.refreshUser());
    EXPECT_EQ(editor->property("name"), "Ada M.");
    EXPECT_EQ(editor->property("username"), "ada.m");

    editor->submitProfile()->trigger();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !editor->submitProfile()->running(); }));
    EXPECT_EQ(saved().name, "Ada M.");
    EXPECT_EQ(saved().username, "ada.m");
}

TEST_F(EditProfile, WhatIsTypedDuringASaveStaysAndWaitsForTheNext)
{
    editor->setProperty("name", "Ada M.");
    editor->submitProfile()->trigger();
    // Typed after the save has begun, so this save must not contain it.
    editor->setUsername("ada.m");
    // The first pass sees the save without the new username, which keeps the page open, and
    // triggers the next one. The second pass sees "ada.m" saved and the page left.
    for (const char *username : {"ada", "ada.m"}) {
        ASSERT_TRUE(QTest::qWaitFor([&] { return !editor->submitProfile()->running(); }));
        EXPECT_EQ(saved().name, "Ada M.");
        EXPECT_EQ(saved().username, username);
        EXPECT_EQ(editor->property("username"), "ada.m");
        EXPECT_EQ(router.routeAs<routes::EditProfile>() != nullptr, saved().username == "ada");
        editor->submitProfile()->trigger();
    }
}

TEST_F(EditProfile, AFailureKeepsThePageAndWhatWasTyped)
{
    // Fails just once, so the same button succeeds the second time without anything being typed
    // again.
    service->inject("/v1/users", {.status = 500, .times = 1});
    editor->setProperty("name", "");
    editor->submitProfile()->trigger();
    ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.notificationShown(); }));
    EXPECT_TRUE(router.routeAs<routes::EditProfile>());
    editor->submitProfile()->trigger();
    ASSERT_TRUE(QTest::qWaitFor([&] { return router.routeAs<routes::Personal>() != nullptr; }));
    const auto sent = fromJson<User::Put>(requests("/v1/users").last().body);
    // A cleared name must be sent as no name at all, not as an empty text.
    EXPECT_FALSE(sent.personal.global.micro.name);
}

} // namespace tindrel
