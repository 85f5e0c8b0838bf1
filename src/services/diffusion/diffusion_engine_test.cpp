#include "records/library_files.h"
#include "service/fresh_service.h"
#include "services/diffusion/diffusion_engine.h"
#include "store/video/video_reader.h"
#include "support/outcome.h"

#include <QDir>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

struct Engine : testing::Test {
    Engine()
    {
        QDir(imageLibraryFolder()).removeRecursively();
        GenerationParameter parameters;
        parameters.prompts = {promptOf("the sea at night", 7)};
        parameters.stepCount = 4;
        generation::parameters.set(parameters);
    }

    static GenerationPrompt promptOf(const QString &text, qint64 seed)
    {
        GenerationPrompt prompt;
        prompt.promptSet.prompt = text;
        prompt.seed = seed;
        return prompt;
    }

    service::FreshService service;
    JobBoard jobs;
    DiffusionEngine engine{jobs};
};

TEST_F(Engine, TheFirstPictureBringsItsModel)
{
    EXPECT_FALSE(engine.isModelInstalled());
    QStringList titles;
    QObject::connect(&jobs, &JobBoard::dataChanged, [&](const QModelIndex &row) {
        const QString title = row.data(JobBoard::TitleRole).toString();
        if (titles.isEmpty() || titles.last() != title)
            titles.append(title);
    });
    const GeneratedImage image = tests::outcome(engine.generateImage(promptOf("the sea at night", 7)), 60s);
    EXPECT_EQ(titles, (QStringList{"Downloading", "Uncompressing", "Initializing", "Generating"}));
    EXPECT_TRUE(engine.isModelInstalled());
    EXPECT_EQ(jobs.count(), 0);
    EXPECT_FALSE(engine.busy());

    EXPECT_EQ(image.seed, 7);
    EXPECT_GT(image.generationTimeSeconds, 0);
    EXPECT_EQ(QImage(image.imageFile()).size(), QSize(512, 512));
    ASSERT_EQ(engine.images()->count(), 1);

    DiffusionEngine restarted(jobs);
    tests::outcome(restarted.images()->load());
    EXPECT_EQ(restarted.images()->items(), engine.images()->items());
}

TEST_F(Engine, AVideoHasEveryFrameAndPlaysOnTime)
{
    GenerationParameter parameters = generation::parameters.value();
    parameters.prompts = {promptOf("the sea at night", 7), promptOf("a pink flower", 8)};
    generation::parameters.set(parameters);
    KeyframeSettings zoom;
    zoom.zoom = 1.01;
    generation::keyframeSettings.set(zoom);
    generation::frameCount.set(24);
    QList<QUrl> films;
    QObject::connect(&engine, &DiffusionEngine::renderChanged, [&] {
        if (engine.currentRenderURL().isValid() && !films.contains(engine.currentRenderURL()))
            films.append(engine.currentRenderURL());
    });

    const GeneratedVideo::Micro video = tests::outcome(engine.generateVideo(false), 120s);
    EXPECT_EQ(films.size(), 6); // after frames 1 to 4, 10 and 20
    EXPECT_DOUBLE_EQ(video.durationSeconds, 1);
    EXPECT_EQ(factsOfVideo(*video.videoFile()).frameCount, 24);
    EXPECT_EQ(QImage(*video.thumbnailFile()).size(), QSize(512, 512));
    EXPECT_EQ(engine.videos()->items().first(), video);
    EXPECT_TRUE(engine.currentRenderURL().isEmpty());
}

} // namespace
} // namespace tindrel
