#include "features/account/sign_in.h"

#include "service/fresh_service.h"
#include "services/network.h"
#include "services/presenter.h"
#include "support/interface.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

using namespace tindrel;
using namespace std::chrono_literals;

namespace
{

struct SignInTest : testing::Test {
    static void SetUpTestSuite() { tests::usePrivateBus(); }

    SignInTest()
    {
        router.open("auth/checkEmail");
        QObject::connect(&network.session, &Session::began, &router,
                         [this] { router.restart(routes::Explore{}); });
    }

    void type(const char *field, const QString &text) { signIn.setProperty(field, text); }
    bool reaches(const QString &path)
    {
        return QTest::qWaitFor([&] { return router.path() == path; });
    }
    int calls(const QString &path)
    {
        const auto &received = service.service.received();
        return int(std::count_if(received.begin(), received.end(), [&](const service::Request &request) {
            return request.path.startsWith(path);
        }));
    }

    service::FreshService service;
    Network network;
    Router router;
    SignIn signIn{network, router};
};

} // namespace

TEST_F(SignInTest, AnEditedEmailIsLookedUpOnceAndTheLastOneWins)
{
    router.open("auth/login");
    for (const char *email : {"ada@tindrel.e", "ada@tindrel.exam", "new@tindrel.example"})
        type("email", email);
    ASSERT_TRUE(reaches("auth/registration"));
    EXPECT_EQ(calls("/v1/auth/isEmailAvailable"), 1);

    service.service.inject("/v1/auth/isEmailAvailable/*", {.delay = 600ms, .times = 1});
    type("email", "other@tindrel.example");
    ASSERT_TRUE(QTest::qWaitFor([this] { return calls("/v1/auth/isEmailAvailable") == 2; }));
    type("email", service::sampleEmail);
    ASSERT_TRUE(reaches("auth/login"));
    QTest::qWait(700);
    EXPECT_EQ(router.path(), "auth/login"); // the late answer changes nothing
    router.goBack();
    EXPECT_EQ(router.path(), "auth/checkEmail"); // switching was no step
}

TEST_F(SignInTest, BlanksAroundAnAddressOrACodeCountNothing)
{
    type("email", QString(" %1 ").arg(service::sampleEmail));
    signIn.proceed();
    ASSERT_TRUE(reaches("auth/login")) << "not to a second account";
    router.open("auth/passwordResetCode");
    signIn.proceed();
    ASSERT_TRUE(reaches("auth/passwordReset"));
    type("code", ' ' + service.service.state().collection("codes").keys().constFirst() + ' ');
    type("password", " sunlight ");
    signIn.proceed();
    ASSERT_TRUE(reaches("explore/explore"));
    network.session.signOut();
    type("email", service::sampleEmail);
    type("password", " sunlight ");
    router.open("auth/login");
    signIn.proceed();
    EXPECT_TRUE(reaches("explore/explore")) << "a password stays as it was typed";
}

TEST_F(SignInTest, AnEmailIsLookedUpAgainWhenTheAnswerIsLost)
{
    service.service.inject("/v1/auth/isEmailAvailable/*", {.cutOff = true, .times = 1});
    type("email", service::sampleEmail);
    signIn.proceed();
    EXPECT_TRUE(reaches("auth/login"));
}

TEST_F(SignInTest, OnlyANewPasswordHasToBeLong)
{
    type("email", service::sampleEmail);
    router.open("auth/registration");
    type("password", "moon");
    signIn.proceed();
    EXPECT_FALSE(signIn.action()->running());

    router.open("auth/login");
    signIn.proceed();
    ASSERT_TRUE(QTest::qWaitFor([this] { return !signIn.action()->error().isEmpty(); }));
    EXPECT_EQ(signIn.action()->error(), "Invalid Password");
}

TEST_F(SignInTest, RegistersInLowerCaseAndForgetsWhatWasTyped)
{
    router.open("auth/registration");
    type("email", "Grace@Tindrel.example");
    type("username", "grace");
    type("password", "moonlight");
    signIn.setProperty("accepted", true);
    signIn.proceed();
    ASSERT_TRUE(reaches("explore/explore"));
    EXPECT_EQ(network.session.user()->email, "grace@tindrel.example");
    for (const char *field : {"email", "username", "password"})
        EXPECT_EQ(signIn.property(field).toString(), "") << field;
}

TEST_F(SignInTest, TheFormAsksForOtherNamesToo)
{
    router.open("auth/registration");
    Presenter presenter;
    const auto prepare = [&](QQmlEngine &engine) {
        provide(engine, &network);
        provide(engine, &network.session);
        provide(engine, &router);
        provide(engine, &presenter);
    };
    tests::QmlView view("import Tindrel.Account\nAccountForm { width: 424; Component.onCompleted: {"
                        "SignIn.asksForUsername = false; SignIn.asksForFirstAndLastName = true } }",
                        {}, prepare);
    for (const auto &[field, text] : {std::pair{"email", "grace@tindrel.example"},
                                      {"first name", "Grace"},
                                      {"last name", "Hopper"},
                                      {"password", "moonlight"}}) {
        view.click(field);
        tests::type(view, text);
    }
    EXPECT_TRUE(tests::disappears(view, "username"));
    view.click("Accept");
    tests::picture(view, "registration-names");
    view.click("Create Account");
    ASSERT_TRUE(reaches("explore/explore"));
    EXPECT_EQ(network.session.user()->global.micro.name, "Grace Hopper");
    EXPECT_FALSE(network.session.user()->global.micro.username);
}

TEST_F(SignInTest, AnotherCodeBeginsWithAnEmptyField)
{
    type("email", service::sampleEmail);
    router.open("auth/passwordResetCode");
    signIn.proceed();
    ASSERT_TRUE(reaches("auth/passwordReset"));
    type("code", "123456");
    router.goBack();
    EXPECT_EQ(signIn.property("code"), "123456") << "good until there is another one";
    signIn.proceed();
    ASSERT_TRUE(reaches("auth/passwordReset"));
    EXPECT_EQ(signIn.property("code"), "");
}

TEST_F(SignInTest, ANewPasswordWhoseAnswerIsLostSignsIn)
{
    type("email", service::sampleEmail);
    router.open("auth/passwordResetCode");
    signIn.proceed();
    ASSERT_TRUE(reaches("auth/passwordReset"));
    service.service.inject("/v1/auth/password/reset", {.cutOff = true, .times = 1});
    type("code", service.service.state().collection("codes").keys().constFirst());
    type("password", "sunlight!");
    signIn.proceed();
    EXPECT_TRUE(reaches("explore/explore")) << qPrintable(signIn.action()->error());
}

TEST_F(SignInTest, AFailedLoginAfterAResetLeadsToTheLogin)
{
    type("email", service::sampleEmail);
    router.open("auth/passwordResetCode");
    signIn.proceed();
    ASSERT_TRUE(reaches("auth/passwordReset"));
    service.service.inject("/v1/auth/login", {.status = 500, .times = 1});
    type("code", service.service.state().collection("codes").keys().constFirst());
    type("password", "sunlight!");
    signIn.proceed();
    ASSERT_TRUE(reaches("auth/login"));
    ASSERT_TRUE(QTest::qWaitFor([this] { return !signIn.action()->error().isEmpty(); }));
    EXPECT_EQ(signIn.property("code").toString(), "");

    type("password", "sunlight!");
    signIn.proceed();
    EXPECT_TRUE(reaches("explore/explore"));
    EXPECT_EQ(calls("/v1/auth/password/reset"), 1);
}
