#pragma once

#include "records/user_micro.h"
#include "service/state.h"

namespace tindrel::service
{

// The account that a new service starts with, so that nobody has to register to look around.
inline constexpr auto sampleEmail = "ada@tindrel.example";
inline constexpr auto samplePassword = "moonlight";

// Accounts are objects of the collection "accounts"; the password is kept as a salted hash.
QString addAccount(State &state, const QString &email, const QString &password, QJsonObject fields = {});
bool hasPassword(const QJsonObject &account, const QString &password);
void setPassword(State &state, const QString &account, const QString &password);

// By which what this account publishes names its author.
User::Micro microOf(const State &state, const QString &account);

// Each sign-in gets a token of its own.
QString issueToken(State &state, const QString &account);
void revokeToken(State &state, const QString &token);
QString accountOf(const State &state, const QByteArray &authorization); // "Bearer …"; empty for a stranger

} // namespace tindrel::service
