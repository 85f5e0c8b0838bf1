/*
 * Runs MLXLLMEngine against a service that notes its requests and can be told to fail, with the
 * file cache emptied before each test so that a first load has to download. The tests then read
 * what a page would see: output, modelInfo, stat, running and the job board. Those about damaged
 * files load once, put a new engine in place of the old one, and change the files on disk before
 * they load again.
 */
#include "services/language/mlx_llm_engine.h"

#include "compute/language/memory_use.h"
#include "net/file_cache.h"
#include "service/fresh_service.h"
#include "services/model_contents.h"
#include "support/outcome.h"

#include <QDirIterator>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// The engine is declared last and so destroyed first: it holds references to `jobs` and `models`
// until then.
struct MLXLLMEngineTest : testing::Test {
    MLXLLMEngineTest() { QDir(file_cache::folder()).removeRecursively(); }

    // Counts requests for the weights alone, so one fetch of the model counts once however many
    // smaller files come with it.
    qsizetype downloads()
    {
        return std::ranges::count_if(service->received(), [](const service::Request &request) {
            return request.path.startsWith("/hub-files/mlx") && request.path.endsWith("/model.safetensors");
        });
    }

    service::FreshService service;
    JobBoard jobs;
    HeavyModels models;
    std::unique_ptr<MLXLLMEngine> engine = std::make_unique<MLXLLMEngine>(jobs, models);
};

TEST_F(MLXLLMEngineTest, FetchesItsModelOnceAndAnswers)
{
    const qint64 before = compute::MemoryUse::now().activeMemory;
    QStringList reports;
    QObject::connect(engine.get(), &MLXLLMEngine::modelInfoChanged,
                     [&] { reports.append(engine->modelInfo()); });
    // Not awaited here: generate() has to join this load, and a second fetch would make
    // downloads() 2.
    auto loading = engine->load(); // as the page does when it opens
    tests::outcome(engine->generate("Tell me about the sea!"));
    EXPECT_EQ(downloads(), 1);
    EXPECT_TRUE(engine->output().startsWith("The sea ")) << engine->output().toStdString();
    EXPECT_TRUE(engine->output().endsWith("about a house instead?"));
    EXPECT_TRUE(engine->stat().startsWith(" Tokens/second: "));
    const QString id = "id(\"mlx-community/Phi-3-mini-4k-instruct-4bit-no-q-embed\")";
    EXPECT_TRUE(reports.first().startsWith("Downloading " + id + ": "));
    EXPECT_EQ(reports.last(), "Loaded " + id + ".  Weights: 0M");
    EXPECT_EQ(jobs.count(), 0);

    engine.reset();
    // Polled, because the memory need not be back at the moment the destructor returns.
    EXPECT_TRUE(QTest::qWaitFor([&] { return compute::MemoryUse::now().activeMemory == before; }));
}

TEST_F(MLXLLMEngineTest, SaysWhyThereIsNoModelAndTriesAgain)
{
    // One failure only, so the second generate() on the same engine finds a service that answers.
    service->inject("/hub/api/**", {.status = 500, .times = 1});
    tests::outcome(engine->generate("hi"));
    EXPECT_TRUE(engine->output().startsWith("Failed: ")) << engine->output().toStdString();
    EXPECT_EQ("Failed: " + engine->modelInfo(), engine->output());
    EXPECT_FALSE(engine->running());
    tests::outcome(engine->generate("hi"));
    EXPECT_TRUE(engine->output().startsWith("Hello! "));
}

TEST_F(MLXLLMEngineTest, FetchesAnewWhatWasDamagedSince)
{
    tests::outcome(engine->load());
    // The new engine has nothing in memory but finds the files in the cache; the old one would
    // answer load() without looking at the disk.
    engine = std::make_unique<MLXLLMEngine>(jobs, models);
    QDirIterator weights(file_cache::folder(), {"model.safetensors"}, QDir::Files,
                         QDirIterator::Subdirectories);
    ASSERT_TRUE(QFile::resize(weights.next(), 1000));
    // Counted before the load that fails, so the new download may belong to either of the two
    // loads that follow.
    const qsizetype before = downloads();
    EXPECT_THROW(tests::outcome(engine->load()), std::exception);
    tests::outcome(engine->load());
    EXPECT_EQ(engine->loadState(), MLXLLMEngine::LoadState::loaded);
    EXPECT_GT(downloads(), before);
}

TEST_F(MLXLLMEngineTest, FetchesAnewWhatIsOnlyHalfThere)
{
    for (const char *missing : {"config.json", "tokenizer.json", "model.safetensors"}) {
        // From the second pass on this also fetches again the folder that the failed load before
        // it removed.
        tests::outcome(engine->load());
        engine = std::make_unique<MLXLLMEngine>(jobs, models);
        QDirIterator files(file_cache::folder(), {missing}, QDir::Files, QDirIterator::Subdirectories);
        const QFileInfo file(files.next());
        QFile::remove(file.filePath());
        // Without contents.json the load can't learn from that file that something is missing.
        QFile::remove(file.dir().filePath("contents.json"));
        EXPECT_THROW(tests::outcome(engine->load()), std::exception) << missing;
        EXPECT_FALSE(file.dir().exists()) << missing;
    }
}

TEST_F(MLXLLMEngineTest, KeepsWhatIsIntactThoughItDoesNotLoad)
{
    tests::outcome(engine->load());
    engine = std::make_unique<MLXLLMEngine>(jobs, models);
    QDirIterator descriptions(file_cache::folder(), {"config.json"}, QDir::Files,
                              QDirIterator::Subdirectories);
    QFile description(descriptions.next());
    ASSERT_TRUE(description.open(QFile::WriteOnly));
    description.write("{}");
    // Closed first, so that the new text is on disk when the contents are remembered.
    description.close();
    rememberContents(QFileInfo(description).path()); // so it was fetched like that
    const qsizetype before = downloads();
    // Two attempts, because a first failure that threw the intact folder away would show only in
    // the second, as another download.
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_THROW(tests::outcome(engine->load()), std::exception);
    EXPECT_EQ(downloads(), before);
}

TEST_F(MLXLLMEngineTest, ShowsEveryFourthToken)
{
    tests::outcome(engine->load());
    int changes = 0;
    // Connected after the load, so only changes made by the answer are counted.
    QObject::connect(engine.get(), &MLXLLMEngine::outputChanged, [&] { ++changes; });
    tests::outcome(engine->generate("a house")); // nine pieces
    // Nine pieces make two groups of four and a rest, so three changes instead of nine.
    EXPECT_EQ(changes, 3);
}

TEST_F(MLXLLMEngineTest, StopsWhenItIsCancelled)
{
    tests::outcome(engine->load());
    auto answer = engine->generate("hi");
    engine->cancel();
    // A cancelled answer ends like any other: an exception from it would come out here and fail
    // the test.
    tests::outcome(std::move(answer));
    EXPECT_FALSE(engine->running());
    EXPECT_EQ(jobs.count(), 0);
}

} // namespace
} // namespace tindrel
