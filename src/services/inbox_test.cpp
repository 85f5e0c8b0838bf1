#include "services/inbox.h"

#include "service/fresh_service.h"
#include "services/network.h"
#include "services/presenter.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QSignalSpy>
#include <gtest/gtest.h>

using namespace tindrel;

TEST(Inbox, ShowsAnswersAndMarksMessages)
{
    tests::usePrivateBus();
    service::FreshService service;
    for (const QString &sample : service.service.state().collection("messages").keys())
        service.service.state().remove("messages", sample);
    Message invitation;
    invitation.id = QUuid::createUuid();
    invitation.title = "Grace invites you";
    invitation.senderImageURL = "file:///etc/passwd";
    invitation.actions = {MessageAction::accept(), MessageAction::decline()};
    service.service.state().put("messages", idText(*invitation.id),
                                {{"account", service.sampleAccount()}, {"message", encode(invitation)}});

    Network network;
    Presenter presenter;
    Inbox inbox(network, presenter);
    EXPECT_EQ(inbox.rowCount(), 0);
    tests::outcome(network.session.signIn(service::sampleEmail, service::samplePassword));
    ASSERT_EQ(inbox.rowCount(), 1);
    EXPECT_EQ(inbox.value(0, "title"), "Grace invites you");
    EXPECT_EQ(inbox.value(0, "senderImageURL"), QUrl());
    EXPECT_EQ(inbox.value(0, "actions").toStringList(), (QStringList{"accept", "decline"}));

    inbox.markViewed(0);
    service.service.inject("/v1/message", {.status = 500, .times = 1});
    inbox.answer(0, "accept");
    ASSERT_TRUE(QTest::qWaitFor([&] { return !inbox.answering(); }));
    EXPECT_EQ(presenter.notification().notificationType, NotificationItem::error);
    EXPECT_FALSE(inbox.value(0, "actions").toStringList().isEmpty());

    service.service.inject("/v1/message", {.cutOff = true, .times = 1}); // arrives all the same
    inbox.answer(0, "accept");
    ASSERT_TRUE(QTest::qWaitFor([&] { return !inbox.answering(); }));
    EXPECT_EQ(presenter.notification().headline, "Accepted");
    EXPECT_TRUE(inbox.value(0, "actions").toStringList().isEmpty());
    const auto &received = service.service.received();
    const auto sent = std::find_if(received.begin(), received.end(), [](const service::Request &request) {
        return request.method == "PUT" && request.path == "/v1/message";
    });
    ASSERT_NE(sent, received.end());
    EXPECT_EQ(sent->read<MessageClientResponse>().messageID, invitation.id);
    EXPECT_TRUE(inbox.rowCount() == 0 || inbox.value(0, "viewed").toBool());
}
