#include "services/inbox.h"

#include "service/fresh_service.h"
#include "services/network.h"
#include "services/presenter.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <gtest/gtest.h>

using namespace tindrel;

namespace
{

struct InboxTest : testing::Test {
    InboxTest()
    {
        tests::usePrivateBus();
        for (const QString &sample : service->state().collection("messages").keys())
            service->state().remove("messages", sample);
        invitation.id = QUuid::createUuid();
        invitation.title = "Grace invites you";
        invitation.senderImageURL = "file:///etc/passwd";
        invitation.actions = {MessageAction::accept(), MessageAction::decline()};
        service->state().put("messages", idText(*invitation.id),
                             {{"account", service.sampleAccount()}, {"message", encode(invitation)}});
        network = std::make_unique<Network>();
        inbox = std::make_unique<Inbox>(*network, presenter);
        EXPECT_EQ(inbox->rowCount(), 0);
        tests::outcome(network->session.signIn(service::sampleEmail, service::samplePassword));
    }
    ~InboxTest() override { network->session.signOut(); }

    bool isAnswered() // or refused
    {
        return QTest::qWaitFor([&] { return !inbox->answering(); });
    }
    bool hasButtons() { return !inbox->value(0, "actions").toStringList().isEmpty(); }

    service::FreshService service;
    Message invitation;
    Presenter presenter;
    std::unique_ptr<Network> network;
    std::unique_ptr<Inbox> inbox;
};

} // namespace

TEST_F(InboxTest, ShowsAnswersAndMarksMessages)
{
    ASSERT_EQ(inbox->rowCount(), 1);
    EXPECT_EQ(inbox->value(0, "title"), "Grace invites you");
    EXPECT_EQ(inbox->value(0, "senderImageURL"), QUrl());
    EXPECT_EQ(inbox->value(0, "actions").toStringList(), (QStringList{"accept", "decline"}));

    inbox->markViewed(0);
    service->inject("/v1/message", {.status = 500, .times = 1});
    inbox->answer(0, "accept");
    ASSERT_TRUE(isAnswered());
    EXPECT_EQ(presenter.notification().notificationType, NotificationItem::error);
    EXPECT_TRUE(hasButtons());

    service->inject("/v1/message", {.cutOff = true, .times = 1}); // arrives all the same
    inbox->answer(0, "accept");
    ASSERT_TRUE(isAnswered());
    EXPECT_EQ(presenter.notification().headline, "Accepted");
    EXPECT_FALSE(hasButtons());
    const auto sent = std::ranges::find_if(service->received(), [](const service::Request &request) {
        return request.method == "PUT" && request.path == "/v1/message";
    });
    ASSERT_NE(sent, service->received().end());
    EXPECT_EQ(sent->read<MessageClientResponse>().messageID, invitation.id);
    EXPECT_TRUE(inbox->value(0, "viewed").toBool());
}

TEST_F(InboxTest, AnAnswerCountsAlsoWhenTheMessagesCantBeFetchedAnew)
{
    service->inject("/v1/auth/token", {.status = 500});
    inbox->answer(0, "decline");
    ASSERT_TRUE(isAnswered());
    EXPECT_EQ(presenter.notification().headline, "Declined");
    EXPECT_FALSE(hasButtons());
}
