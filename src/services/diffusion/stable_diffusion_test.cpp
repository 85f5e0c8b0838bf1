/*
 * Runs the open model against a service that each test starts for itself, from the first download
 * to the finished picture. Loads that overlap have to share one download, and a load that failed
 * or met a damaged file has to leave an object that can try again. The last test goes through the
 * studio's engine, which takes its choice of model from a setting. tests::outcome waits for a task
 * and passes on its result or its exception.
 */
#include "services/diffusion/stable_diffusion.h"

#include "core/files.h"
#include "net/file_cache.h"
#include "service/fresh_service.h"
#include "service/paths.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/diffusion/model_folder.h"
#include "services/heavy_models.h"
#include "support/outcome.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

const QString files = "/hub/stabilityai/sdxl-turbo/resolve/main/";
// Requests for the weights are counted under this path, while the failing answer is set up under
// `files`.
const QString weights = "/hub-files/stabilityai/sdxl-turbo/unet/diffusion_pytorch_model.fp16.safetensors";

struct OpenModel : testing::Test {
    // The setting outlives a test, so it is put back here, also when an assertion ends the test
    // early.
    ~OpenModel() override { generation::openModel.reset(); }

    // Declared first and so destroyed last: the jobs and models go while the service still runs.
    service::FreshService service;
    JobBoard jobs;
    HeavyModels models;
};

// Mean of red, green and blue in a part of the picture.
double brightness(const QImage &picture, const QRect &part)
{
    // Smooth scaling to a single pixel does the averaging. The result lies between 0 and 1; pure
    // red gives a third.
    const QColor mean =
        picture.copy(part).scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixelColor(0, 0);
    return (mean.redF() + mean.greenF() + mean.blueF()) / 3;
}

} // namespace

TEST_F(OpenModel, IsFetchedOnceAndDrawsWhatThePromptNames)
{
    StableDiffusion diffusion(jobs, models);
    EXPECT_FALSE(diffusion.unetWeights());
    // Atomic, because the handler may be called on any thread.
    std::atomic<int> reports = 0;
    // Both loads start before either is waited for, so the second one meets the first under way.
    // The single request counted below shows that they shared it.
    auto first = diffusion.load([&](const TransferProgress &) { ++reports; });
    auto second = diffusion.load();
    tests::outcome(std::move(first));
    tests::outcome(std::move(second));
    EXPECT_TRUE(diffusion.loaded());
    EXPECT_GT(reports, 0);
    EXPECT_EQ(std::ranges::count(service->received(), weights, &service::Request::path), 1);
    EXPECT_TRUE(QFile::exists(*diffusion.unetWeights()));

    const auto draw = [&](const QString &prompt) {
        diffusion.setPrompt(prompt);
        tests::outcome(diffusion.generate());
        return diffusion.generatedImage();
    };
    const QImage night = draw("a city at night"), hills = draw("hills in the evening");
    EXPECT_EQ(night.size(), QSize(512, 512));
    // The margin keeps a chance difference from passing: a night of 0.30 needs hills brighter than
    // 0.35.
    EXPECT_LT(brightness(night, night.rect()) + 0.05, brightness(hills, hills.rect()));
}

TEST_F(OpenModel, TellsWhyItIsNotThereAndTriesAgain)
{
    // Just one request fails, so the second generate() below can load the model and draw.
    service->inject(files + "unet/config.json", {.status = 500, .times = 1});
    StableDiffusion diffusion(jobs, models);
    diffusion.setPrompt("the sea");
    EXPECT_THROW(tests::outcome(diffusion.generate()), Error);
    EXPECT_EQ(diffusion.error(), "The file could not be downloaded (status 500).");
    EXPECT_FALSE(diffusion.loaded());
    EXPECT_FALSE(diffusion.modelDirectory());
    tests::outcome(diffusion.generate());
    EXPECT_FALSE(diffusion.generatedImage().isNull());
}

