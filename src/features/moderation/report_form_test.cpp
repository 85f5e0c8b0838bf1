/*
 * Sends reports through a real form against a local test service and checks when a draft is kept,
 * when it is cleared and what the sender is told. The fixture shares one service, one session and
 * one presenter among the steps of a test. A test opens a report through the presenter, fills the
 * form by its properties, sends it and waits for the answer. Failures and delays are injected into
 * the service before the send they should hit.
 */
#include "features/moderation/report_form.h"

#include "service/fresh_service.h"
#include "services/network.h"
#include "services/presenter.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct Reports : testing::Test {
    // Has to happen before the first fixture is built: the network is a plain member, so it is
    // constructed before the fixture's own constructor body could run.
    static void SetUpTestSuite() { tests::usePrivateBus(); }

    Reports() { network.client.setToken(service.sampleToken()); }

    service::FreshService service;
    Network network;
    Presenter presenter;
    ReportForm form{network, presenter};
};

} // namespace

TEST_F(Reports, TellTheirAnswerToWhoeverOpenedThem)
{
    QStringList taken;
    const auto report = [&](const QString &title) {
        const Reportable item{{"photo"}, {title, {}, {}, {}}, QUuid::createUuid()};
        openReport(presenter, {item, [&taken, title](bool isTaken) {
                                   if (isTaken)
                                       taken.append(title);
                               }});
        EXPECT_EQ(form.title(), title);
        form.setProperty("category", int(ReportCategory::spam));
        form.send();
    };
    // Only the first request is held back for 300 ms, so the second report overtakes it. That is
    // why "A hill" comes first in the list and the last notification is about "A wave".
    service->inject("/v1/moderate/report", {.delay = std::chrono::milliseconds(300), .times = 1});
    report("A wave");
    report("A hill"); // while the first one waits
    ASSERT_TRUE(QTest::qWaitFor([&] { return taken.size() == 2; }));
    EXPECT_EQ(taken, (QStringList{"A hill", "A wave"}));
    EXPECT_EQ(presenter.notification().headline, "A wave");
    EXPECT_EQ(presenter.notification().message, "Your report was received. Thank you.");
}

TEST_F(Reports, KeepWhatWasTypedUntilTheServiceHasIt)
{
    const Reportable item{{"photo"}, {"A wave", {}, {}, {}}, QUuid::createUuid()};
    openReport(presenter, {item});
    form.setProperty("category", int(ReportCategory::spam));
    form.setProperty("additionalInformation", "It is everywhere.");

    service->inject("/v1/moderate/report", {.status = 503, .times = 1});
    // The first pass meets the 503 and must find the text again; the second is accepted and must
    // find the field empty.
    for (const char *left : {"It is everywhere.", ""}) {
        presenter.dismissNotification();
        form.send();
        ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.notificationShown(); }));
        openReport(presenter, {item});
        EXPECT_EQ(form.property("additionalInformation"), left);
    }
}

TEST_F(Reports, KeepWhatWasTypedForItsAccountOnly)
{
    const char *password = "a password";
    for (const char *email : {"first@tindrel.app", "second@tindrel.app"})
        service::addAccount(service->state(), email, password);
    // Both accounts report the very same item, so the account is the only thing that can tell
    // their drafts apart.
    const Reportable item{{"photo"}, {"A wave", {}, {}, {}}, QUuid::createUuid()};
    tests::outcome(network.session.signIn("first@tindrel.app", password));
    openReport(presenter, {item});
    form.setProperty("additionalInformation", "It is everywhere.");
    for (const auto &[email, found] :
         {std::pair{"first@tindrel.app", "It is everywhere."}, {"second@tindrel.app", ""}}) {
        network.session.signOut();
        presenter.closeAll();
        tests::outcome(network.session.signIn(email, password));
        openReport(presenter, {item});
        EXPECT_EQ(form.property("additionalInformation"), found) << email;
    }
}

} // namespace tindrel
