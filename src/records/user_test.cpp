#include "records/user.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

const QByteArray photo = R"({"creator":{},"imageURL":"i","thumbnailURL":"t","meta":{},"published":true})";

QByteArray profile(const QByteArray &photos, const QByteArray &collections = "[]")
{
    return R"({"micro":{"username":"ada"},"videos":[],"series":[],"photoCollections":)" + collections +
           R"(,"photos":)" + photos + "}";
}

QJsonValue json(const QByteArray &text)
{
    return parseJson(text);
}

} // namespace

TEST(User, PersonalRecordSurvivesTheRoundTrip)
{
    const QByteArray text = R"({
        "emailConfirmed":false,"messages":[],"hasAcceptedTermsAndConditions":true,"hasAcceptedPrivacyPolicy":false,
        "email":"ada@example.org","token":"secret","hardware":{"platform":"other",
            "deviceIdentifier":"6F9619FF-8B86-D011-B42D-00C04FC964FF","cpuCores":8},
        "global":{"relationship":"following","createdDate":"2024-03-01T12:00:00Z","aiArtCount":3,
            "micro":{"id":"6F9619FF-8B86-D011-B42D-00C04FC964FF","username":"ada","name":"Ada"},
            "photos":[],"photoCollections":[],
            "videos":[{"createdDate":"2024-03-01T12:00:00Z","creator":{"name":"Ada"},"hlsURL":"h","thumbnailURL":"t",
                "initThumbnailURL":"i","durationSeconds":12.5,"views":7,"published":true,"isGenerative":false,
                "comments":[{"user":{},"message":"m","createdDate":"2024-03-01T12:00:00Z"}],
                "appreciations":[[],[{"appreciationType":"love","timestampSeconds":1}]]}],
            "series":[{"user":{},"micro":{"title":"s","thumbnail":{"emoji":"x"}},
                "media":[{"payload":{"photo":)" +
                            photo + R"(},"meta":{"season":2}}]}]}})";
    const auto user = fromJson<User::Personal>(text);
    EXPECT_EQ(user.id(), QUuid("6f9619ff-8b86-d011-b42d-00c04fc964ff"));
    EXPECT_EQ(user.emailConfirmed, false);
    EXPECT_EQ(user.global.relationship, RelationshipStatus::following);
    EXPECT_EQ(encode(user), json(text));
    EXPECT_EQ(fromJson<User::Personal>(toJson(user, DateForm::secondsSince2001), DateForm::secondsSince2001),
              user);
}

TEST(User, ABadElementOfAListIsKeptAsideAndSentBack)
{
    const QByteArray text = profile("[" + photo + R"(,{"later":1},)" + photo + "]");
    const auto user = fromJson<User::Global>(text);
    EXPECT_EQ(user.photos.size(), 2);
    EXPECT_EQ(encode(user), json(text));
}

TEST(User, PhotosInCollectionsCountToo)
{
    const QByteArray start = R"({"creator":{},"published":true,"photos":[)";
    const auto user =
        fromJson<User::Global>(profile("[" + photo + "," + photo + "," + photo + "]",
                                       "[" + start + photo + "," + photo + "]}," + start + "]}]"));
    EXPECT_EQ(user.totalPhotoCount(), 5);
}

TEST(User, MissingKeysAreNamed)
{
    for (const auto &[text, message] : std::initializer_list<std::pair<QByteArray, QString>>{
             {R"({"micro":{},"photos":[],"photoCollections":[],"series":[]})", "videos: is missing"},
             {R"({"relationship":"friend","micro":{}})", "relationship: "},
         }) {
        try {
            fromJson<User::Global>(text);
            ADD_FAILURE() << text.constData();
        } catch (const CodingError &error) {
            EXPECT_TRUE(error.message().startsWith(message)) << qPrintable(error.message());
        }
    }
}

TEST(User, RegistrationWritesEveryTextAndNoHardware)
{
    const QJsonObject body = encode(User::CreateData()).toObject();
    EXPECT_EQ(body.size(), 8);
    EXPECT_EQ(body["username"], "");
    EXPECT_EQ(encode(User::Put()).toObject().keys(), QStringList{"personal"});
}

} // namespace tindrel
