// One sample for each family of records: it is read, compared and written back unchanged.

#include "records/adventure.h"
#include "records/content.h"
#include "records/device.h"
#include "records/feed.h"
#include "records/game.h"
#include "records/inference_ensemble.h"
#include "records/media.h"
#include "records/metrics_query.h"
#include "records/project.h"
#include "records/resolution.h"
#include "records/search_result.h"
#include "records/speech.h"
#include "records/user.h"
#include "records/website.h"

#include <QFile>
#include <gtest/gtest.h>

namespace tindrel
{

template <typename T>
static void expectUnchanged(const char *family)
{
    // `SAMPLES` comes from the build and is joined to the name as it is, so it must end with a
    // separator.
    QFile file(QString(SAMPLES) + family + ".json");
    // On failure this returns from the helper alone, so one absent file does not keep the other
    // families from being tested.
    ASSERT_TRUE(file.open(QIODevice::ReadOnly)) << family;
    const QJsonValue json = parseJson(file.readAll());
    const T record = decode<T>(json);
    // A sample must have exactly the form that the writer gives: a key that the reader ignores, or
    // a null where the writer leaves the key out, fails here.
    EXPECT_EQ(encode(record), json) << family;
    // The second trip writes dates as seconds since 2001. Both calls need the same `DateForm`, and
    // records are compared because this JSON may differ from the sample's.
    EXPECT_EQ(fromJson<T>(toJson(record, DateForm::secondsSince2001), DateForm::secondsSince2001), record)
        << family;
}

// A `CodingError` from one family, unlike a failed check, leaves the whole test, and the families
// after it are not tried.
TEST(Samples, SurviveTheRoundTrip)
{
    expectUnchanged<OrbiskEvent>("admin_hub");
    expectUnchanged<Adventure::Global>("adventure");
    expectUnchanged<AppType>("application");
    expectUnchanged<ReportContentRequest>("content");
    expectUnchanged<AuthDeviceGlobal>("device");
    expectUnchanged<TolerantList<FeedItem>>("feed");
    expectUnchanged<GameEvent>("game");
    expectUnchanged<GeneratedVideo::Global>("generated_video");
    expectUnchanged<OrbiskIPLog::Global>("ip_log");
    expectUnchanged<Media::Personal>("media");
    expectUnchanged<Message>("message");
    expectUnchanged<Prometheus::RangeQueryResult>("metrics_query");
    expectUnchanged<QList<InferenceEnsemble>>("model_hub");
    expectUnchanged<Photo::Collection>("photo");
    expectUnchanged<PMIssue::Global>("project");
    expectUnchanged<Report::Put>("report");
    expectUnchanged<Resolution>("resolution");
    expectUnchanged<QList<SearchResult>>("search");
    expectUnchanged<Series::Global>("series");
    expectUnchanged<Speech::Request>("speech");
    expectUnchanged<QList<MonitorStatisticsV2>>("statistics");
    expectUnchanged<User::Personal>("user");
    expectUnchanged<Curation::Global>("video");
    expectUnchanged<WebPage::Global>("website");
}

} // namespace tindrel
