/*
 * Runs a complete Network against a local service and checks what a Session does to its state, the
 * stored settings, the keychain and the requests that leave. The fixture's start() replaces the
 * Network while the service and the files on disk stay, so a restore() after it finds what the
 * earlier run left behind. Tests drive a task through outcome(), which waits for it and hands on
 * its result or its exception. Faults and delays are injected for a path before the call that
 * shall meet them, and settle() gives work that no task waits for its time before the result is
 * looked at.
 */
#include "services/network.h"

#include "core/id.h"
#include "core/paths.h"
#include "service/fresh_service.h"
#include "support/full_disk.h"
#include "support/main_thread_watch.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QDirIterator>
#include <QSignalSpy>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;
using tests::outcome;

// Global because the message handler is a plain function pointer, and a lambda that captured the
// fixture could not become one.
QByteArray written; // all log lines of a test

struct Sessions : testing::Test {
    Sessions()
    {
        written.clear();
        // Installed before start(), so that lines logged while the first Network is built are
        // collected too.
        previous =
            qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &, const QString &line) {
                written += line.toUtf8() + '\n';
                // The handler replaces Qt's own output, and Qt aborts once a fatal message was
                // handled: without this print the reason would be lost with the process.
                if (type == QtFatalMsg)
                    std::fprintf(stderr, "%s\n", qPrintable(line));
            });
        start();
    }
    ~Sessions() override
    {
        // Signs out while Network and service are both alive. The old handler returns after
        // settle(), so what the ending session logs still lands in `written`.
        network->session.signOut();
        settle();
        qInstallMessageHandler(previous);
    }

    // Also what a restart of the application does.
    void start()
    {
        // Work begun by the old Network, such as keeping a token, ends before its objects go. In
        // the first call `network` is still null and reset() does nothing.
        settle();
        // Assigning alone would build the new Network before destroying the old one, and two would
        // share the same files for a moment.
        network.reset();
        network = std::make_unique<Network>();
    }

    // What runs beside a flow, such as writing to the keychain, gets its time.
    void settle() { QTest::qWait(200); }

    // Refers into the current Network: start() leaves earlier references and signal spies without
    // their session, so ask again after it.
    Session &session() { return network->session; }

    // Searches from the newest request back, so the latest one to `path` counts. An empty result
    // means it went without the header, "not sent" that there was no such request.
    QByteArray authorizationOf(const QString &path)
    {
        for (auto request = service->received().crbegin(); request != service->received().crend();
             ++request) {
            if (request->path == path)
                return request->headers["authorization"];
        }
        return "not sent";
    }

    static Session::UserChange named(const QString &name)
    {
        // Captures the name by value, because the change may run after the caller's string is
        // gone.
        return [name](User::Personal &user) { user.global.micro.name = name; };
    }

    // Reads the service's own record, past the Session. The account has to exist, since the result
    // of find() is dereferenced unchecked.
    QJsonObject account() { return *service->state().find("accounts", service.sampleAccount()); }
    void changeElsewhere(const QString &field, const QString &text) // on another device
    {
        // Writes the whole record back with one field replaced. No request is involved, so the
        // Session learns of it only with its next fetch.
        QJsonObject changed = account();
        changed.insert(field, text);
        service->state().put("accounts", service.sampleAccount(), changed);
    }

    User::CreateData newUser()
    {
        // The capitals matter: the tests expect this user to be known as "newuser" afterwards.
        return {.username = "NewUser",
                .email = "new@tindrel.example",
                .name = "New User",
                .password = "PassWord",
                .hasAcceptedTermsAndConditions = true,
                .hasAcceptedPrivacyPolicy = true};
    }

    QtMessageHandler previous;
    // Declared before `network`, so it is destroyed after it and the Network has its service to
    // the end.
    service::FreshService service;
    std::unique_ptr<Network> network;
};

