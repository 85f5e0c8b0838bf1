#pragma once

#include "net/request_client.h"
#include "records/account.h"
#include "records/message.h"
#include "records/relationship.h"
#include "records/speech.h"
#include "records/user_micro.h"

namespace tindrel
{

enum class VerificationMode { phone, email };
BOOST_DESCRIBE_ENUM(VerificationMode, phone, email)

// The account calls that leave the session as it is. Each throws what went wrong.
class Account
{
public:
    explicit Account(RequestClient &client) : m_client(client) {}

    QCoro::Task<bool> isUsernameAvailable(QString username);
    QCoro::Task<bool> isEmailAvailable(QString email);

    QCoro::Task<> requestPasswordResetCode(QString email);
    QCoro::Task<> resetPassword(AuthPasswordResetRequest reset);
    QCoro::Task<> requestVerification(VerificationMode mode);
    QCoro::Task<> verify(QString code);

    QCoro::Task<ComplianceResponse> fetchTerms();
    QCoro::Task<ComplianceResponse> fetchPrivacy();
    QCoro::Task<> acceptTerms();
    QCoro::Task<> acceptPrivacy();

    QCoro::Task<> respondToMessage(MessageClientResponse response);
    QCoro::Task<> markMessageViewed(Message message);
    QCoro::Task<> setRelationship(User::Micro user, RelationshipStatus status);

    // Addresses of the recordings, one for each item.
    QCoro::Task<QStringList> synthesizeSpeech(Speech::Request request);

    // The newest build, when it is another one than this.
    QCoro::Task<std::optional<Binary>> checkForUpdate();

private:
    RequestClient &m_client;
};

} // namespace tindrel
