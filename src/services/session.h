#pragma once

#include "core/clock.h"
#include "core/latest.h"
#include "core/setting.h"
#include "net/request_client.h"
#include "records/account.h"
#include "records/user.h"
#include "services/device.h"
#include "services/qml_instance.h"
#include "store/keychain.h"

#include <QUrl>

namespace tindrel
{

// Who is signed in. Signing in, registering and restoring lead to one `began`, signing out, deleting the
// account and a refused token to one `ended`: whatever belongs to a user opens with the first and closes with
// the second.
//
//   co_await session.signIn(email, password);      // throws what went wrong, for the action that asked
//   Session.state === Session.SignedIn             // QML
class Session : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Session)
    Q_PROPERTY(State state READ state NOTIFY stateChanged)
    Q_PROPERTY(QString problem READ problem NOTIFY problemChanged)
    Q_PROPERTY(bool canRetry READ canRetry NOTIFY problemChanged)
    Q_PROPERTY(QString userId READ userId NOTIFY userChanged)
    Q_PROPERTY(QString username READ username NOTIFY userChanged)
    Q_PROPERTY(QString name READ name NOTIFY userChanged)
    Q_PROPERTY(QUrl picture READ picture NOTIFY userChanged)
    Q_PROPERTY(bool needsUsername READ needsUsername NOTIFY userChanged)
    Q_PROPERTY(bool needsTerms READ needsTerms NOTIFY userChanged)
    Q_PROPERTY(bool needsPrivacy READ needsPrivacy NOTIFY userChanged)

public:
    enum State { Restoring, SignedOut, SignedIn };
    Q_ENUM(State)

    // `tokenPlace` holds the bearer token in the keychain.
    Session(RequestClient &client, Keychain &keychain, Device &device, Keychain::Place tokenPlace,
            Clock &clock = Clock::system(), QObject *parent = nullptr);

    State state() const { return m_state; }
    const std::optional<User::Personal> &user() const { return m_user; } // without its token

    // What the sign-in screen should say about the last session, and whether restore() may help.
    const QString &problem() const { return m_problem; }
    bool canRetry() const { return m_canRetry; }

    // Goes on with the session of an earlier run. Never throws: it ends signed in, or signed out.
    QCoro::Task<> restore();
    Q_INVOKABLE void retry() { launch(restore(), "restoring of the session"); }

    // The service is there again: makes up for a renewal that found nobody.
    void catchUp();

    QCoro::Task<> signIn(QString username, QString password);
    QCoro::Task<> signUp(User::CreateData data);
    QCoro::Task<> signInWithApple(std::optional<QByteArray> identityToken, std::optional<QString> email,
                                  std::optional<QString> fullName, std::optional<QString> firstName,
                                  std::optional<QString> lastName);
    Q_INVOKABLE void signOut();

    // Fetches the user as the service knows it now, and renews the token: once for all who ask meanwhile. Only
    // when the service refuses it does the session end; what fails otherwise is repeated until it succeeds.
    QCoro::Task<> refreshUser();

    // Changes the user as the service knows it at that moment, one change after the other: what was changed
    // meanwhile, here or elsewhere, stays.
    using UserChange = std::function<void(User::Personal &)>;
    QCoro::Task<> updateUser(UserChange change);
    void noteChange(const UserChange &change); // which the service has just made, at another call
    QCoro::Task<> deleteAccount();

    QString userId() const;
    QString username() const;
    QString name() const;
    QUrl picture() const;

    // What a signed-in user is asked for.
    bool needsUsername() const;
    bool needsTerms() const;
    bool needsPrivacy() const;

signals:
    void stateChanged();
    void problemChanged();
    void userChanged();
    void began();
    void ended();
    void tokenNotKept(const QString &reason); // signed in for this run only

private:
    void enter(const User::Personal &user); // with the token of a new sign-in
    void begin(const User::Personal &user);
    void end();
    void setUser(std::optional<User::Personal> user);
    void setState(State state);
    void setProblem(const QString &problem, bool canRetry = false);
    QCoro::Task<> renewToken();
    QCoro::Task<> renew();
    void renewLater();
    QCoro::Task<> sendChange(UserChange change, std::shared_ptr<QCoro::Task<>> earlier);
    QCoro::Task<std::optional<bool>> accountExists();
    QCoro::Task<> restoreToken();
    QCoro::Task<> keepToken();

    RequestClient &m_client;
    Keychain &m_keychain;
    Device &m_device;
    Keychain::Place m_tokenPlace;
    Clock &m_clock;
    std::shared_ptr<QCoro::Task<>> m_renewal;
    int m_asked = 0;                         // how often, for the newest user
    std::shared_ptr<QCoro::Task<>> m_change; // the last one
    std::chrono::seconds m_pause;            // before a failed renewal is tried again
    Latest m_tries;
    std::optional<User::Personal> m_user;
    QString m_problem;
    State m_state = Restoring;
    bool m_canRetry = false;
    bool m_renewalMissed = false;
    bool m_keepingToken = false;
};

} // namespace tindrel
