#include "features/studio/results/results.h"

#include "records/library_files.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/heavy_models.h"
#include "services/router.h"
#include "support/outcome.h"

#include <QAbstractItemModelTester>
#include <QDir>
#include <QSignalSpy>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Results, AResultTakesThePlaceThatWasKeptForIt)
{
    QDir(imageLibraryFolder()).removeRecursively();
    JobBoard jobs;
    HeavyModels models;
    DiffusionEngine engine(jobs, models);
    Router router;
    router.open(routes::Generate{GenerateMode::image});
    Results results(*engine.images(), router);
    QAbstractItemModelTester tester(&results);

    const auto save = [&](const QString &prompt, std::optional<bool> is360) {
        GeneratedImage image;
        image.prompt = prompt;
        image.is360 = is360;
        engine.images()->save(image);
        return image;
    };
    const auto shown = [&] {
        QStringList shown;
        for (int row = 0; row < results.count(); ++row) {
            shown.append(results.value(row, "pending").toBool()
                             ? "…"
                             : results.value(row, "record").value<GeneratedImage>().prompt);
        }
        return shown;
    };

    save("flat", {});
    save("sphere", true);
    const GeneratedImage old = save("old", false);
    EXPECT_EQ(shown(), (QStringList{"old", "flat"}));

    results.await(false);
    EXPECT_EQ(shown(), (QStringList{"…", "old", "flat"}));
    QSignalSpy moved(&results, &QAbstractItemModel::rowsInserted);
    save("new", {});
    EXPECT_EQ(shown(), (QStringList{"new", "old", "flat"}));
    EXPECT_TRUE(moved.isEmpty()) << "nothing jumps";

    results.await(false);
    results.stopAwaiting(); // it failed
    tests::outcome(engine.images()->remove({old.id}));
    EXPECT_EQ(shown(), (QStringList{"new", "flat"}));
    results.place = {results.index(1), 2, 30};
    router.open(routes::Generate{GenerateMode::sphereImage});
    EXPECT_EQ(shown(), QStringList{"sphere"});
    EXPECT_FALSE(results.place.first.isValid());
    router.goBack();
    EXPECT_EQ(results.place.first.row(), 1) << "where it was left";
    EXPECT_EQ(results.place.y, 30);
    router.goForward();

    results.await(false);
    EXPECT_EQ(shown(), QStringList{"sphere"}) << "its place is on the other page";
    results.await(true);
    EXPECT_EQ(shown(), (QStringList{"…", "sphere"}));
}

} // namespace tindrel
