/*
 * Runs the engine with sample models and a test service that delivers them. The Engine fixture
 * empties both libraries, sets a prompt with a fixed seed and four steps, and notes the titles
 * that jobs take. Equal seeds and settings give equal pixels, so many tests compare whole
 * pictures. The fsync below stands in for the system's and obeys the three atomics: it counts
 * waits on the main thread, holds a record back or lets its writing fail. BrokenModels extends the
 * fixture with a service that sends unusable archives.
 */
#include "core/files.h"
#include "net/file_cache.h"
#include "records/library_files.h"
#include "service/fresh_service.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/diffusion/video_frames.h"
#include "services/diffusion/video_run.h"
#include "services/diffusion/vision_models.h"
#include "services/heavy_models.h"
#include "services/local_content.h"
#include "services/presenter.h"
#include "store/video/video_reader.h"
#include "store/video/video_writer.h"
#include "support/main_thread_watch.h"
#include "support/outcome.h"

#include <QDir>
#include <QDirIterator>
#include <QPainter>
#include <atomic>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

namespace
{
std::atomic<int> waitsOfWindow; // for the disk
// While true, fsync doesn't return for a record, which freezes a creation just before it is
// complete.
std::atomic<bool> recordsWait = false;
// When false, fsync fails for a record as on a full disk.
std::atomic<bool> recordsFit = true;
} // namespace

// In place of the system's.
extern "C" int fsync(int file)
{
    // On Linux the two numbers are equal on the main thread alone.
    if (gettid() == getpid())
        ++waitsOfWindow;
    char first = 0;
    // Records are told by their first character, a brace. Pictures and films pass at once, as does
    // a file that can't be read through this descriptor. pread leaves the position for writing
    // where it was.
    if (pread(file, &first, 1, 0) != 1 || first != '{')
        return 0;
    while (recordsWait)
        usleep(1000);
    if (recordsFit)
        return 0;
    errno = ENOSPC;
    return -1;
}

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;
using service::Response;

GenerationPrompt promptOf(const QString &text, qint64 seed)
{
    GenerationPrompt prompt;
    prompt.promptSet.prompt = text;
    prompt.seed = seed;
    return prompt;
}

QImage pictureOf(const GeneratedImage &image)
{
    return QImage(image.imageFile());
}

