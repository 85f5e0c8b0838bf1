#include "service/accounts.h"

#include <QPasswordDigestor>
#include <QUuid>

namespace tindrel::service
{

static QString newId()
{
    return idText(QUuid::createUuid());
}

static QString hashOf(const QString &password, const QString &salt)
{
    return QPasswordDigestor::deriveKeyPbkdf2(QCryptographicHash::Sha256, password.toUtf8(), salt.toUtf8(),
                                              1000, 32)
        .toHex();
}

QString addAccount(State &state, const QString &email, const QString &password, QJsonObject fields)
{
    const QString id = newId();
    fields.insert("id", id);
    fields.insert("email", email.toLower());
    state.put("accounts", id, fields);
    setPassword(state, id, password);
    return id;
}

bool hasPassword(const QJsonObject &account, const QString &password)
{
    return account["password"].toString() == hashOf(password, account["salt"].toString());
}

void setPassword(State &state, const QString &account, const QString &password)
{
    QJsonObject fields = state.find("accounts", account).value_or(QJsonObject());
    const QString salt = newId();
    fields.insert("salt", salt);
    fields.insert("password", hashOf(password, salt));
    state.put("accounts", account, fields);
}

User::Micro microOf(const State &state, const QString &account)
{
    return decode<User::Micro>(state.find("accounts", account).value_or(QJsonObject()));
}

QString issueToken(State &state, const QString &account)
{
    const QString token = newId();
    state.put("tokens", token, {{"account", account}});
    return token;
}

void revokeToken(State &state, const QString &token)
{
    state.remove("tokens", token);
}

QString accountOf(const State &state, const QByteArray &authorization)
{
    const QByteArray scheme = "Bearer ";
    if (!authorization.startsWith(scheme))
        return {};
    const auto token = state.find("tokens", QString::fromUtf8(authorization.mid(scheme.size())));
    return token ? token->value("account").toString() : QString();
}

} // namespace tindrel::service
