#include "services/account.h"

#include "core/id.h"

#include <QCoreApplication>

namespace tindrel
{

QCoro::Task<bool> Account::isUsernameAvailable(QString username)
{
    return m_client.request<bool>(
        Request::post("/v1/auth/isUsernameAvailable/{username}", {username.toLower()}).repeatable());
}

QCoro::Task<bool> Account::isEmailAvailable(QString email)
{
    return m_client.request<bool>(
        Request::post("/v1/auth/isEmailAvailable/{email}", {email.toLower()}).repeatable());
}

QCoro::Task<> Account::requestPasswordResetCode(QString email)
{
    return m_client.send(
        Request::post("/v1/auth/password/code").with(AuthPasswordCodeRequest{email}).withoutToken());
}

QCoro::Task<> Account::resetPassword(AuthPasswordResetRequest reset)
{
    return m_client.send(Request::post("/v1/auth/password/reset").with(reset).withoutToken());
}

QCoro::Task<> Account::requestVerification(VerificationMode mode)
{
    return m_client.send(Request::get("/v1/auth/requestverification/{mode}", {nameOf(mode)}).needsToken());
}

QCoro::Task<> Account::verify(QString code)
{
    return m_client.send(Request::get("/v1/auth/verify/{code}", {code}).needsToken());
}

QCoro::Task<ComplianceResponse> Account::fetchTerms()
{
    return m_client.request<ComplianceResponse>(Request::get("/v1/compliance/terms"));
}

QCoro::Task<ComplianceResponse> Account::fetchPrivacy()
{
    return m_client.request<ComplianceResponse>(Request::get("/v1/compliance/privacy"));
}

QCoro::Task<> Account::acceptTerms()
{
    return m_client.send(Request::post("/v1/compliance/terms"));
}

QCoro::Task<> Account::acceptPrivacy()
{
    return m_client.send(Request::post("/v1/compliance/privacy"));
}

QCoro::Task<> Account::respondToMessage(MessageClientResponse response)
{
    return m_client.send(Request::put("/v1/message").with(response));
}

QCoro::Task<> Account::markMessageViewed(Message message)
{
    if (!message.id)
        throw Error("Could not get message ID");
    const Request viewing = Request::put("/v1/message/{id}/view", {idText(*message.id)}).repeatable();
    co_await m_client.send(viewing);
}

QCoro::Task<> Account::setRelationship(User::Micro user, RelationshipStatus status)
{
    if (!user.id)
        throw Error("No ID");
    const Request change =
        Request::put("/v1/user/relationship/{id}", {idText(*user.id)}).with(status).repeatable();
    co_await m_client.send(change);
}

QCoro::Task<QStringList> Account::synthesizeSpeech(Speech::Request request)
{
    return m_client.request<QStringList>(
        Request::post("/speech/synthesize/").with(request).needsToken().repeatable());
}

QCoro::Task<std::optional<Binary>> Account::checkForUpdate()
{
    const auto newest = co_await m_client.request<Binary>(Request::get("/v1/binaries/macos"));
    if (newest.version == QCoreApplication::applicationVersion())
        co_return std::nullopt;
    co_return newest;
}

} // namespace tindrel
