#pragma once

#include "core/latest.h"
#include "features/account/sign_in_form.h"
#include "services/qml_instance.h"
#include "services/router.h"
#include "services/user_action.h"
#include "services/username_check.h"

namespace tindrel
{

class Network;

// The flow of signing in. The router's route says which screen is shown; `proceed` is what its button and the
// Return key do. What was typed is forgotten once the flow is left.
class SignIn : public QObject, private SignInForm
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString email MEMBER email NOTIFY emailChanged)
    Q_PROPERTY(QString username MEMBER username NOTIFY usernameChanged)
    Q_PROPERTY(bool asksForUsername MEMBER asksForUsername NOTIFY formChanged)
    Q_PROPERTY(bool asksForFirstAndLastName MEMBER asksForFirstAndLastName NOTIFY formChanged)
    Q_PROPERTY(QString name MEMBER name NOTIFY otherChanged)
    Q_PROPERTY(QString firstName MEMBER firstName NOTIFY otherChanged)
    Q_PROPERTY(QString lastName MEMBER lastName NOTIFY otherChanged)
    Q_PROPERTY(QString password MEMBER password NOTIFY otherChanged)
    Q_PROPERTY(QString code MEMBER code NOTIFY otherChanged)
    Q_PROPERTY(bool accepted MEMBER accepted NOTIFY otherChanged)
    Q_PROPERTY(bool usernameIsTaken MEMBER usernameIsTaken NOTIFY formChanged)
    Q_PROPERTY(bool hasEmail READ hasEmail NOTIFY formChanged)
    Q_PROPERTY(bool isUndecided READ isUndecided NOTIFY formChanged)
    Q_PROPERTY(bool hasPassword READ hasPassword NOTIFY formChanged)
    Q_PROPERTY(bool hasCode READ hasCode NOTIFY formChanged)
    Q_PROPERTY(bool canProceed READ canProceed NOTIFY formChanged)
    Q_PROPERTY(QString screen READ screen NOTIFY formChanged) // an AuthScreen
    Q_PROPERTY(tindrel::UserAction *action READ action CONSTANT)

public:
    SignIn(Network &network, Router &router, QObject *parent = nullptr);
    static SignIn *create(QQmlEngine *engine, QJSEngine *);

    Q_INVOKABLE void proceed();

    bool isUndecided() const { return m_isUndecided; } // an edited e-mail may still change the form
    bool canProceed() const { return isComplete(m_screen); }
    QString screen() const;
    UserAction *action() { return &m_action; }

signals:
    void emailChanged();
    void usernameChanged();
    void otherChanged(); // something else was typed or accepted
    void formChanged();  // any of these, the screen, or what is known of the username

private:
    void followRoute();
    void followEmail();

    QCoro::Task<> run();
    QCoro::Task<> lookUpEmail();
    QCoro::Task<> signUp();
    QCoro::Task<> requestCode();
    QCoro::Task<> resetPassword();

    Network &m_network;
    Router &m_router;
    AuthScreen m_screen = AuthScreen::checkEmail;
    UserAction m_action;
    UsernameCheck m_usernameCheck;
    Debounce m_emailPause;
    Latest m_emailAsked;
    bool m_isUndecided = false;
};

} // namespace tindrel
