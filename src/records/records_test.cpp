/*
 * Pins down the edges of reading and writing records: empty fields, unknown words, a missing date,
 * unions that name no case or two, search results, and text made ready for speech. The tests are
 * independent and share only the constants below. Failures to read are compared as whole texts
 * through `errorOf`, so changing an error's wording or path means changing it here too.
 */
#include "records/content.h"
#include "records/feed.h"
#include "records/search_result.h"
#include "records/series_media_type.h"
#include "records/speech.h"
#include "support/coding.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using tests::errorOf;

const QByteArray id = "6F9619FF-8B86-D011-B42D-00C04FC964FF";
// Left without its closing brace: a test adds "}" alone, or first another member such as a model.
const QByteArray image = R"({"id":")" + id +
                         R"(","prompt":"p","negativePrompt":"","stepCount":1,"seed":2,"disableSafety":false,
                         "createdDate":"2024-03-01T12:00:00Z")";

} // namespace

TEST(GeneratedImage, WritesEightEmptyFieldsAsNull)
{
    const QJsonObject json = encode(fromJson<GeneratedImage>(image + "}")).toObject();
    QStringList nulls;
    // `QJsonObject` walks its keys in sorted order, which is why the expected list is
    // alphabetical.
    for (auto field = json.begin(); field != json.end(); ++field) {
        if (field.value().isNull())
            nulls.append(field.key());
    }
    EXPECT_EQ(nulls, (QStringList{"deviceModel", "generationTimeSeconds", "guidanceScale", "hidePrompt",
                                  "remoteID", "remoteImageURL", "remoteOriginalImageURL", "scheduler"}));
    // The 7 members given in `image` and the 8 nulls make 15, so an empty model is left out and
    // not written as null.
    EXPECT_EQ(json.size(), 15);
}

TEST(GeneratedImage, AnUnknownModelReadsAsNone)
{
    // An unknown name passes as no model, but a value of the wrong type is still an error.
    EXPECT_FALSE(fromJson<GeneratedImage>(image + R"(,"model":"later_9_0"})").model);
    EXPECT_EQ(fromJson<GeneratedImage>(image + R"(,"model":"realESRGAN"})").model, AIModel::realESRGAN);
    EXPECT_EQ(errorOf<GeneratedImage>(image + R"(,"model":7})"),
              "model: expected a text, found the number 7");
}

TEST(GeneratedVideo, AMissingCreationDateIsNow)
{
    const auto video = fromJson<GeneratedVideo::Micro>(
        R"({"prompts":[],"stepCount":1,"seed":2,"disableSafety":false,"thumbnailURL":"","initThumbnailURL":"",
            "durationSeconds":1,"views":0,"published":false,"thumbnailImage":"ignored"})");
    // The date is taken while reading, so the two clock readings may differ a little.
    EXPECT_LT(std::abs(video.createdDate.value.secsTo(QDateTime::currentDateTimeUtc())), 10);
    EXPECT_TRUE(encode(video).toObject()["hlsURL"].isNull());
    EXPECT_FALSE(video.videoFile()) << "no file without an id";
}

TEST(AIModel, KnowsEveryArchive)
{
    EXPECT_EQ(displayNameOf(AIModel::strovian_3_0_Max), "Strovian 3.0 Max");
    EXPECT_FALSE(archiveURL(AIModel::strovian_1_0_Neural));
    EXPECT_EQ(archiveURL(AIModel::brannow_2_2_Max)->path(), "/ai/models/sd-turbo-1-0-0-max.zip");
    EXPECT_NE(archiveURL(AIModel::brannow_2_2_Max)->host(), archiveURL(AIModel::realESRGAN)->host());
}

