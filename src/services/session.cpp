#include "services/session.h"

#include "core/background.h"
#include "core/files.h"
#include "core/id.h"
#include "core/paths.h"
#include "core/web_address.h"
#include "services/log.h"

#include <QFile>
#include <QStringDecoder>

namespace tindrel
{

using namespace std::chrono_literals;

static constexpr auto firstPause = 2s; // before a failed renewal is tried again
static constexpr auto longestPause = 60s;

// The signed-in user as last seen: without the token, and without what was published, which can be long.
static const Setting<std::optional<User::Personal>> storedUser{"user2"};

// Names and e-mail come only with a user's first Sign in with Apple: they serve a second try.
static const Setting<SIWARequest> mostRecentSIWARequest{"mostRecentSIWARequest"};

static User::Personal keepsake(User::Personal user)
{
    user.global.videos = {};
    user.global.photos = {};
    user.global.photoCollections = {};
    user.global.series = {};
    return user;
}

// Stands while what is stored may belong to another session than the open one, also when the application ends
// meanwhile. An empty file fits on a full disk, too.
static QString staleMark()
{
    return paths::state() + "/session-is-stale";
}

static void markStale()
{
    try {
        writeFile(staleMark(), {});
    } catch (const Error &error) {
        qCCritical(lcSession).noquote() << error.message();
    }
}

Session::Session(RequestClient &client, Keychain &keychain, Device &device, Keychain::Place tokenPlace,
                 Clock &clock, QObject *parent)
    : QObject(parent)
    , m_client(client)
    , m_keychain(keychain)
    , m_device(device)
    , m_tokenPlace(std::move(tokenPlace))
    , m_clock(clock)
    , m_pause(firstPause)
    , m_user(storedUser.value())
{
    m_client.setRenewal([this] { return renewToken(); });
}

QCoro::Task<> Session::restore()
{
    if (m_state == SignedIn)
        co_return;
    setProblem({});
    setState(Restoring);
    try {
        co_await restoreToken();
        if (m_client.token().isEmpty()) {
            setState(SignedOut);
            co_return;
        }
        // Who was here before goes on without waiting for the service.
        if (m_user && m_state != SignedIn)
            begin(*m_user);
        co_await refreshUser();
    } catch (const Cancelled &) {
    } catch (const Error &error) {
        qCWarning(lcSession).noquote() << "The session could not be renewed:" << error.message();
        if (m_state == SignedIn)
            co_return;
        setProblem(error.message(), true);
        setState(SignedOut);
    }
}

void Session::catchUp()
{
    if (std::exchange(m_renewalMissed, false))
        launch(refreshUser(), "late renewal");
}

QCoro::Task<> Session::restoreToken()
{
    if (QFile::exists(staleMark())) {
        setUser({});
        co_await alive(this, keepToken());
        co_return;
    }
    std::optional<QString> token;
    try {
        token = co_await alive(this, m_keychain.read(m_tokenPlace));
    } catch (const KeychainError &error) {
        // Without a keychain nothing was ever kept.
        if (error.cause() != KeychainError::Cause::missing)
            throw Error("Your sign-in could not be read. " + error.message());
    }
    if (token && m_client.token().isEmpty())
        m_client.setToken(*token);
}

QCoro::Task<> Session::signIn(QString username, QString password)
{
    const QByteArray credential = QString(username.toLower() + ':' + password).toUtf8().toBase64();
    const Hardware device = co_await alive(this, m_device.currentHardware());
    const Request login = Request::post("/v1/auth/login")
                              .with(device)
                              .header("Authorization", "Basic " + credential)
                              .withoutToken()
                              .repeatable();
    enter(co_await alive(this, m_client.request<User::Personal>(login)));
}

QCoro::Task<> Session::signUp(User::CreateData data)
{
    data.hardware = co_await alive(this, m_device.currentHardware());
    const Request registration =
        Request::post("/v1/users").with(data, DateForm::secondsSince2001).withoutToken();
    try {
        enter(co_await alive(this, m_client.request<User::Personal>(registration)));
        co_return;
    } catch (const RequestError &error) {
        if (!error.isOutcomeUnknown())
            throw;
    }
    try {
        co_await alive(this, signIn(data.email, data.password)); // whoever was registered can
    } catch (const RequestError &error) {
        if (error.isUnauthorized())
            throw RequestError::unanswered(QNetworkReply::RemoteHostClosedError);
        throw;
    }
}

QCoro::Task<> Session::signInWithApple(std::optional<QByteArray> identityToken, std::optional<QString> email,
                                       std::optional<QString> fullName, std::optional<QString> firstName,
                                       std::optional<QString> lastName)
{
    if (!identityToken)
        throw Error("Sign in With Apple Identity Token Missing");
    QStringDecoder decoder(QStringDecoder::Utf8);
    const QString token = decoder(*identityToken);
    if (decoder.hasError())
        throw Error("Unable to decode Sign in With Apple identity token");

    const SIWARequest known = mostRecentSIWARequest.value();
    SIWARequest apple;
    apple.firstName = firstName ? firstName : known.firstName;
    apple.lastName = lastName ? lastName : known.lastName;
    apple.fullName = fullName;
    apple.email = email ? email : known.email;
    apple.hardware = co_await alive(this, m_device.currentHardware());
    mostRecentSIWARequest.set(apple);

    apple.appleIdentityToken = token;
    const Request request = Request::post("/v1/auth/siwa/redirect").with(apple).withoutToken().repeatable();
    const auto user = co_await alive(this, m_client.request<User::Personal>(request));
    mostRecentSIWARequest.reset();
    enter(user);
}

void Session::signOut()
{
    setProblem({});
    end();
}

// For all who wait for the same flow.
static QCoro::Task<> joined(std::shared_ptr<QCoro::Task<>> flow)
{
    co_await *flow;
}

QCoro::Task<> Session::refreshUser()
{
    ++m_asked; // what is on its way may know less than who asks now
    return renewToken();
}

QCoro::Task<> Session::renewToken()
{
    if (!m_renewal || m_renewal->isReady())
        m_renewal = std::make_shared<QCoro::Task<>>(renew());
    return joined(m_renewal);
}

QCoro::Task<> Session::renew()
{
    const Hardware device = co_await alive(this, m_device.currentHardware());
    const Request renewal =
        Request::get("/v1/auth/token").header("qws-hardware", toJson(device)).renewsToken();
    const int asked = m_asked;
    std::optional<User::Personal> user;
    try {
        user = co_await alive(this, m_client.request<User::Personal>(renewal));
    } catch (const RequestError &error) {
        if (!error.isUnauthorized()) {
            renewLater();
            throw;
        }
        end();
        setProblem("Your session has ended. Please sign in again.");
        throw Cancelled();
    }
    m_pause = firstPause;

    if (user->token && *user->token != m_client.token()) {
        m_client.setToken(*user->token);
        launch(keepToken(), "storing of the token");
    }
    if (asked != m_asked)
        co_await renew();
    else if (m_state == SignedIn)
        setUser(user);
    else
        begin(*user);
}

void Session::renewLater()
{
    if (m_state != SignedIn)
        return;
    m_renewalMissed = true;
    m_clock.after(m_pause, this, [this, ticket = m_tries.next()] {
        if (m_tries.isCurrent(ticket))
            catchUp();
    });
    m_pause = std::min<std::chrono::seconds>(2 * m_pause, longestPause);
}

QCoro::Task<> Session::updateUser(UserChange change)
{
    m_change = std::make_shared<QCoro::Task<>>(sendChange(std::move(change), m_change));
    return joined(m_change);
}

QCoro::Task<> Session::sendChange(UserChange change, std::shared_ptr<QCoro::Task<>> earlier)
{
    const QString account = userId();
    const auto isOpen = [this, account] { return m_user && userId() == account; };
    if (earlier)
        co_await alive(this, problemOf(joined(std::move(earlier))));
    co_await alive(this, refreshUser()); // the service takes the record whole
    if (!isOpen())
        throw Cancelled(); // somebody else has signed in meanwhile

    User::Put update{.personal = *m_user, .password = {}};
    change(update.personal);
    auto writing = inBackground([update] { return Request::put("/v1/users").with(update).repeatable(); });
    const Request request = co_await alive(this, std::move(writing));
    if (!isOpen())
        throw Cancelled();
    setUser(co_await alive(this, m_client.request<User::Personal>(request)));
    launch(refreshUser(), "renewal after an update");
}

void Session::noteChange(const UserChange &change)
{
    if (!m_user)
        return;
    User::Personal user = *m_user;
    change(user);
    setUser(user);
    launch(refreshUser(), "renewal after a change");
}

QCoro::Task<> Session::deleteAccount()
{
    std::optional<RequestError> lost;
    try {
        co_await alive(this, m_client.send(Request::remove("/v1/users").needsToken()));
    } catch (const RequestError &error) {
        if (!error.isOutcomeUnknown())
            throw;
        lost = error;
    }
    if (lost) {
        const std::optional<bool> exists = co_await alive(this, accountExists());
        if (exists.value_or(true))
            throw exists ? RequestError::unanswered(QNetworkReply::RemoteHostClosedError) : *lost;
    }
    end();
}

// The service refuses the token of an account that is gone. Nothing when it doesn't answer.
QCoro::Task<std::optional<bool>> Session::accountExists()
{
    try {
        co_await m_client.send(Request::get("/v1/auth/token").renewsToken());
        co_return true;
    } catch (const RequestError &error) {
        if (error.isUnauthorized())
            co_return false;
    }
    co_return std::nullopt;
}

void Session::enter(const User::Personal &user)
{
    if (!m_client.token().isEmpty())
        end(); // also what is still being restored
    m_client.setToken(user.token.value_or(QString()));
    launch(keepToken(), "storing of the token");
    setProblem({});
    begin(user);
}

void Session::begin(const User::Personal &user)
{
    setUser(user);
    setState(SignedIn);
    emit began();
}

void Session::end()
{
    const bool wasOpen = m_state == SignedIn;
    m_renewalMissed = false;
    m_renewal.reset();
    m_pause = firstPause;
    m_client.endSession();
    mostRecentSIWARequest.reset();
    launch(keepToken(), "removal of the token");
    setUser(std::nullopt);
    setState(SignedOut);
    if (wasOpen)
        emit ended();
}

// Brings the keychain in line with the token in use, however quickly that changes.
QCoro::Task<> Session::keepToken()
{
    if (std::exchange(m_keepingToken, true))
        co_return;
    markStale();
    QString token;
    QString problem;
    do {
        token = m_client.token();
        problem.clear();
        try {
            auto change =
                token.isEmpty() ? m_keychain.remove(m_tokenPlace) : m_keychain.write(m_tokenPlace, token);
            co_await alive(this, std::move(change));
        } catch (const KeychainError &error) {
            problem = error.message();
        }
    } while (token != m_client.token());
    m_keepingToken = false;

    if (problem.isEmpty() && !SettingsStore::standard().flush())
        problem = "The settings could not be written.";
    if (problem.isEmpty())
        QFile::remove(staleMark());
    else if (!token.isEmpty())
        emit tokenNotKept(problem);
}

void Session::setUser(std::optional<User::Personal> user)
{
    if (user)
        user->token.reset();
    m_user = std::move(user);
    if (m_user) {
        storedUser.set(keepsake(*m_user));
    } else {
        storedUser.reset();
        SettingsStore::standard().forgetDamaged();
        SettingsStore::standard().flush(); // signed out on disk before anybody sees it
    }
    emit userChanged();
}

void Session::setState(State state)
{
    if (state == m_state)
        return;
    m_state = state;
    emit stateChanged();
    emit userChanged(); // what a user still needs counts only while signed in
}

void Session::setProblem(const QString &problem, bool canRetry)
{
    if (problem == m_problem && canRetry == m_canRetry)
        return;
    m_problem = problem;
    m_canRetry = canRetry;
    emit problemChanged();
}

QString Session::userId() const
{
    return m_user && m_user->id() ? idText(*m_user->id()) : QString();
}

QString Session::username() const
{
    return m_user ? m_user->global.micro.username.value_or(QString()) : QString();
}

QString Session::name() const
{
    return m_user ? m_user->global.micro.name.value_or(QString()) : QString();
}

QUrl Session::picture() const
{
    return m_user ? webAddressOrEmpty(m_user->global.micro.profilePicURL) : QUrl();
}

bool Session::needsUsername() const
{
    return m_state == SignedIn && username().isEmpty();
}

bool Session::needsTerms() const
{
    return m_state == SignedIn && !m_user->hasAcceptedTermsAndConditions;
}

bool Session::needsPrivacy() const
{
    return m_state == SignedIn && !m_user->hasAcceptedPrivacyPolicy;
}

} // namespace tindrel