QByteArray everythingIn(const QString &folder)
{
    QByteArray all;
    QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        QFile file(files.next());
        // A file that cannot be opened adds nothing, and a missing folder gives an empty result.
        // Callers that look for an absence should first make sure that something was read.
        if (file.open(QIODevice::ReadOnly))
            all += file.readAll();
    }
    return all;
}

} // namespace

TEST_F(Sessions, LastForOneRunWithoutAKeychain)
{
    tests::usePrivateBus();
    outcome(session().restore());
    EXPECT_EQ(session().state(), Session::SignedOut);
    EXPECT_TRUE(session().problem().isEmpty());

    QSignalSpy notKept(&session(), &Session::tokenNotKept);
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    EXPECT_EQ(session().state(), Session::SignedIn);
    // wait() counts only signals that arrive after its call, so this also shows that signIn() does
    // not wait for the keychain to fail.
    EXPECT_TRUE(notKept.wait());
    const QByteArray token = network->client.token().toUtf8();
    // An empty token would be found in any text, and the search at the end would then fail for the
    // wrong reason.
    EXPECT_FALSE(token.isEmpty());

    start();
    outcome(session().restore());
    EXPECT_EQ(session().state(), Session::SignedOut);
    EXPECT_FALSE(everythingIn(paths::state()).contains(token));
}

TEST_F(Sessions, GoFromRegistrationToAnotherAccount)
{
    tests::useKeychain();
    outcome(session().signUp(newUser()));
    const QByteArray first = network->client.token().toUtf8();
    EXPECT_EQ(session().username(), "newuser");
    // The request was sent, but without a header: registering needs no token.
    EXPECT_EQ(authorizationOf("/v1/users"), "");

    start();
    EXPECT_EQ(session().username(), "newuser") << "the user is stored";
    EXPECT_FALSE(session().user()->token);
    outcome(session().restore());
    EXPECT_EQ(session().state(), Session::SignedIn);
    // `first` was read before the restart, so the header shows that the new run got the same token
    // back from the keychain.
    EXPECT_EQ(authorizationOf("/v1/auth/token"), "Bearer " + first);

    session().signOut();
    EXPECT_FALSE(session().user());
    EXPECT_THROW(outcome(session().refreshUser()), NotSignedIn);

    outcome(session().signIn("NewUser", "PassWord"));
    EXPECT_EQ(authorizationOf("/v1/auth/login"), "Basic bmT3pPCpaenMJKQxQ02zDQ==");
    session().signOut();

    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    outcome(session().refreshUser());
    // Read after the refresh, yet equal to what the refresh sent: this renewal left the token as
    // it was.
    const QByteArray second = network->client.token().toUtf8();
    EXPECT_EQ(authorizationOf("/v1/auth/token"), "Bearer " + second);
    EXPECT_NE(first, second);

    start();
    outcome(session().restore());
    EXPECT_EQ(session().username(), "ada");
    EXPECT_EQ(network->client.token().toUtf8(), second);

    // Settings may still be waiting in memory. They have to be on disk before the folders are
    // searched.
    SettingsStore::standard().flush();
    const QByteArray traces = written + everythingIn(qEnvironmentVariable("XDG_DATA_HOME")) +
                              everythingIn(qEnvironmentVariable("XDG_CONFIG_HOME"));
    EXPECT_FALSE(traces.isEmpty());
    // The last entry is the value of the login header above without its trailing padding, so it is
    // also found where the padding was dropped.
    for (const QByteArray &secret :
         {first, second, QByteArray("PassWord"), QByteArray("bmT3pPCpaenMJKQxQ02zDQ")})
        EXPECT_FALSE(traces.contains(secret));
}

