/*
 * Holds the account records in layers: User::Micro names a user, Global adds the public work to
 * it, and Personal wraps Global with contact data, consent and messages for the signed-in user.
 * CreateData is the separate form for registering, and Put sends a whole Personal with an optional
 * new password. What travels is what the description macros list, so the id methods and static
 * constants stay out of the JSON, and a new field needs an entry there.
 */
#pragma once

#include "records/hardware.h"
#include "records/message.h"
#include "records/photo.h"
#include "records/relationship.h"
#include "records/series.h"
#include "records/user_micro.h"
#include "records/video.h"

namespace tindrel
{

enum class UserRole { og, creator, verified };
BOOST_DESCRIBE_ENUM(UserRole, og, creator, verified)

QString titleOf(UserRole role);

namespace User
{

// The public profile.
struct Global {
    std::optional<RelationshipStatus> relationship;
    Micro micro;
    std::optional<QDateTime> createdDate;
    // In these lists an element that cannot be read is set aside and written back, so size()
    // counts only the good ones.
    TolerantList<Video::Global> videos;
    TolerantList<Photo::Global> photos;
    TolerantList<Photo::Collection> photoCollections;
    TolerantList<Series::Global> series;
    std::optional<qint64> aiArtCount;
    std::optional<qint64> aiVideoCount;
    std::optional<qint64> rawVideoCount;
    std::optional<qint64> rawPhotoCount;
    bool operator==(const Global &) const = default;

    std::optional<QUuid> id() const { return micro.id; }
    qint64 totalPhotoCount() const; // those in collections count again
};
BOOST_DESCRIBE_STRUCT(Global, (),
                      (relationship, micro, createdDate, videos, photos, photoCollections, series, aiArtCount,
                       aiVideoCount, rawVideoCount, rawPhotoCount))

// The signed-in user's own record. Only the keychain may keep its `token`.
struct Personal {
    std::optional<bool> emailConfirmed;
    std::optional<QString> phone;
    std::optional<bool> phoneConfirmed;
    // No list at all is kept apart from an empty one here; unviewedMessageCount gives 0 for both.
    std::optional<TolerantList<Message>> messages;
    bool hasAcceptedTermsAndConditions = false;
    bool hasAcceptedPrivacyPolicy = false;
    std::optional<QString> email;
    std::optional<QString> token;
    Global global;
    std::optional<Hardware> hardware;
    bool operator==(const Personal &) const = default;

    std::optional<QUuid> id() const { return global.micro.id; }
    qsizetype unviewedMessageCount() const;
};
BOOST_DESCRIBE_STRUCT(Personal, (),
                      (emailConfirmed, phone, phoneConfirmed, messages, hasAcceptedTermsAndConditions,
                       hasAcceptedPrivacyPolicy, email, token, global, hardware))

// Registration.
struct CreateData {
    // Starts as an empty text and not as nothing, so the key is written even when the name stays
    // blank; an empty optional would drop it.
    std::optional<QString> username = "";
    QString email;
    QString name;
    QString firstName;
    QString lastName;
    QString password;
    bool hasAcceptedTermsAndConditions = false;
    bool hasAcceptedPrivacyPolicy = false;
    std::optional<Hardware> hardware;
    bool operator==(const CreateData &) const = default;

    static constexpr bool collectsUsername = true;
    static constexpr bool collectsFirstAndLastName = false;
};
BOOST_DESCRIBE_STRUCT(CreateData, (),
                      (username, email, name, firstName, lastName, password, hasAcceptedTermsAndConditions,
                       hasAcceptedPrivacyPolicy, hardware))

// A change of the profile, and of the password where one is given.
struct Put {
    Personal personal;
    // Without a password the key is left out of the JSON.
    std::optional<QString> password;
    bool operator==(const Put &) const = default;
};
BOOST_DESCRIBE_STRUCT(Put, (), (personal, password))

} // namespace User
} // namespace tindrel
