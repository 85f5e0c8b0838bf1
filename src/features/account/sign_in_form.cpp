#include "features/account/sign_in_form.h"

#include "core/text.h"

namespace tindrel
{

namespace
{

constexpr int shortestPassword = 8;
constexpr int codeLength = 6;

} // namespace

bool SignInForm::hasPassword() const
{
    return characters(password).size() >= shortestPassword;
}

bool SignInForm::hasCode() const
{
    return characters(code.trimmed()).size() == codeLength;
}

bool SignInForm::isComplete(AuthScreen screen) const
{
    switch (screen) {
    case AuthScreen::checkEmail:
    case AuthScreen::passwordResetCode:
        return hasEmail();
    case AuthScreen::login:
        return hasEmail() && hasPassword();
    case AuthScreen::registration:
        return hasEmail() && hasPassword() && accepted && hasUsername();
    case AuthScreen::passwordReset:
        return hasCode() && hasPassword();
    }
    return false;
}

} // namespace tindrel