TEST_F(Sessions, StayOpenWithoutTheService)
{
    tests::useKeychain();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    for (const int status : {500, 503}) {
        // Fails one request only. The restore() below uses it up, and the renewal that catchUp()
        // starts is answered normally.
        service->inject("/v1/auth/token", {.status = status, .times = 1});
        start();
        outcome(session().restore());
        EXPECT_EQ(session().state(), Session::SignedIn) << status;
        // Made after restore(), so the signal it waits for comes from the renewal that was made up
        // for.
        QSignalSpy renewed(&session(), &Session::userChanged);
        session().catchUp();
        EXPECT_TRUE(renewed.wait());
    }

    service->inject("/v1/auth/token", {.status = 401, .times = 1});
    start();
    outcome(session().restore());
    EXPECT_EQ(session().state(), Session::SignedOut);
    EXPECT_EQ(session().problem(), "Your session has ended. Please sign in again.");
    // The single 401 is used up, so a token left in the keychain would meet a service that answers
    // normally again. Ending signed out shows that it was removed.
    start();
    outcome(session().restore());
    EXPECT_EQ(session().state(), Session::SignedOut) << "the refused token is gone";
}

TEST_F(Sessions, RenewATokenOnceForAllWhoNeedIt)
{
    tests::useKeychain();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    // Lets requests that the sign-in may still have under way arrive before the count is taken.
    settle();
    const auto renewals = [this] {
        return std::ranges::count(service->received(), "/v1/auth/token", &service::Request::path);
    };
    const auto before = renewals();
    const QStringList lists{"/v1/dream/images", "/v1/escape/videos", "/v1/escape/360/pinned"};
    std::vector<QCoro::Task<>> loading;
    for (const QString &list : lists) {
        service->inject(list, {.status = 401, .times = 1});
        // All three requests start before one is waited for, so their refusals overlap. Each is
        // refused once and must then succeed, or outcome() would throw: three 401 answers, one
        // renewal, three repeated requests.
        loading.push_back(network->client.send(Request::get(list)));
    }
    for (auto &list : loading)
        outcome(std::move(list));
    EXPECT_EQ(renewals() - before, 1);

    service->inject(lists.first(), {.status = 403, .times = 1});
    EXPECT_THROW(outcome(network->client.send(Request::get(lists.first()))), RequestError);
    EXPECT_EQ(session().state(), Session::SignedIn) << "a forbidden action signs nobody out";
}

TEST_F(Sessions, KnowWhatBecameOfACallWhoseAnswerIsLost)
{
    tests::useKeychain();
    // The connection breaks once, so signUp() gets no answer although the account was made. It has
    // to find that out and end signed in, not throw.
    service->inject("/v1/users", {.cutOff = true, .times = 1});
    outcome(session().signUp(newUser()));
    EXPECT_EQ(session().username(), "newuser");

    // The same path serves the deletion. Its lost answer must count as done too, with no problem
    // left to show.
    service->inject("/v1/users", {.cutOff = true, .times = 1});
    outcome(session().deleteAccount());
    EXPECT_EQ(session().state(), Session::SignedOut);
    EXPECT_EQ(session().problem(), "");
}

