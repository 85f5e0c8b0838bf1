#include "services/account.h"

#include "service/fresh_service.h"
#include "services/network.h"
#include "support/outcome.h"

#include <QCoreApplication>
#include <gtest/gtest.h>

namespace tindrel
{

using tests::outcome;

struct AccountCalls : testing::Test {
    // What a person would read in the mail.
    QString code() { return service->state().collection("codes").keys().value(0); }

    QString lastCall()
    {
        const service::Request &call = service->received().last();
        return QString("%1 %2 %3").arg(QString(call.method), call.path, QString(call.body)).trimmed();
    }

    service::FreshService service;
    RequestClient client{service.address()};
    Account account{client};
};

TEST_F(AccountCalls, ResetAPassword)
{
    outcome(account.requestPasswordResetCode(service::sampleEmail));
    const AuthPasswordResetRequest wrong{service::sampleEmail, "000000", "new"};
    EXPECT_THROW(outcome(account.resetPassword(wrong)), RequestError) << "a refused reset is no success";
    outcome(account.resetPassword({service::sampleEmail, code(), "new"}));
    EXPECT_TRUE(service::hasPassword(*service->state().find("accounts", service.sampleAccount()), "new"));
}

TEST_F(AccountCalls, VerifyAnAddress)
{
    EXPECT_THROW(outcome(account.requestVerification(VerificationMode::email)), NotSignedIn);
    EXPECT_THROW(outcome(account.verify("1")), NotSignedIn);
    EXPECT_TRUE(service->received().isEmpty());

    client.setToken(service.sampleToken());
    outcome(account.requestVerification(VerificationMode::email));
    EXPECT_THROW(outcome(account.verify("no/code")), RequestError);
    outcome(account.verify(code()));
}

TEST_F(AccountCalls, AskWhatIsStillFree)
{
    EXPECT_FALSE(outcome(account.isUsernameAvailable("ADA")));
    EXPECT_TRUE(outcome(account.isUsernameAvailable("Grace")));
    EXPECT_EQ(lastCall(), "POST /v1/auth/isUsernameAvailable/grace");
    EXPECT_FALSE(outcome(account.isEmailAvailable(service::sampleEmail)));
    service->inject("/v1/auth/isUsernameAvailable/*", {.status = 500, .times = 1});
    EXPECT_THROW(outcome(account.isUsernameAvailable("Grace")), RequestError) << "unknown is not taken";
}

TEST_F(AccountCalls, SendWhatPeersExpect)
{
    client.setToken(service.sampleToken());
    const QUuid id("{0000000a-0000-0000-0000-000000000000}");
    const QString idInPath = "0000000A-0000-0000-0000-000000000000";
    outcome(account.setRelationship({.id = id}, RelationshipStatus::blocked));
    EXPECT_EQ(lastCall(), "PUT /v1/user/relationship/" + idInPath + " \"blocked\"");
    EXPECT_THROW(outcome(account.setRelationship({}, RelationshipStatus::blocked)), Error);

    Message message;
    EXPECT_NO_THROW(launch(account.markMessageViewed(message))) << "its failure belongs to the flow";
    EXPECT_THROW(outcome(account.markMessageViewed(message)), Error);
    message.id = id;
    EXPECT_THROW(outcome(account.markMessageViewed(message)), RequestError) << "it belongs to nobody";
    EXPECT_EQ(lastCall(), "PUT /v1/message/" + idInPath + "/view");

    service->state().put("messages", idText(id),
                         {{"account", service.sampleAccount()}, {"message", encode(message)}});
    outcome(account.respondToMessage({MessageAction::accept(), MessageType::notification(), id}));
    EXPECT_EQ(outcome(account.fetchTerms()).title, "Terms and Conditions");
    EXPECT_EQ(outcome(account.fetchPrivacy()).effectiveDate, "December 30, 2021");
    outcome(account.acceptTerms());
    outcome(account.acceptPrivacy());
    EXPECT_EQ(lastCall(), "POST /v1/compliance/privacy");
    EXPECT_EQ(outcome(account.synthesizeSpeech({"Joanna", {Speech::Standard{"Hello"}}})).size(), 1);
    EXPECT_EQ(service->received().last().path, "/speech/synthesize/");
}

TEST_F(AccountCalls, FindAnotherBuild)
{
    const QString version = QCoreApplication::applicationVersion();
    QCoreApplication::setApplicationVersion("0.1.0");
    EXPECT_FALSE(outcome(account.checkForUpdate()));
    Network network;
    QCoreApplication::setApplicationVersion("0.2.0");
    EXPECT_FALSE(network.updateAvailable().isValid());
    outcome(network.checkForUpdate());
    EXPECT_EQ(network.updateAvailable().toMap()["version"], "0.1.0");
    QCoreApplication::setApplicationVersion(version);
}

} // namespace tindrel