TEST_F(OpenModel, IsFetchedAnewWhenItWasDamagedSince)
{
    StableDiffusion first(jobs, models);
    tests::outcome(first.load());
    // The file stays in its place but is cut short, so looking whether it exists would not reveal
    // the damage.
    ASSERT_TRUE(QFile::resize(*first.unetWeights(), 1000));
    // A new object, as the first one already counts the model as loaded.
    StableDiffusion diffusion(jobs, models);
    EXPECT_THROW(tests::outcome(diffusion.load()), std::exception);
    EXPECT_FALSE(diffusion.loaded());
    // Unlike after a failed download, the directory is known here although the load failed.
    EXPECT_EQ(diffusion.modelDirectory(), first.modelDirectory());
    tests::outcome(diffusion.load());
    EXPECT_TRUE(diffusion.loaded());
}

TEST(DamagedOpenModel, IsNotInstalled)
{
    // The decoder's file holds another network.
    QTemporaryDir models;
    const QString repository = "/stabilityai/sdxl-turbo/";
    const QString decoder = models.path() + repository + "vae/diffusion_pytorch_model.fp16.safetensors";
    std::filesystem::copy(SAMPLE_MODELS "/hub/stabilityai", (models.path() + "/stabilityai").toStdString(),
                          std::filesystem::copy_options::recursive);
    const QByteArray right = readFile(decoder);
    // The file is whole in itself and merely belongs to another part of the model, so it takes a
    // comparison with the network to notice it.
    writeFile(decoder, readFile(models.path() + repository + "text_encoder/model.fp16.safetensors"));
    service::FreshService service{[&](service::Service &fresh) { service::addHub(fresh, models.path()); }};
    JobBoard jobs;
    const auto install = [&] {
        // The background work holds its own share of the job, which therefore lives until the work
        // ends.
        const auto job = std::make_shared<Job>(jobs.start("Model"));
        return inBackground([job] { return installModel(DiffusionModel::sdxlTurbo, *job); });
    };
    EXPECT_THROW(tests::outcome(install()), Error);
    EXPECT_FALSE(isModelInstalled(DiffusionModel::sdxlTurbo));
    // With the right bytes back the same call succeeds, so the failed one left nothing behind that
    // blocks it.
    writeFile(decoder, right);
    EXPECT_TRUE(QDir(tests::outcome(install())).exists());
}

TEST_F(OpenModel, ServesTheStudioWithPicturesButNoVideos)
{
    DiffusionEngine engine(jobs, models);
    generation::openModel.set(DiffusionModel::sdxlTurbo);
    EXPECT_FALSE(engine.isModelInstalled());
    GenerationParameter parameters = generation::parameters.value();
    parameters.stepCount = 4;
    generation::parameters.set(parameters);
    GenerationPrompt prompt;
    prompt.promptSet.prompt = "a city";
    // Nothing has loaded the model yet; asking for a picture is what installs it.
    const GeneratedImage image = tests::outcome(engine.generateImage(prompt));
    EXPECT_TRUE(engine.isModelInstalled());
    EXPECT_EQ(image.model, std::nullopt);
    EXPECT_EQ(image.scheduler.value_or(""), "lcm");

    // A starting image of another size and shape than the model's own pictures is accepted too.
    engine.setStartImage(QImage(300, 200, QImage::Format_RGB32));
    EXPECT_TRUE(QFile::exists(tests::outcome(engine.generateImage(prompt)).imageFile()));
    // The fixture puts back the open model alone, so the test resets these itself.
    generation::parameters.reset();

    EXPECT_THROW(tests::outcome(engine.generateVideo(false)), Error);
    EXPECT_EQ(jobs.value(0, "text"), "SDXL Turbo can't render videos. Choose a Strovian 3.0 model.");
    // Choosing an open model leaves the setting for the studio's own model untouched.
    EXPECT_EQ(generation::model.value(), defaultModel);
}

} // namespace tindrel
