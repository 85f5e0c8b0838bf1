#pragma once

// What the account calls send and receive beside the user's own record.

#include "core/record.h"
#include "records/hardware.h"

namespace tindrel
{

// For whom a build is made.
enum class DebugLevel { development, internalBeta, publicBeta, production };
BOOST_DESCRIBE_ENUM(DebugLevel, development, internalBeta, publicBeta, production)

enum class AccessLevel { internal, confidential, restricted };
BOOST_DESCRIBE_ENUM(AccessLevel, internal, confidential, restricted)

struct AuthPasswordCodeRequest {
    QString email;
    bool operator==(const AuthPasswordCodeRequest &) const = default;
};
BOOST_DESCRIBE_STRUCT(AuthPasswordCodeRequest, (), (email))

struct AuthPasswordResetRequest {
    QString email;
    QString code;
    QString newPassword;
    bool operator==(const AuthPasswordResetRequest &) const = default;
};
BOOST_DESCRIBE_STRUCT(AuthPasswordResetRequest, (), (email, code, newPassword))

// A legal document that the user accepts.
struct ComplianceResponse {
    QString pdfURL;
    QString webURL;
    QString title;
    QString effectiveDate; // as it is shown: "December 30, 2021"
    bool operator==(const ComplianceResponse &) const = default;

    // For a place that cannot wait for the service.
    static ComplianceResponse builtInTerms();
};
BOOST_DESCRIBE_STRUCT(ComplianceResponse, (), (pdfURL, webURL, title, effectiveDate))

// What Sign in with Apple hands over. Without its token it is remembered, because names and e-mail come only
// with a user's first sign-in.
struct SIWARequest {
    std::optional<QString> firstName;
    std::optional<QString> lastName;
    std::optional<QString> fullName;
    std::optional<QString> email;
    QString appleIdentityToken;
    std::optional<Hardware> hardware;
    bool operator==(const SIWARequest &) const = default;
};
BOOST_DESCRIBE_STRUCT(SIWARequest, (), (firstName, lastName, fullName, email, appleIdentityToken, hardware))

struct Credentials {
    QString username;
    QString password;
    bool operator==(const Credentials &) const = default;
};
BOOST_DESCRIBE_STRUCT(Credentials, (), (username, password))

// A build of the application that can be downloaded.
struct Binary {
    std::optional<QUuid> id;
    QString zipURL;
    QString version;
    QString releaseNotes;
    QString releaseDescription;
    std::optional<QDateTime> createdDate;
    std::optional<QDateTime> updatedDate;
    bool operator==(const Binary &) const = default;
};
BOOST_DESCRIBE_STRUCT(Binary, (),
                      (id, zipURL, version, releaseNotes, releaseDescription, createdDate, updatedDate))

} // namespace tindrel
