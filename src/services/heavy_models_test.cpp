#include "services/heavy_models.h"
#include "support/outcome.h"

#include <QTest>
#include <gtest/gtest.h>
#include <semaphore>

namespace tindrel
{
namespace
{

struct HeavyModelsTest : testing::Test {
    std::shared_ptr<Job> job() { return std::make_shared<Job>(jobs.start("Model", true)); }
    QString textOf(const std::shared_ptr<Job> &job) const { return jobs.status(job->id()).text; }

    JobBoard jobs;
    HeavyModels models;
};

TEST_F(HeavyModelsTest, OneRunsAndTheOthersWaitInTheirOrder)
{
    std::binary_semaphore mayEnd{0};
    std::string order;
    const auto writes = [&order](char letter) { return [&order, letter](auto &) { order += letter; }; };

    auto first = models.run(job(), [&](auto &) { mayEnd.acquire(); });
    const auto cancelled = job();
    auto second = models.run(cancelled, writes('x'));
    const auto waiting = job();
    auto third = models.run(waiting, writes('a'));
    auto last = models.run(job(), writes('b'));
    EXPECT_EQ(textOf(waiting), "Waiting for another model");

    jobs.cancel(cancelled->id());
    EXPECT_THROW(tests::outcome(std::move(second)), Cancelled); // while the first one runs
    mayEnd.release();
    tests::outcome(std::move(last));
    EXPECT_EQ(order, "ab");
}

TEST_F(HeavyModelsTest, AFailedRunLetsTheNextOneBegin)
{
    auto first = models.run(job(), [](auto &) { throw Error("no model"); });
    auto second = models.run(job(), [](auto &) { return 2; });
    EXPECT_THROW(tests::outcome(std::move(first)), Error);
    EXPECT_EQ(tests::outcome(std::move(second)), 2);
}

struct Weights {
    explicit Weights(std::filesystem::path name) : name(std::move(name)) {}
    size_t memoryToLoad() const { return name == "vast" ? size_t(1) << 42 : 1000; }

    void saveMemory() { savesMemory = true; }

    std::filesystem::path name;
    bool savesMemory = false;
};

TEST(LoadedModels, StayUntilTheNextOneNeedsTheirMemory)
{
    LoadedModels models;
    const std::weak_ptr<Weights> first = models.get<Weights>("idle");
    const auto second = models.get<Weights>("held");
    EXPECT_EQ(models.get<Weights>("idle"), first.lock());
    EXPECT_FALSE(second->savesMemory);
    EXPECT_FALSE(models.get<Weights>("vast")->savesMemory);
    EXPECT_TRUE(second->savesMemory);
    EXPECT_TRUE(first.expired());
    EXPECT_EQ(models.get<Weights>("held"), second);
}

} // namespace
} // namespace tindrel
