#include "service/paths.h"

#include "records/account.h"
#include "records/device.h"
#include "records/message.h"
#include "service/accounts.h"
#include "service/profiles.h"

#include <QRandomGenerator>

namespace tindrel::service
{

// The codes that a real service would mail: people read them from the log.
static QString issueCode(State &state, const QString &account, const QString &purpose)
{
    const QString code = QString::number(QRandomGenerator::system()->bounded(100000, 1000000));
    state.put("codes", code, {{"account", account}, {"purpose", purpose}});
    const auto email = state.find("accounts", account).value_or(QJsonObject())["email"].toString();
    qInfo("Code for the %s of %s: %s", qPrintable(purpose), qPrintable(email), qPrintable(code));
    return code;
}

static QString redeemCode(State &state, const QString &code, const QString &purpose)
{
    const auto issued = state.find("codes", code);
    if (!issued || issued->value("purpose") != purpose)
        return {};
    state.remove("codes", code);
    return issued->value("account").toString();
}

static QString accountNamed(const State &state, const QString &name)
{
    if (name.isEmpty()) // as of accounts that have no username yet
        return {};
    const QString byEmail = state.idWhere("accounts", "email", name);
    return byEmail.isEmpty() ? state.idWhere("accounts", "username", name) : byEmail;
}

static void change(State &state, const QString &account, const QJsonObject &changes)
{
    QJsonObject fields = state.find("accounts", account).value_or(QJsonObject());
    for (auto field = changes.begin(); field != changes.end(); ++field)
        fields.insert(field.key(), field.value());
    state.put("accounts", account, fields);
}

static QList<Message> messagesFor(const Service &service, const QString &account)
{
    QList<Message> messages;
    for (const QJsonValue &entry : service.state().collection("messages")) {
        if (entry["account"] != account)
            continue;
        messages.append(decode<Message>(entry["message"]));
        complete(service, messages.last().imageURL);
    }
    std::ranges::sort(messages, std::greater(), &Message::createdDate);
    return messages;
}

static User::Personal personalOf(const Service &service, const QString &account)
{
    const QJsonObject fields = service.state().find("accounts", account).value_or(QJsonObject());
    User::Personal user;
    user.global = profileOf(service, account);
    user.email = fields["email"].toString();
    user.emailConfirmed = fields["emailConfirmed"].toBool();
    user.hasAcceptedTermsAndConditions = fields["terms"].toBool();
    user.hasAcceptedPrivacyPolicy = fields["privacy"].toBool();
    user.messages.emplace();
    user.messages->append(messagesFor(service, account));
    return user;
}

static Response openSession(Service &service, const QString &account)
{
    State &state = service.state();
    User::Personal user = personalOf(service, account);
    user.token = issueToken(state, account);
    return Response::json(user);
}

static Response login(Service &service, const Request &request)
{
    State &state = service.state();
    const QByteArray scheme = "Basic ";
    const QByteArray authorization = request.headers.value("authorization");
    if (!authorization.startsWith(scheme))
        return Response::refuse(401, "Expected a name and a password");
    request.read<Hardware>();
    const QString credential = QString::fromUtf8(QByteArray::fromBase64(authorization.mid(scheme.size())));
    const QString account = accountNamed(state, credential.section(':', 0, 0));
    const auto fields = state.find("accounts", account);
    if (!fields || !hasPassword(*fields, credential.section(':', 1)))
        return Response::refuse(401, "Wrong name or password");
    return openSession(service, account);
}

static Response registerUser(Service &service, const Request &request)
{
    State &state = service.state();
    const auto data = request.read<User::CreateData>();
    const QString username = data.username.value_or(QString()).toLower();
    if (!data.email.contains('@') || data.password.isEmpty() || !data.hardware)
        return Response::refuse(400, "An e-mail address, a password and the device are needed");
    if (!accountNamed(state, data.email.toLower()).isEmpty() || !accountNamed(state, username).isEmpty())
        return Response::refuse(409, "Taken");
    QJsonObject fields{{"name", data.name},
                       {"terms", data.hasAcceptedTermsAndConditions},
                       {"privacy", data.hasAcceptedPrivacyPolicy}};
    if (!username.isEmpty())
        fields.insert("username", username);
    return openSession(service, addAccount(state, data.email, data.password, fields));
}

static Response renew(Service &service, const Request &request)
{
    if (request.headers.contains("qws-hardware"))
        fromJson<Hardware>(request.headers.value("qws-hardware"));
    User::Personal user = personalOf(service, request.account);
    user.token = QString::fromUtf8(request.headers.value("authorization").mid(qstrlen("Bearer ")));
    return Response::json(user);
}

static Response updateUser(Service &service, const Request &request)
{
    State &state = service.state();
    const auto update = request.read<User::Put>();
    const User::Micro &micro = update.personal.global.micro;
    const QString username = micro.username.value_or(QString()).toLower();
    if (username.isEmpty())
        return Response::refuse(400, "A username is needed");
    const QString owner = state.idWhere("accounts", "username", username);
    if (!owner.isEmpty() && owner != request.account)
        return Response::refuse(409, "Taken");

    QJsonObject changes = encode(micro).toObject();
    changes.remove("id");
    changes.insert("username", username);
    changes.insert("name", micro.name.value_or(QString())); // without one it is gone
    if (update.personal.email)
        changes.insert("email", update.personal.email->toLower());
    change(state, request.account, changes);
    if (update.password)
        setPassword(state, request.account, *update.password);
    return Response::json(personalOf(service, request.account));
}

static Response deleteUser(State &state, const Request &request)
{
    state.remove("accounts", request.account);
    const QJsonObject tokens = state.collection("tokens");
    for (const QString &token : tokens.keys()) {
        if (tokens[token]["account"] == request.account)
            revokeToken(state, token);
    }
    return {};
}

static Response signInWithApple(Service &service, const Request &request)
{
    State &state = service.state();
    const auto apple = request.read<SIWARequest>();
    if (apple.appleIdentityToken.isEmpty())
        return Response::refuse(401, "The identity token is missing");
    QString account = state.idWhere("accounts", "appleIdentity", apple.appleIdentityToken);
    if (account.isEmpty()) {
        if (!apple.email)
            return Response::refuse(400, "The first sign-in needs an e-mail address");
        account = addAccount(state, *apple.email, apple.appleIdentityToken,
                             {{"appleIdentity", apple.appleIdentityToken},
                              {"name", apple.fullName.value_or(apple.firstName.value_or(QString()))}});
    }
    return openSession(service, account);
}

static void addSignInPaths(Service &service)
{
    State &state = service.state();
    const auto everyone = Access::everyone;
    service.on("POST", "/v1/auth/login", [&](const Request &r) { return login(service, r); }, everyone);
    service.on("POST", "/v1/users", [&](const Request &r) { return registerUser(service, r); }, everyone);
    service.on(
        "POST", "/v1/auth/siwa/redirect", [&](const Request &r) { return signInWithApple(service, r); },
        everyone);
    service.on("GET", "/v1/auth/token", [&](const Request &r) { return renew(service, r); });
    service.on("PUT", "/v1/users", [&](const Request &r) { return updateUser(service, r); });
    service.on("DELETE", "/v1/users", [&](const Request &r) { return deleteUser(state, r); });
}

static void addRecoveryPaths(Service &service)
{
    State &state = service.state();
    const auto isFree = [&state](const Request &request) {
        return Response::json(accountNamed(state, request.arguments.first()).isEmpty());
    };
    service.on("POST", "/v1/auth/isUsernameAvailable/*", isFree, Access::everyone);
    service.on("POST", "/v1/auth/isEmailAvailable/*", isFree, Access::everyone);
    service.on("GET", "/v1/auth/requestverification/*", [&](const Request &request) {
        issueCode(state, request.account, request.arguments.first());
        return Response();
    });
    service.on("GET", "/v1/auth/verify/*", [&](const Request &request) {
        if (redeemCode(state, request.arguments.first(), "email") != request.account)
            return Response::refuse(400, "This code is not valid");
        change(state, request.account, {{"emailConfirmed", true}});
        return Response();
    });
    service.on(
        "POST", "/v1/auth/password/code",
        [&](const Request &request) {
            const auto code = request.read<AuthPasswordCodeRequest>();
            const QString account = accountNamed(state, code.email.toLower());
            if (!account.isEmpty()) // a stranger learns nothing about who has an account
                issueCode(state, account, "password reset");
            return Response();
        },
        Access::everyone);
    service.on(
        "POST", "/v1/auth/password/reset",
        [&](const Request &request) {
            const auto reset = request.read<AuthPasswordResetRequest>();
            const QString account = accountNamed(state, reset.email.toLower());
            if (account.isEmpty() || redeemCode(state, reset.code, "password reset") != account)
                return Response::refuse(400, "This code is not valid");
            setPassword(state, account, reset.newPassword);
            return Response();
        },
        Access::everyone);
}

static void addCompliancePaths(Service &service)
{
    State &state = service.state();
    const std::pair<QString, QString> documents[] = {{"terms", "Terms and Conditions"},
                                                     {"privacy", "Privacy Policy"}};
    for (const auto &[name, title] : documents) {
        service.on(
            "GET", "/v1/compliance/" + name,
            [&service, name = name, title = title](const Request &) {
                return Response::json(ComplianceResponse{service.origin() + "/content/" + name + ".pdf",
                                                         service.origin() + "/website/" + name, title,
                                                         "December 30, 2021"});
            },
            Access::everyone);
        service.on("POST", "/v1/compliance/" + name, [&state, name = name](const Request &request) {
            change(state, request.account, {{name, true}});
            return Response();
        });
    }
}

// False for a message of somebody else.
static bool changeMessage(State &state, const QString &account, const QString &id,
                          const std::function<void(Message &)> &change)
{
    QJsonObject entry = state.find("messages", id).value_or(QJsonObject());
    if (entry["account"] != account)
        return false;
    auto message = decode<Message>(entry["message"]);
    change(message);
    entry.insert("message", encode(message));
    state.put("messages", id, entry);
    return true;
}

static void addInboxPaths(Service &service)
{
    State &state = service.state();
    service.on("PUT", "/v1/message/*/view", [&](const Request &request) {
        const bool isTheirs = changeMessage(state, request.account, request.arguments.first(),
                                            [](Message &message) { message.viewed = true; });
        if (!isTheirs)
            return Response::refuse(404, "No such message");
        return Response();
    });
    service.on("PUT", "/v1/message", [&](const Request &request) {
        const auto answer = request.read<MessageClientResponse>();
        const bool isTheirs = changeMessage(state, request.account, idText(answer.messageID),
                                            [](Message &message) { message.actions.clear(); });
        if (!isTheirs)
            return Response::refuse(404, "No such message");
        return Response::json(MessageServerResponse{answer.messageID, answer.action, answer.type});
    });
    service.on("PUT", "/v1/user/relationship/*", [&](const Request &request) {
        const auto status = request.read<RelationshipStatus>();
        state.put("relationships", request.account + ' ' + request.arguments.first(),
                  {{"status", nameOf(status)}});
        return Response();
    });
}

static void addDevicePaths(Service &service)
{
    State &state = service.state();
    service.on("PUT", "/v1/notify/update", [&](const Request &request) {
        const auto put = request.read<AuthDevicePut>();
        const AuthDeviceGlobal device{.channels = put.channels.value_or(QList<QString>{"news"}),
                                      .id = put.id.value_or(QUuid::createUuid()),
                                      .osVersion = put.osVersion,
                                      .pushToken = put.pushToken,
                                      .system = put.system,
                                      .user = microOf(state, request.account)};
        state.put("devices", device.id->toString(), encode(device).toObject());
        return Response::json(device);
    });
    service.on(
        "GET", "/v1/binaries/macos",
        [&](const Request &) {
            return Response::json(Binary{.id = {},
                                         .zipURL = service.origin() + "/content/tindrel.zip",
                                         .version = "0.1.0",
                                         .releaseNotes = "",
                                         .releaseDescription = "",
                                         .createdDate = {},
                                         .updatedDate = {}});
        },
        Access::everyone);
}

// Whoever doesn't greet with a valid token is shown out.
static void keepHeartbeat(Service &service, QWebSocket *socket)
{
    readFrames(socket, [&service, socket](const QByteArray &frame) {
        const QJsonValue event = parseJson(frame);
        const QString token = event["authenticate"]["token"].toString();
        if (token.isEmpty())
            return;
        if (accountOf(service.state(), "Bearer " + token.toUtf8()).isEmpty())
            socket->close(QWebSocketProtocol::CloseCodePolicyViolated);
        else
            socket->sendBinaryMessage(R"({"connected":{}})");
    });
}

void addAccountPaths(Service &service)
{
    addSignInPaths(service);
    addRecoveryPaths(service);
    addCompliancePaths(service);
    addInboxPaths(service);
    addDevicePaths(service);
    service.onSocket("/v1/heartbeat", [&service](QWebSocket *socket) { keepHeartbeat(service, socket); });
}

} // namespace tindrel::service
