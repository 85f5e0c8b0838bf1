#include "features/account/sign_in_form.h"

#include <gtest/gtest.h>

using namespace tindrel;

TEST(SignInForm, GatesRegistration)
{
    const SignInForm complete{
        .email = "ada@tindrel.example", .username = "ada", .password = "12345678", .accepted = true};
    struct Case {
        const char *what;
        std::function<void(SignInForm &)> change;
        bool isComplete;
    };
    const Case cases[] = {
        {"complete", [](auto &) {}, true},
        {"an e-mail without @", [](auto &form) { form.email = "ada.example"; }, false},
        {"an e-mail without a dot", [](auto &form) { form.email = "ada@example"; }, false},
        {"seven characters", [](auto &form) { form.password = "1234567"; }, false},
        {"seven characters, one accented", [](auto &form) { form.password = "123456e\u0301"; }, false},
        {"no username", [](auto &form) { form.username.clear(); }, false},
        {"no username where none is asked for",
         [](auto &form) {
             form.asksForUsername = false;
             form.username.clear();
         },
         true},
        {"a taken username", [](auto &form) { form.usernameIsTaken = true; }, false},
        {"nothing accepted", [](auto &form) { form.accepted = false; }, false},
        {"no name", [](auto &form) { form.name.clear(); }, true},
    };
    for (const Case &tried : cases) {
        SignInForm form = complete;
        tried.change(form);
        EXPECT_EQ(form.isComplete(AuthScreen::registration), tried.isComplete) << tried.what;
    }
}

TEST(SignInForm, ACodeHasSixCharacters)
{
    SignInForm form{.password = "12345678", .code = "12345"};
    EXPECT_FALSE(form.isComplete(AuthScreen::passwordReset));
    form.code = "123456";
    EXPECT_TRUE(form.isComplete(AuthScreen::passwordReset));
    form.code = "1234567";
    EXPECT_FALSE(form.isComplete(AuthScreen::passwordReset));
}
