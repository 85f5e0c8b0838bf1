#include "features/account/sign_in_form.h"

#include <QTextBoundaryFinder>

namespace tindrel
{

namespace
{

constexpr int shortestPassword = 8;
constexpr int codeLength = 6;

// As a person counts them: an accent or the parts of an emoji are no characters of their own.
int characterCount(const QString &text)
{
    QTextBoundaryFinder characters(QTextBoundaryFinder::Grapheme, text);
    int count = 0;
    while (characters.toNextBoundary() >= 0)
        ++count;
    return count;
}

} // namespace

bool SignInForm::hasPassword() const
{
    return characterCount(password) >= shortestPassword;
}

bool SignInForm::hasCode() const
{
    return characterCount(code) == codeLength;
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
        return hasEmail() && hasPassword() && accepted && !username.isEmpty() &&
               usernameState != UsernameState::taken;
    case AuthScreen::passwordReset:
        return hasCode() && hasPassword();
    }
    return false;
}

} // namespace tindrel