TEST(Unions, RefuseWhatNamesNoCaseOrTwo)
{
    const QString one = "Invalid number of keys found, expected one.";
    const QString none = "Unabled to decode enum.";
    EXPECT_EQ(errorOf<ReportReason>("{}"), one);
    EXPECT_EQ(errorOf<ReportReason>(R"({"spam":{},"other":{}})"), one);
    // Only keys that name a case are counted, so the extra "message" does not matter. The literal
    // "none" is what `errorOf` gives when nothing fails, not the constant above.
    EXPECT_EQ(errorOf<ReportReason>(R"({"spam":{"note":"x"},"message":1})"), "none");
    EXPECT_EQ(errorOf<FeedItem>(R"({"video":{}})"), "video._0: is missing");
    EXPECT_EQ(errorOf<SearchResult>(R"({"webURL":{"_0":"https://a.b"}})"), one);
    EXPECT_EQ(errorOf<SeriesThumbnail>(R"({"colour":"x"})"), none);
    // The photo's members stand directly under "photo", so `_0` does not stand for them and
    // `creator` is missing, whereas the video above does need its `_0`.
    EXPECT_EQ(errorOf<SeriesMediaPayload>(R"({"photo":{"_0":{}}})"), "photo.creator: is missing");
    EXPECT_EQ(errorOf<Speech::Item>("{}"), "Unable to decode speech enum.");
    EXPECT_EQ(errorOf<Speech::Item>(R"({"pause":"500"})"), "pause: expected a whole number, found a text");
}

TEST(SeriesMedia, TellsWhatItCarries)
{
    SeriesPhotoCollection photos;
    photos.photoCollection.id = QUuid::createUuid();
    const SeriesMediaFacts facts = factsOf(photos);
    EXPECT_EQ(facts.mediaType, SeriesMediaType::photoCollection);
    EXPECT_EQ(facts.id, photos.photoCollection.id);
    EXPECT_FALSE(facts.createdDate);
}

TEST(SearchResult, ShowsWhatItKnows)
{
    const SearchResult site{WebURL{QUrl("http://example.org:81/a/b?c")}};
    EXPECT_EQ(site.title(), "/a/b");
    EXPECT_EQ(site.imageURLString(), "https://example.org/favicon.ico");
    EXPECT_FALSE(SearchResult{WebURL{QUrl("file:///etc/hosts")}}.imageURLString());
    EXPECT_THROW(encode(site), CodingError);

    const SearchResult stranger{UserFound{}};
    EXPECT_EQ(stranger.title(), "Anonymous");
    EXPECT_FALSE(stranger.id());
}

TEST(Speech, CleansTextForTheEar)
{
    // A parenthesis of letters alone is dropped, but only the inner one of a nested pair: (c) goes
    // and the one around it stays. One with dots and a percent sign stays too. Double quotes
    // vanish, while &, ', < and > are escaped, as the text lands in XML.
    const std::pair<const char *, const char *> cases[] = {
        {"a (b (c) d) e", "a (b d) e"},
        {"up (e.g. 5%)", "up (e.g. 5%)"},
        {"Acme (ACME) rose", "Acme rose"},
        {"Acme (NASDAQ:ACME) rose", "Acme rose"},
        {"(see NYSE:ABC)", "(see"},
        {"read\nNASDAQ:ABC now", "now"},
        {"Ann & Bob's \"<day>\"", "Ann &amp; Bob&apos;s &lt;day&gt;"},
        {"a\tb  c", "a b  c"},
        {"नमस्ते (हिन्दी)", "नमस्ते"},
    };
    for (const auto &[text, clean] : cases)
        EXPECT_EQ(Speech::sanitize(text), clean) << text;
    // A negative length is written as it is, not raised to 0.
    EXPECT_EQ(Speech::speakDocument(Speech::Pause{-5}), "<speak><break time='-5ms'/></speak>");
    // The limit holds for the whole identifier: a text of 300 letters gives 254 characters.
    EXPECT_EQ(Speech::identifier(Speech::News{QString(300, 'x')}).size(), 254);
}

} // namespace tindrel