// A black bar on white: clear outlines for the models to follow.
QImage sketch()
{
    QImage image(512, 512, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.fillRect(100, 240, 300, 30, Qt::black);
    return image;
}

struct Engine : testing::Test {
    // `first` is handed to the service, so that a derived fixture can put its own answers in
    // place.
    explicit Engine(const std::function<void(service::Service &)> &first = {}) : service(first)
    {
        // The folders outlive a test, and the counts below expect empty libraries.
        for (const QString &folder : {imageLibraryFolder(), videoLibraryFolder()})
            QDir(folder).removeRecursively();
        GenerationParameter parameters;
        parameters.prompts = {sea};
        parameters.stepCount = 4;
        generation::parameters.set(parameters);
        // Progress changes an entry many times under one title, so repetitions in a row are noted
        // once. A title that returns after another is noted again.
        QObject::connect(&jobs, &JobBoard::dataChanged, [this](const QModelIndex &row) {
            const QString title = jobs.value(row.row(), "title").toString();
            if (titles.isEmpty() || titles.last() != title)
                titles.append(title);
        });
    }

    GeneratedImage generate() { return tests::outcome(engine.generateImage(sea)); }

    // The message of the Error a task ends with, or an empty text if it succeeds. Other exceptions
    // pass through and fail the test.
    template <typename T>
    QString failureOf(QCoro::Task<T> task)
    {
        try {
            tests::outcome(std::move(task));
        } catch (const Error &error) {
            return error.message();
        }
        return {};
    }

    // Reads the first row, so a test that looks at a certain job needs it to stand there.
    QVariant onBoard(const char *role) const { return jobs.value(0, role); }

    GenerationPrompt sea = promptOf("the sea at night", 7);
    service::FreshService service;
    // The engine holds references to the board and the models. Declared after them, it is
    // destroyed before them.
    JobBoard jobs;
    HeavyModels models;
    DiffusionEngine engine{jobs, models};
    QStringList titles; // of jobs, in their order
};

TEST_F(Engine, TheFirstPictureBringsItsModel)
{
    // Without the cache the model has to come from the service.
    QDir(file_cache::folder()).removeRecursively();
    EXPECT_FALSE(engine.isModelInstalled());
    const GeneratedImage image = generate();
    // Although begin names the job Initializing, Downloading comes first: the list is fed by
    // changes of an entry, not by its arrival.
    EXPECT_EQ(titles, (QStringList{"Downloading", "Uncompressing", "Initializing", "Generating"}));
    EXPECT_TRUE(engine.isModelInstalled());
    // A job that succeeds leaves the board.
    EXPECT_EQ(jobs.count(), 0);
    EXPECT_FALSE(engine.busy());
    EXPECT_EQ(image.prompt, "the sea at night, ");
    EXPECT_EQ(image.seed, 7);
    EXPECT_GT(image.generationTimeSeconds, 0);
    EXPECT_EQ(pictureOf(image).size(), QSize(512, 512));

    // The same seed must give the same pixels, this time with the model already in place: the
    // service still counts one request.
    EXPECT_EQ(pictureOf(generate()), pictureOf(image));
    EXPECT_EQ(service->received().size(), 1);
    // A second engine stands for a restart. It knows the pictures only from their files.
    DiffusionEngine restarted(jobs, models);
    tests::outcome(restarted.images()->load());
    EXPECT_EQ(restarted.images()->items(), engine.images()->items());
    EXPECT_EQ(restarted.images()->count(), 2);
}

TEST_F(Engine, RootTextsStandInFrontOfEveryPrompt)
{
    const QImage whole = pictureOf(generate());
    engine.setRootPrompt({"the sea", {}});
    // The root text "the sea" and the prompt "at night" must draw the same as "the sea at night"
    // did. The record names the picture's own text without the root.
    const GeneratedImage image = tests::outcome(engine.generateImage(promptOf("at night", 7)));
    EXPECT_EQ(pictureOf(image), whole);
    EXPECT_EQ(image.prompt, "at night, ");
}

TEST_F(Engine, SketchesSteerThePicture)
{
    const QImage free = pictureOf(generate());
    engine.setControlImage(sketch());
    EXPECT_NE(pictureOf(generate()), free);
    // With both strengths at zero the sketch is still set but has no effect.
    generation::controlStrength.set(0);
    generation::colorControlStrength.set(0);
    EXPECT_EQ(pictureOf(generate()), free);
    // These settings are shared by the whole process, so each is put back for the tests that
    // follow.
    generation::controlStrength.reset();
    generation::colorControlStrength.reset();
    generation::enableControl.set(false); // in videos
    // Switching control off doesn't apply to pictures: generateVideo is what reads this setting.
    EXPECT_NE(pictureOf(generate()), free);
    generation::enableControl.reset();
}

TEST_F(Engine, A360ImageLeavesTheSettingsAlone)
{
    const GeneratedImage image = tests::outcome(engine.generateSphereImage(sea));
    // Twice as wide as an ordinary picture, and from another model, while the chosen model stays.
    EXPECT_EQ(pictureOf(image).size(), QSize(1024, 512));
    EXPECT_EQ(image.model, sphereModel);
    EXPECT_TRUE(image.is360.value_or(false));
    EXPECT_EQ(image.prompt, "the sea at night, ");
    EXPECT_EQ(generation::model.value(), defaultModel);
    EXPECT_TRUE(engine.controlImage().isNull());
}

TEST_F(Engine, OneRunAtATime)
{
    // A task runs up to its first wait as soon as it is called, so the engine is busy before
    // anything awaits the result.
    auto first = engine.generateImage(sea);
    EXPECT_TRUE(engine.busy());
    EXPECT_EQ(jobs.running(), QStringList{"A picture"});
    EXPECT_EQ(failureOf(engine.generateImage(sea)), "A picture is being made already.");
    // The refused run must not free the engine that the first one holds.
    EXPECT_TRUE(engine.busy());
    tests::outcome(std::move(first));
    EXPECT_EQ(engine.images()->count(), 1);
    EXPECT_FALSE(jobs.busy());
    EXPECT_EQ(jobs.count(), 1); // the refusal, until it is dismissed
}

TEST_F(Engine, ACancelledRunLeavesNothing)
{
    generate();
    GenerationParameter parameters = generation::parameters.value();
    // Enough steps for the cancellation to arrive in the middle of the work.
    parameters.stepCount = 900;
    generation::parameters.set(parameters);
    QObject::connect(&jobs, &JobBoard::dataChanged, &engine, [&] {
        // The first status that names a step shows that the model is at work.
        if (engine.status().text.startsWith("Step"))
            engine.cancel();
    });
    EXPECT_EQ(failureOf(engine.generateImage(sea)), "Cancelled");
    EXPECT_EQ(jobs.count(), 0);
    // The one picture is from the complete run at the start.
    EXPECT_EQ(engine.images()->count(), 1);
    EXPECT_EQ(generation::parameters.value(), parameters);
}

TEST(EngineAtItsEnd, WhatHasOnlyJustBegunEndsWithTheApplication)
{
    JobBoard jobs;
    auto models = std::make_unique<HeavyModels>();
    auto engine = std::make_unique<DiffusionEngine>(jobs, *models);
    // No events are handled before the engine and the models go, so the task is still at its first
    // wait. It has to end with Cancelled and not touch either of them.
    auto edges = engine->extractEdges({sketch()});
    engine.reset();
    models.reset();
    EXPECT_THROW(tests::outcome(std::move(edges)), Cancelled);
}

TEST_F(Engine, ImpossibleRequestsAreErrors)
{
    // One below the range, whose upper end is 2 to the power of 32, less 1.
    EXPECT_EQ(failureOf(engine.generateImage(promptOf("x", -1))),
              "A seed is a whole number from 0 to 4294967295.");
    EXPECT_EQ(onBoard("text"), "A seed is a whole number from 0 to 4294967295.");
    EXPECT_EQ(onBoard("title"), "Error");
    GenerationParameter parameters;
    parameters.stepCount = 0;
    generation::parameters.set(parameters);
    EXPECT_EQ(failureOf(engine.generateImage()), "The number of steps must lie between 1 and 998, not at 0");
    parameters.stepCount = 1;
    generation::parameters.set(parameters);
    // The negative number is raised to 0 before the list of keyframes is filled, so both give the
    // same message.
    for (const int frames : {0, -5}) {
        generation::frameCount.set(frames);
        EXPECT_EQ(failureOf(engine.generateVideo(false)), "A video needs at least one frame.");
    }
    // generateVideo shortens this to one more than the limit, so the refusal comes without two
    // billion keyframes in memory.
    generation::frameCount.set(std::numeric_limits<int>::max());
    EXPECT_EQ(failureOf(engine.generateVideo(false)), "A video has 100000 frames at most.");
    generation::frameCount.reset();
    engine.setControlImage(sketch());
    // With a control image a video also needs a starting image. Without one it doesn't, as other
    // tests here show.
    EXPECT_EQ(failureOf(engine.generateVideo(false)), "No starting image");
    generation::model.set(AIModel::stableDiffusionV1_5macOS);
    EXPECT_EQ(failureOf(engine.generateVideo(false)),
              "Stable Diffusion 1.5 can't render videos. Choose a Strovian 3.0 model.");
    generation::model.reset();
    // Each of the refusals above has freed the engine again.
    EXPECT_FALSE(engine.busy());
}

TEST_F(Engine, AutopilotGoesOnWithNewSeedsUntilItIsStopped)
{
    QList<qint64> seeds;
    // The count changes while the run is still busy, so stop and start both fall in the middle of
    // it. A second loop would be refused and would end the autopilot.
    QObject::connect(engine.images(), &LibraryModel::countChanged, [&] {
        seeds.prepend(engine.images()->items().first().seed);
        engine.stopAutopilot();
        // The first two pictures restart the autopilot, and the third leaves it stopped.
        if (seeds.size() < 3)
            engine.startAutopilot(); // in the middle of a run: still one loop
    });
    engine.startAutopilot();
    ASSERT_TRUE(QTest::qWaitFor([&] { return seeds.size() == 3 && !engine.busy(); }, 60'000));
    EXPECT_FALSE(engine.autopilot());
    // Time for a further picture to begin, which would be wrong after the stop.
    QTest::qWait(100);
    EXPECT_FALSE(engine.busy());
    // A set drops equal seeds, so three must be left.
    EXPECT_EQ(QSet<qint64>(seeds.begin(), seeds.end()).size(), 3);
    EXPECT_EQ(generation::parameters.value().seed, seeds.first()); // for one more of the last picture
}

TEST_F(Engine, AutopilotKeepsToItsPrompt)
{
    GenerationParameter parameters = generation::parameters.value();
    const GenerationPrompt flower = promptOf("a pink flower", 8);
    parameters.prompts.append(flower);
    generation::parameters.set(parameters);
    // Stops at the first picture, which is kept all the same.
    QObject::connect(engine.images(), &LibraryModel::countChanged, &engine, &DiffusionEngine::stopAutopilot);
    engine.startAutopilot(false, flower.id);
    ASSERT_TRUE(QTest::qWaitFor([&] { return engine.images()->count() == 1 && !engine.busy(); }, 60'000));
    EXPECT_EQ(engine.images()->items().first().prompt, "a pink flower, ");
}

TEST_F(Engine, DamagedFilesAreToldOnce)
{
    // A record cut off after its first character. Loading twice must still give a single entry on
    // the board.
    writeFile(imageLibraryFolder() + "/broken.zdiff", "{");
    tests::outcome(engine.images()->load());
    tests::outcome(engine.images()->load());
    EXPECT_EQ(jobs.count(), 1);
    EXPECT_TRUE(onBoard("text").toString().contains("broken.zdiff"));
}

TEST_F(Engine, AutopilotEndsWithAFailure)
{
    GenerationParameter parameters;
    // Such a seed is refused before the first wait, so the autopilot is already over when
    // startAutopilot returns and nothing has to be waited for here.
    parameters.seed = -1;
    generation::parameters.set(parameters);
    testing::internal::CaptureStderr();
    engine.startAutopilot();
    EXPECT_FALSE(engine.autopilot());
    EXPECT_EQ(jobs.count(), 1);
    const std::string reason = onBoard("text").toString().toStdString();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("Error: " + reason));
}

TEST_F(Engine, TheInterfaceStaysQuickMeanwhile)
{
    // Brings the model first, so that the download isn't part of what is measured.
    generate();
    makeFolder(videoLibraryFolder());
    waitsOfWindow = 0;
    const tests::MainThreadWatch watch;
    generate();
    EXPECT_LT(watch.longest(), 50ms);
    tests::outcome(engine.generateVideo(false, QList<KeyframeSettings>(1)));
    // Pictures and videos may be flushed to the disk, but not from the main thread.
    EXPECT_EQ(waitsOfWindow, 0) << "the disk may be slow";
}

TEST_F(Engine, ACreationWhoseRecordFindsNoRoomLeavesNothing)
{
    generate();
    const QStringList before = QDir(imageLibraryFolder()).entryList(QDir::Files);
    // The picture file can be written and its record can't. The names in the folder must then be
    // the same as before, without a picture that has no record.
    recordsFit = false;
    const QString problem = failureOf(engine.generateImage(sea));
    // Put back before the checks, as the flag applies to the whole process.
    recordsFit = true;
    EXPECT_TRUE(problem.startsWith("No space left on device. Could not write")) << problem.toStdString();
    EXPECT_EQ(onBoard("text"), problem);
    EXPECT_EQ(QDir(imageLibraryFolder()).entryList(QDir::Files), before);
    EXPECT_EQ(engine.images()->count(), 1);
}

TEST_F(Engine, APictureThatIsBeingWrittenStaysWholeWhenAllIsRemoved)
{
    generate();
    Presenter presenter;
    LocalContent content(jobs, presenter);
    // Holds the second creation at its record, when its picture is already in the folder.
    recordsWait = true;
    auto making = engine.generateImage(sea);
    const QDir library(imageLibraryFolder());
    // One file from the first run and one from the run that is held back.
    ASSERT_TRUE(QTest::qWaitFor([&] { return library.entryList({"*.heic"}).size() == 2; }, 60'000));
    tests::outcome(content.removeDocuments());
    recordsWait = false;
    const GeneratedImage image = tests::outcome(std::move(making));
    tests::outcome(engine.images()->load());
    // The finished picture is gone. The one in work survives the removal with both its picture and
    // its record.
    EXPECT_EQ(engine.images()->items(), QList{image});
    EXPECT_FALSE(pictureOf(image).isNull());
}

TEST_F(Engine, AFilmRemovesHalfOnesOfKilledRunsOnly)
{
    const QString id = idText(QUuid::createUuid());
    const QDir library(videoLibraryFolder());
    // Of these three old files only the first may go: it is unfinished and named by an id. The
    // second is a finished film and the third has a name of the user's own.
    for (const QString &name : {id + ".mp4.part", id + ".mp4", QString("holiday.mp4.part")}) {
        writeFile(library.filePath(name), "film");
        QFile file(library.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::ReadWrite));
        // Two days without a change mark a film that no process is writing any longer.
        file.setFileTime(QDateTime::currentDateTime().addDays(-2), QFileDevice::FileModificationTime);
    }
    const QString growing = idText(QUuid::createUuid()) + ".mp4.part"; // of another process
    // Also unfinished and named by an id, but just written, so it must stay.
    writeFile(library.filePath(growing), "film");
    // Making this object is what clears the folder.
    const VideoFrames next(24);
    EXPECT_THAT(library.entryList(QDir::Files),
                testing::UnorderedElementsAre(id + ".mp4", "holiday.mp4.part", growing));
}

TEST_F(Engine, AVideoHasEveryFrameAndPlaysOnTime)
{
    GenerationParameter parameters = generation::parameters.value();
    parameters.prompts.append(promptOf("a pink flower", 8));
    generation::parameters.set(parameters);
    KeyframeSettings zoom;
    zoom.zoom = 1.01;
    QList<QUrl> films;
    QObject::connect(&engine, &DiffusionEngine::renderChanged, [&] {
        if (engine.currentRenderURL().isValid() && !films.contains(engine.currentRenderURL()))
            films.append(engine.currentRenderURL());
    });

    double done = 0;
    QObject::connect(&engine, &DiffusionEngine::statusChanged, [&] {
        const JobStatus status = engine.status();
        if (status.state != JobStatus::inProgress || titles.last() != "Generating")
            return;
        // The fraction may not fall, nor leap by more than a tenth, while the frames are made.
        EXPECT_GE(status.fraction, done) << status.text.toStdString();
        EXPECT_LE(status.fraction, done + 0.1) << status.text.toStdString();
        done = status.fraction;
    });

    const GeneratedVideo::Micro video =
        tests::outcome(engine.generateVideo(false, QList<KeyframeSettings>(24, zoom)));
    EXPECT_EQ(done, 1);
    EXPECT_EQ(films.size(), 6); // after frames 1 to 4, 10 and 20
    // 24 frames fill one second.
    EXPECT_DOUBLE_EQ(video.durationSeconds, 1);
    EXPECT_EQ(video.seed, sea.seed);
    EXPECT_GT(video.generationTimeSeconds, 0);
    EXPECT_EQ(factsOfVideo(*video.videoFile()).frameCount, 24);
    EXPECT_EQ(QImage(*video.thumbnailFile()).size(), QSize(512, 512));
    EXPECT_EQ(engine.videos()->items(), QList<GeneratedVideo::Micro>{video});
    // The film shown during rendering is withdrawn when the run ends.
    EXPECT_TRUE(engine.currentRenderURL().isEmpty());

    tests::outcome(engine.videos()->remove({*video.id}));
    // Removing a video takes its film, thumbnail and record, and no unfinished film may be left
    // either.
    EXPECT_TRUE(QDir(videoLibraryFolder()).isEmpty());
}

TEST_F(Engine, AVideoSaysWhatItIsAt)
{
    const QString upscaler = vision::modelFolder("realesrgan512");
    // A link puts the sample upscaler where the engine looks for one. It is removed again below,
    // or later videos would be upscaled too.
    QFile::link(SAMPLE_MODELS "/upscaler/realesrgan512.mlmodelc", upscaler);
    engine.setStartImage(sketch());
    // As a photo the image has to be turned into outlines first, hence Generating Control in the
    // list.
    engine.setControlImage(sketch(), true);
    tests::outcome(engine.generateVideo(false, {KeyframeSettings()}));
    QFile::remove(upscaler);
    // Upscaling appears twice because loading the upscaler has a title of its own in between.
    EXPECT_EQ(titles.last(5), (QStringList{"Generating Control", "Generating", "Upscaling",
                                           "Initializing Upscaler", "Upscaling"}));
}

TEST_F(Engine, AVideoWithoutUpscalingIsBetterThanNone)
{
    const QString upscaler = vision::modelFolder("realesrgan512");
    // A model of another kind in place of the upscaler, so upscaling is bound to fail.
    QFile::link(SAMPLE_MODELS "/xl/VAEDecoder.mlmodelc", upscaler);
    const GeneratedVideo::Micro video =
        tests::outcome(engine.generateVideo(false, QList<KeyframeSettings>(2)));
    QFile::remove(upscaler);
    EXPECT_EQ(factsOfVideo(*video.videoFile()).frameCount, 2);
    // The video still succeeds with its frames at their usual size, and a separate entry on the
    // board gives the reason.
    EXPECT_EQ(factsOfVideo(*video.videoFile()).size, QSize(512, 512));
    EXPECT_EQ(onBoard("title"), "Upscaling");
    EXPECT_TRUE(onBoard("text").toString().startsWith("This video stays at its usual resolution: "));
}

TEST_F(Engine, AVideoLeavesOutAFrameThatCantBeUpscaled)
{
    const QString upscaler = vision::modelFolder("realesrgan512");
    const auto install = [&](const QString &model) {
        QFile::remove(upscaler);
        QFile::link(SAMPLE_MODELS + model, upscaler);
    };
    install("/upscaler/realesrgan512.mlmodelc");
    generate(); // brings the model
    // The test owns the loaded models and calls render itself, so that it can exchange the
    // upscaler between two frames.
    LoadedModels loaded;
    int frames = 0;
    // Called with each new frame, before it is upscaled. Dropping the loaded upscaler forces the
    // next use to read the files, which are unusable for the second frame and sound again from the
    // third on.
    const auto breakForTheSecond = [&](const QImage &) {
        loaded.drop(upscaler.toStdString());
        install(++frames == 2 ? "/xl/VAEDecoder.mlmodelc" : "/upscaler/realesrgan512.mlmodelc");
    };
    const auto ignore = [](const QString &) {};
    VideoRun run;
    run.keyframes = QList<KeyframeSettings>(4);
    Job job;
    const GeneratedVideo::Micro video = render(run, file_cache::folderOf(*archiveURL(defaultModel)), loaded,
                                               job, {breakForTheSecond, ignore, ignore});
    QFile::remove(upscaler);
    EXPECT_EQ(frames, 4);
    // Four frames were made and the second is left out. The others are four times as wide and
    // high: 4 * 512 = 2048.
    EXPECT_EQ(factsOfVideo(*video.videoFile()).frameCount, 3);
    EXPECT_EQ(factsOfVideo(*video.videoFile()).size, QSize(2048, 2048));
}

TEST_F(Engine, AFilmGivesAllThatIsSeenOfIt)
{
    const QString file = service.folder.filePath("film.mp4");
    VideoWriter film({{1024, 512}, 10, file});
    for (int i = 0; i < 15; ++i) {
        QImage gray(1024, 512, QImage::Format_RGB32);
        // Each frame is ten levels lighter than the one before, so its brightness tells its place
        // in the film.
        gray.fill(qRgb(i * 10, i * 10, i * 10));
        film.append(gray);
    }
    film.finish();
    tests::outcome(engine.extractVideoFrames(file));
    EXPECT_TRUE(engine.hasVideoFrames());
    EXPECT_EQ(generation::frameCount.value(), 36); // 1.5 seconds at the video's own pace
    ASSERT_EQ(engine.videoFrames()->count(), 36);
    // Frame 24 lies one second in, where the film of 10 frames a second shows its frame 10, with a
    // gray of 100. The tolerance of 4 allows for losses in compression.
    for (const int second : {0, 1})
        EXPECT_NEAR(qRed(engine.videoFrames()->frame(24 * second).pixel(9, 9)), 100 * second, 4);
    engine.clearVideoFrames();
    EXPECT_FALSE(engine.hasVideoFrames());
    generation::frameCount.reset();
}

TEST_F(Engine, ALibraryThatCantBeWrittenEndsARunBeforeItsFirstStep)
{
    const auto refusalOf = [&](const QString &library, auto makes) {
        QDir(library).removeRecursively();
        // A file where the folder should be: no folder can be made there and nothing written in
        // it.
        writeFile(library, "no folder");
        const QString refusal = failureOf(makes());
        QFile::remove(library);
        return refusal.endsWith("Nothing can be written in " + library + ".");
    };
    EXPECT_TRUE(refusalOf(imageLibraryFolder(), [&] { return engine.generateImage(sea); }));
    EXPECT_TRUE(refusalOf(videoLibraryFolder(), [&] { return engine.generateVideo(false); }));
    EXPECT_TRUE(service->received().isEmpty()) << "not even the model is fetched";
}

// What arrives in place of the model, and what the user reads.
struct BrokenModel {
    const char *name;
    std::function<Response(const service::Request &)> answer;
    const char *message;
};

struct BrokenModels : Engine {
    BrokenModels()
        : Engine([this](service::Service &first) {
            // `answer` is read at each request, not here, so a test can exchange it between two
            // runs.
            first.on(
                "GET", "/content/ai/models/*",
                [this](const service::Request &request) { return answer(request); },
                service::Access::everyone);
        })
    {
        // An installed model would keep the engine from asking the service at all.
        QDir(file_cache::folder()).removeRecursively();
    }

    std::function<Response(const service::Request &)> answer;
};

TEST_F(BrokenModels, LeaveNothingThatCountsAsAModel)
{
    const QByteArray archive = readFile(SAMPLE_MODELS "/xl.zip");
    const auto sends = [](const QByteArray &bytes) {
        return [bytes](const service::Request &) { return Response{200, bytes, "application/zip"}; };
    };
    QByteArray damaged = archive;
    // Flips one bit in the middle. The length stays right, so the damage can be found only in the
    // contents.
    damaged[damaged.size() / 2] = char(damaged[damaged.size() / 2] ^ 1);
    const BrokenModel cases[] = {
        {"refused", [](auto &) { return Response::refuse(404, "Not Found"); }, "404"},
        {"damaged", sends(damaged), "The archive is damaged"},
        {"half", sends(archive.left(archive.size() / 2)), "The archive is damaged"},
        {"no model", sends(readFile(SAMPLE_MODELS "/upscaler.zip")), "What was downloaded is no model"},
    };
    for (const BrokenModel &broken : cases) {
        answer = broken.answer;
        const QString message = failureOf(engine.generateImage(sea));
        EXPECT_TRUE(message.contains(broken.message)) << broken.name << ": " << message.toStdString();
        EXPECT_EQ(onBoard("text"), message) << broken.name;
        EXPECT_FALSE(engine.isModelInstalled()) << broken.name;
        // Neither the archive nor a part of what it held may stay behind, or it could pass for a
        // model later.
        EXPECT_TRUE(QDir(file_cache::folder()).isEmpty()) << broken.name;
        // Clears the first row, from which the next case reads its own message.
        jobs.dismiss(onBoard("jobId").toLongLong());
    }
    answer = sends(archive);
    // Earlier failures must not stand in the way of a sound archive.
    generate();
    EXPECT_EQ(engine.images()->count(), 1);
}

TEST_F(Engine, ADamagedModelCanBeDownloadedAgain)
{
    generate();
    const QString folder = file_cache::folderOf(*archiveURL(generation::model.value()));
    QDirIterator programs(folder, {"model.mil"}, QDir::Files, QDirIterator::Subdirectories);
    // Replaces each program of the model with text that can't be run, while all files stay in
    // place.
    while (programs.hasNext())
        writeFile(programs.next(), "program");
    // The fixture's models were loaded from the sound files and might still work. New ones have to
    // read the damaged files.
    HeavyModels fresh; // as after a restart
    DiffusionEngine next(jobs, fresh);
    EXPECT_EQ(failureOf(next.generateImage(sea)), "The files of this model are damaged. Download it again.");
    EXPECT_FALSE(next.isModelInstalled());
    // The failure above removed the model, so this run downloads it and succeeds.
    EXPECT_EQ(failureOf(next.generateImage(sea)), "");
}

// As a removal leaves it that was interrupted.
TEST_F(Engine, HalfAModelIsDownloadedAgain)
{
    generate();
    const QString folder = file_cache::folderOf(*archiveURL(generation::model.value()));
    // Three sizes of loss: a whole part of the model, the weights of one part, and a single
    // vocabulary file.
    for (const char *missing :
         {"Unet.mlmodelc", "TextEncoder.mlmodelc/weights", "TextEncoder2.mlmodelc/vocab.json"}) {
        const QString path = QDir(folder).filePath(missing);
        // Works for folders and for single files alike.
        std::filesystem::remove_all(path.toStdString());
        QFile::remove(folder + "/contents.json");
        HeavyModels fresh; // as after a restart
        DiffusionEngine next(jobs, fresh);
        EXPECT_EQ(failureOf(next.generateImage(sea)),
                  "The files of this model are damaged. Download it again.");
        EXPECT_EQ(failureOf(next.generateImage(sea)), "");
        EXPECT_TRUE(QFileInfo::exists(path)) << missing;
    }
}

TEST_F(Engine, AnArchiveGoesOnceItsModelIsInstalled)
{
    generate();
    const QString archive = file_cache::pathOf(*archiveURL(generation::model.value()));
    // The model is already installed, so the next run has no use for an archive and must clear it
    // away.
    writeFile(archive, "left by a kill");
    generate();
    EXPECT_FALSE(QFile::exists(archive));
}

} // namespace
} // namespace tindrel
