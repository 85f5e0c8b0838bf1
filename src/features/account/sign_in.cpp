#include "features/account/sign_in.h"

#include "core/record.h"
#include "services/network.h"

namespace tindrel
{

using namespace std::chrono_literals;

SignIn::SignIn(Network &network, Router &router, QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_router(router)
    , m_action("Sign in", [this] { return run(); })
    , m_usernameCheck(network.account)
    , m_emailPause(400ms)
{
    connect(this, &SignIn::emailChanged, this, &SignIn::followEmail);
    connect(this, &SignIn::usernameChanged, this, [this] { m_usernameCheck.setUsername(username); });
    connect(&m_usernameCheck, &UsernameCheck::changed, this, [this] {
        usernameIsTaken = m_usernameCheck.isTaken();
        emit formChanged();
    });
    for (const auto typed : {&SignIn::emailChanged, &SignIn::usernameChanged, &SignIn::otherChanged}) {
        connect(this, typed, &m_action, &UserAction::clearError);
        connect(this, typed, this, &SignIn::formChanged);
    }
    connect(&router, &Router::routeChanged, this, &SignIn::followRoute);
    followRoute();
}

SignIn *SignIn::create(QQmlEngine *engine, QJSEngine *)
{
    return new SignIn(*provided<Network>(engine), *provided<Router>(engine));
}

void SignIn::proceed()
{
    const bool isLogin =
        m_screen == AuthScreen::login; // whose password may be older than the rule for new ones
    if (isLogin || canProceed())
        m_action.trigger();
}

QString SignIn::screen() const
{
    return nameOf(m_screen);
}

static bool isReset(AuthScreen screen)
{
    return screen == AuthScreen::passwordResetCode || screen == AuthScreen::passwordReset;
}

void SignIn::followRoute()
{
    // Whatever was asked for the screen before no longer counts.
    m_emailPause.cancel();
    m_emailAsked.cancel();
    m_isUndecided = false;

    const auto *route = m_router.routeAs<routes::Auth>();
    const AuthScreen screen = route ? route->screen : AuthScreen::checkEmail;
    if (!route) {
        static_cast<SignInForm &>(*this) = {.asksForUsername = asksForUsername,
                                            .asksForFirstAndLastName = asksForFirstAndLastName};
    } else if (isReset(screen) != isReset(m_screen)) {
        code.clear();
        password.clear();
    }
    if (screen != m_screen) {
        m_action.clearError();
        m_usernameCheck.setUsername(screen == AuthScreen::registration ? username : QString());
    }
    m_screen = screen;
    emit formChanged();
}

// In the form an e-mail that is edited decides anew between logging in and registering.
void SignIn::followEmail()
{
    m_emailAsked.cancel();
    m_emailPause.cancel();
    m_isUndecided = true;
    const bool isForm = m_screen == AuthScreen::login || m_screen == AuthScreen::registration;
    if (isForm && hasEmail())
        m_emailPause.run([this] { launch(lookUpEmail(), "look-up of the e-mail"); });
}

QCoro::Task<> SignIn::run()
{
    switch (m_screen) {
    case AuthScreen::checkEmail:
        break;
    case AuthScreen::login:
        return m_network.session.signIn(address(), password);
    case AuthScreen::registration:
        return signUp();
    case AuthScreen::passwordResetCode:
        return requestCode();
    case AuthScreen::passwordReset:
        return resetPassword();
    }
    return lookUpEmail();
}

QCoro::Task<> SignIn::lookUpEmail()
{
    const auto ticket = m_emailAsked.next();
    const bool isFree = co_await alive(this, m_network.account.isEmailAvailable(address()));
    if (!m_emailAsked.isCurrent(ticket))
        throw Cancelled();
    const AuthScreen next = isFree ? AuthScreen::registration : AuthScreen::login;
    if (m_screen == AuthScreen::checkEmail)
        m_router.open(routes::Auth{next});
    else
        m_router.replace(routes::Auth{next});
}

QCoro::Task<> SignIn::signUp()
{
    User::CreateData data;
    data.email = address();
    data.username = asksForUsername ? std::optional(username) : std::nullopt;
    data.name = asksForFirstAndLastName ? QString(firstName + ' ' + lastName).trimmed() : name;
    data.firstName = firstName;
    data.lastName = lastName;
    data.password = password;
    data.hasAcceptedTermsAndConditions = accepted;
    data.hasAcceptedPrivacyPolicy = accepted;
    return m_network.session.signUp(data);
}

QCoro::Task<> SignIn::requestCode()
{
    co_await alive(this, m_network.account.requestPasswordResetCode(address()));
    if (m_screen != AuthScreen::passwordResetCode)
        co_return;
    code.clear(); // an earlier one is none any more
    m_router.open(routes::Auth{AuthScreen::passwordReset});
}

QCoro::Task<> SignIn::resetPassword()
{
    const AuthPasswordResetRequest reset{address(), code.trimmed(), password};
    std::optional<RequestError> lost;
    try {
        co_await alive(this, m_network.account.resetPassword(reset));
    } catch (const RequestError &error) {
        if (!error.isOutcomeUnknown())
            throw;
        lost = error;
    }
    if (m_screen != AuthScreen::passwordReset)
        co_return;
    if (lost) { // whom the new password lets in has it
        auto signingIn = m_network.session.signIn(reset.email, reset.newPassword);
        const QString problem = co_await alive(this, problemOf(std::move(signingIn)));
        if (!problem.isEmpty())
            throw *lost;
        co_return;
    }
    // The code is used up: should signing in fail now, the login form is the place to try again.
    m_router.replace(routes::Auth{AuthScreen::login});
    co_await m_network.session.signIn(reset.email, reset.newPassword);
}

} // namespace tindrel