TEST_F(Sessions, AreOverOnDiskAsSoonAsTheyAreInTheWindow)
{
    tests::useKeychain();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    settle();
    // Stands for a damaged value put aside under a longer key, as the copied file below does for
    // damaged settings. Both hold personal data that has to go with the user.
    SettingsStore::standard().setValue("user2.damaged", "Ada");
    SettingsStore::standard().flush();
    const QString settings = paths::state() + "/settings.json";
    QFile::copy(settings, settings + ".damaged");
    EXPECT_EQ(QFile::permissions(settings) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
    // Context of the connection: it is destroyed when the test body ends, so the sign-out in the
    // fixture's destructor does not run these checks again.
    const QObject untilThen;
    QObject::connect(&session(), &Session::userChanged, &untilThen, [&] {
        // A second store reads the file itself, as the standard one might already show in memory
        // what is not yet written.
        const SettingsStore stored(settings); // what a restart would find
        EXPECT_TRUE(stored.value("user2").isUndefined());
        EXPECT_TRUE(stored.value("user2.damaged").isUndefined());
        EXPECT_FALSE(QFile::exists(settings + ".damaged"));
        EXPECT_TRUE(QFile::exists(paths::state() + "/session-is-stale"));
    });
    session().signOut();
}

TEST_F(Sessions, AreOverAlsoOnAFullDisk)
{
    tests::useKeychain();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    settle();
    const Keychain::Place place{network->endpoints.api.authority(), "app.tindrel.authToken"};
    const QString token = network->client.token();
    const QJsonValue user = SettingsStore::standard().value("user2");
    {
        // The disk is full just for this block, which covers the sign-out and what it leaves
        // running. The writes below need room again.
        const tests::FullDisk disk(0);
        session().signOut();
        settle();
    }
    // Puts token and user back as if neither removal had worked. The next run must still refuse to
    // go on with them, and remove the token.
    outcome(network->keychain.write(place, token)); // both stayed on the disk
    SettingsStore::standard().setValue("user2", user);

    start();
    outcome(session().restore());
    EXPECT_EQ(session().state(), Session::SignedOut);
    EXPECT_FALSE(session().user());
    EXPECT_FALSE(outcome(network->keychain.read(place)));
}

TEST_F(Sessions, DropLateAnswers)
{
    tests::useKeychain();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    service->inject("/v1/auth/token", {.delay = 200ms, .times = 1});
    auto refresh = session().refreshUser();
    // By now the request is under way. The sign-out comes at about 50 ms, the answer is due at 200
    // ms, and the second wait lasts until about 350 ms, so a late answer would have shown itself.
    QTest::qWait(50);
    session().signOut();
    EXPECT_THROW(outcome(std::move(refresh)), Cancelled);
    QTest::qWait(300);
    EXPECT_EQ(session().state(), Session::SignedOut);
    EXPECT_FALSE(session().user());
}

TEST_F(Sessions, BelongToWhoSignedInLast)
{
    tests::useKeychain();
    service::addAccount(service->state(), "grace@tindrel.example", "moonlight", {{"username", "grace"}});
    // The first round answers the old token's renewal with a refusal, the second with a normal
    // answer. Neither may end or replace the session that began meanwhile.
    for (const std::optional<int> lateAnswer : {std::optional(401), std::optional<int>()}) {
        outcome(session().signIn(service::sampleEmail, service::samplePassword));
        start();
        SettingsStore::standard().setValue("user2",
                                           QJsonValue::Undefined); // nobody goes on without the service
        start();
        service->inject("/v1/auth/token", {.delay = 500ms, .status = lateAnswer, .times = 1});
        auto restoring = session().restore();
        // The new sign-in must overtake a renewal that has really left, not one still reading the
        // keychain.
        ASSERT_TRUE(QTest::qWaitFor([&] { return service->received().last().path == "/v1/auth/token"; }));
        outcome(session().signIn("grace@tindrel.example", "moonlight"));
        outcome(std::move(restoring));
        // Longer than the injected 500 ms, so the old answer has come in before the checks.
        QTest::qWait(600);
        EXPECT_EQ(session().username(), "grace");
        EXPECT_EQ(session().problem(), "");
        outcome(session().refreshUser());
        EXPECT_EQ(session().username(), "grace");
    }
}

TEST_F(Sessions, LayEachChangeOverThoseOfOtherDevices)
{
    tests::useKeychain();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    changeElsewhere("websiteURL", "https://ada.example");
    auto first = session().updateUser(named("Countess"));
    // Started while the first change is still open. Were both laid over the same fetched user, the
    // later save would bring back the old name.
    auto second = session().updateUser(
        [](User::Personal &user) { user.global.micro.profilePicURL = "https://ada.example/new.png"; });
    outcome(std::move(first));
    outcome(std::move(second));
    EXPECT_EQ(account()["name"], "Countess");
    EXPECT_EQ(account()["profilePicURL"], "https://ada.example/new.png");
    EXPECT_EQ(account()["websiteURL"], "https://ada.example");
}

TEST_F(Sessions, TakeNoRenewalForNewestThatLeftBefore)
{
    tests::useKeychain();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    settle();
    service->inject("/v1/auth/token", {.delay = 300ms, .times = 1});
    auto early = session().refreshUser();
    ASSERT_TRUE(QTest::qWaitFor([&] { return service->received().last().path == "/v1/auth/token"; }));
    changeElsewhere("name", "Countess");
    // Asked after the name changed, so it may not share the renewal already under way, whose
    // answer could predate the change.
    outcome(session().refreshUser());
    EXPECT_EQ(session().name(), "Countess");
    // The delayed answer arrives last and must not put the old name back.
    outcome(std::move(early));
    EXPECT_EQ(session().name(), "Countess");
}

TEST_F(Sessions, KeepTheNewestToken)
{
    tests::useKeychain();
    const service::FreshService renewing([](service::Service &peer) {
        peer.on(
            "GET", "/v1/auth/token",
            [](const service::Request &) {
                // This token is made up here, so the path is open to everyone: the restore() at
                // the end sends it as its bearer.
                return service::Response::json(User::Personal{.token = "renewed", .global = {}});
            },
            service::Access::everyone);
    });
    // A new Network is needed to talk to the service just made; the one from the fixture's
    // constructor was set up before it.
    start();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    outcome(session().refreshUser());
    EXPECT_EQ(network->client.token(), "renewed");
    start();
    outcome(session().restore());
    EXPECT_EQ(renewing.service.received().last().headers["authorization"], "Bearer renewed");
}

TEST_F(Sessions, LeaveTheUserAsItWasAfterAFailure)
{
    tests::useKeychain();
    EXPECT_THROW(outcome(session().signIn(service::sampleEmail, "wrong")), RequestError);
    // No restore() has run, and a refused sign-in leaves the state where it was instead of moving
    // it to SignedOut.
    EXPECT_EQ(session().state(), Session::Restoring);
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    const auto before = session().user();
    const auto change = named("Countess");
    service->inject("/v1/users", {.status = 500, .times = 1});
    EXPECT_THROW(outcome(session().updateUser(change)), RequestError);
    EXPECT_EQ(session().user(), before);
    outcome(session().updateUser(change));
    EXPECT_EQ(session().name(), "Countess");

    service->inject("/v1/users", {.status = 500, .times = 1});
    EXPECT_THROW(outcome(session().deleteAccount()), RequestError);
    EXPECT_EQ(session().state(), Session::SignedIn);
    outcome(session().deleteAccount());
    EXPECT_EQ(session().state(), Session::SignedOut);
    // The refusal shows that the account is gone at the service, not just the session here.
    EXPECT_THROW(outcome(session().signIn(service::sampleEmail, service::samplePassword)), RequestError);
}

TEST_F(Sessions, SaveTheWholeUserAlsoRightAfterARestart)
{
    tests::useKeychain();
    service::FreshService full([](service::Service &peer) {
        peer.on("GET", "/v1/auth/token", [](const service::Request &request) {
            User::Personal user;
            user.global.micro.id = QUuid(request.account);
            user.global.photos = QList<Photo::Global>(1);
            return service::Response::json(user);
        });
    });
    start();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    start();
    // Makes restore() go on with the stored user alone. The failure is then used up, so
    // updateUser() can fetch the full one.
    full->inject("/v1/auth/token", {.status = 500, .times = 1});
    outcome(session().restore());
    ASSERT_EQ(session().state(), Session::SignedIn);
    outcome(session().updateUser([](User::Personal &user) { user.global.micro.username = "ada"; }));

    QList<service::Request> saved = full->received();
    saved.removeIf([](const service::Request &request) { return request.path != "/v1/users"; });
    ASSERT_FALSE(saved.isEmpty());
    // The service answers with one photo, and the first save has to send that one back. A save
    // built from less would show a different count.
    EXPECT_EQ(fromJson<User::Put>(saved.first().body).personal.global.photos.size(), 1);
}

TEST_F(Sessions, RememberAppleNamesUntilTheyServed)
{
    tests::useKeychain();
    EXPECT_THROW(outcome(session().signInWithApple({}, {}, {}, {}, {})), Error);
    // The byte 0xff never occurs in UTF-8, so this identity token cannot be turned into text.
    EXPECT_THROW(outcome(session().signInWithApple("\xff", {}, {}, {}, {})), Error);

    service->inject("/v1/auth/siwa/redirect", {.status = 500, .times = 1});
    EXPECT_THROW(outcome(session().signInWithApple("identity", "a@apple.example", {}, "Grace", {})),
                 RequestError);
    // Brings neither email nor name, so both must come from the failed attempt before it.
    outcome(session().signInWithApple("identity", {}, {}, {}, {}));
    EXPECT_EQ(session().user()->email, "a@apple.example");
    EXPECT_EQ(session().name(), "Grace");

    session().signOut();
    EXPECT_THROW(outcome(session().signInWithApple("another", {}, {}, {}, {})), RequestError)
        << "the next user inherits nothing";
}

TEST_F(Sessions, TakeUsersWithLongHistoriesLightly)
{
    User::Personal prolific{.token = "renewed", .global = {}};
    prolific.global.photos = QList<Photo::Global>(10'000);
    // Serialized once, before the watch starts, so the cost of making the answer is not measured.
    // It outlives the service whose replies refer to it.
    const QByteArray answer = toJson(prolific);
    const service::FreshService large([&](service::Service &peer) {
        const auto reply = [&](const service::Request &) { return service::Response{200, answer}; };
        peer.on("GET", "/v1/auth/token", reply, service::Access::everyone);
        peer.on("PUT", "/v1/users", reply, service::Access::everyone);
    });
    start();
    // Stands in for a sign-in: refreshUser() needs a token to send, and the handlers above answer
    // whoever asks.
    network->client.setToken("token");
    const tests::MainThreadWatch watch;
    outcome(session().refreshUser());
    // Still under the watch, so work that goes on after the refresh counts as well.
    settle();
    EXPECT_EQ(session().user()->global.photos.size(), 10'000);
    outcome(session().updateUser(named("Countess")));
    settle();
    EXPECT_LT(watch.longest(), 50ms);
}

TEST_F(Sessions, SayWhenTheKeychainIsLocked)
{
    tests::useKeychain();
    outcome(session().signIn(service::sampleEmail, service::samplePassword));
    // The token has to be in the keychain before it is locked, or restore() would have nothing to
    // be kept from.
    settle();
    tests::lockKeychain();
    start();
    outcome(session().restore());
    EXPECT_EQ(session().state(), Session::SignedOut);
    EXPECT_EQ(session().problem(),
              "Your sign-in could not be read. The keychain is locked. Unlock it and try again.");
    EXPECT_TRUE(session().canRetry());
    EXPECT_TRUE(session().user()) << "nothing is forgotten";

    // Asked twice with the keychain locked: the device must not get a new identifier with each
    // call.
    const QUuid device = outcome(network->device.currentHardware()).deviceIdentifier;
    EXPECT_EQ(outcome(network->device.currentHardware()).deviceIdentifier, device);

    QSignalSpy notKept(&session(), &Session::tokenNotKept);
    outcome(session().signUp(newUser()));
    EXPECT_TRUE(notKept.wait());
    // The stored user is now the new one, while the keychain still holds the token of the first.
    // Going on would pair one user with the other's token.
    start();
    outcome(session().restore());
    EXPECT_EQ(session().state(), Session::SignedOut) << "the token in the keychain is somebody else's";
}

} // namespace tindrel
