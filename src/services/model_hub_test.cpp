/*
 * Puts good and bad files into the local folder, then runs a hub against a test service that first
 * answers and then fails.
 */
#include "core/files.h"
#include "core/paths.h"
#include "service/fresh_service.h"
#include "services/model_hub.h"
#include "support/outcome.h"

#include <QDir>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(ModelHub, KnowsWhatIsHereAndWhatIsOnOffer)
{
    const QString folder = paths::documents() + "/modelhub/";
    writeFile(folder + "strovian", R"({"title": "Mine", "models": [], "rank": 1})");
    writeFile(folder + "ranked", R"({"title": "Unknown rank", "models": [], "rank": 3})");
    // Of three files and a folder, only the first file gives an ensemble.
    writeFile(folder + "notes.txt", "no JSON");
    QDir(folder).mkdir("a folder");

    service::FreshService service;
    RequestClient client(service.address());
    ModelHub hub(client);
    ASSERT_EQ(hub.localEnsembles().size(), 1);
    EXPECT_EQ(hub.localEnsembles().first().title, "Mine");
    // The constructor has already sent the request; this waits for its answer.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !hub.remoteEnsembles().isEmpty(); }));
    EXPECT_GT(hub.remoteEnsembles().first().totalBytes(), 0);

    service->inject("/v1/modelhub/ensembles", {.status = 500});
    EXPECT_THROW(tests::outcome(hub.refresh()), Error);
    EXPECT_FALSE(hub.remoteEnsembles().isEmpty());
    // Otherwise later readers of this folder would find these files.
    QDir(folder).removeRecursively();
}

} // namespace tindrel
