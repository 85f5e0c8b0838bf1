/*
 * Checks how profiles are read and written: tolerant lists, the photo count, error messages and
 * what is left out of a request.
 */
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

TEST(User, ABadElementOfAListIsKeptAsideAndSentBack)
{
    const QByteArray text = profile("[" + photo + R"(,{"later":1},)" + photo + "]");
    const auto user = fromJson<User::Global>(text);
    // The bad middle element is not counted, yet the full comparison below shows that it returns
    // to its place between the two photos.
    EXPECT_EQ(user.photos.size(), 2);
    EXPECT_EQ(encode(user), json(text));
}

TEST(User, PhotosInCollectionsCountToo)
{
    // The text stays open here; each use closes it with "]}", once after two photos and once after
    // none.
    const QByteArray start = R"({"creator":{},"published":true,"photos":[)";
    const auto user =
        fromJson<User::Global>(profile("[" + photo + "," + photo + "," + photo + "]",
                                       "[" + start + photo + "," + photo + "]}," + start + "]}]"));
    // Three loose photos, two in the first collection and none in the second.
    EXPECT_EQ(user.totalPhotoCount(), 5);
}

TEST(User, MissingKeysAreNamed)
{
    // The second text lacks the lists as well, but relationship is the first field described and
    // so fails first.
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
    // Nine fields are described; only hardware is empty and is left out.
    EXPECT_EQ(body.size(), 8);
    EXPECT_EQ(body["username"], "");
    EXPECT_EQ(encode(User::Put()).toObject().keys(), QStringList{"personal"});
}

} // namespace tindrel
