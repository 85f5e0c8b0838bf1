/*
 * Makes pictures and videos in coroutines, one run at a time. A public call gathers settings and
 * images in an ImageRun or VideoRun and hands it to runAlone, which claims the engine with begin,
 * checks the run, awaits makeImage or makeVideo and frees the engine with end. Those two install
 * the model in the background, work on it through runPictureModels and show the result in a
 * library. m_job ties this together: it marks the engine as busy, and status and cancel refer to
 * it. Edges, depth and upscaling go through forEach instead, with jobs of their own and without
 * claiming the engine.
 */
#include "services/diffusion/diffusion_engine.h"

#include "compute/program/huge_memory.h"
#include "compute/program/tensor_library.h"
#include "core/file_in_use.h"
#include "services/diffusion/image_run.h"
#include "services/diffusion/model_folder.h"
#include "services/diffusion/upscaler.h"
#include "services/diffusion/video_run.h"
#include "services/diffusion/vision_models.h"
#include "services/heavy_models.h"
#include "services/log.h"

namespace tindrel
{
namespace
{

void fail(Job &job, const QString &title, const QString &message)
{
    qCWarning(lcDiffusion).noquote() << title + ": " + message;
    job.setTitle(title);
    job.fail(message);
}

// To open the tensor library holds the loader's lock, for which the window may have to wait. The thread of
// the models, whose priority is low, would take half a minute for it while the machine is busy.
template <typename Work>
QCoro::Task<std::invoke_result_t<Work, LoadedModels &>> runPictureModels(HeavyModels &models,
                                                                         std::shared_ptr<Job> job, Work work)
{
    auto opening = inBackground([] { compute::tensorLibrary(); });
    // Bound to the models, because the next step uses them after the wait.
    co_await alive(&models, std::move(opening));
    auto running = models.run(job, std::move(work));
    co_return co_await running;
}

} // namespace

DiffusionEngine::DiffusionEngine(JobBoard &jobs, HeavyModels &models, QObject *parent)
    : QObject(parent)
    , m_jobs(jobs)
    , m_models(models)
{
    // Stands before the handlers below, so a change of model made here isn't announced by them.
    generation::moveToCurrentModel();
    generation::model.onChange(this, [this] { emit modelChanged(); });
    generation::openModel.onChange(this, [this] { emit modelChanged(); });
    // A change of any job on the board is announced as a change of status, so listeners may read
    // the same status several times.
    connect(&m_jobs, &JobBoard::dataChanged, this, &DiffusionEngine::statusChanged);
    connect(this, &DiffusionEngine::statusChanged, this, &DiffusionEngine::logStatus);
    m_images.reportDamage(m_jobs);
    m_videos.reportDamage(m_jobs);
}

DiffusionEngine::~DiffusionEngine()
{
    // The coroutine of a run can outlive the engine. It notices through its QPointer and then
    // leaves the members alone.
    cancel();
}

// Called for each change of status, progress included, but logs a title only when it differs from
// the last one: Initializing, Initializing, Generating gives two lines. Between runs the title is
// empty, which resets the memory, so the next run logs its Initializing again.
void DiffusionEngine::logStatus()
{
    const auto job = std::ranges::find(m_jobs.items(), m_job, &JobEntry::id);
    const QString title = job == m_jobs.items().end() ? QString() : job->title;
    if (std::exchange(m_loggedStatus, title) != title && !title.isEmpty())
        qCInfo(lcDiffusion).noquote() << title;
}

void DiffusionEngine::cancel()
{
    m_jobs.cancel(m_job);
}

DiffusionEngine::JobPointer DiffusionEngine::begin(generation::Mode mode, bool makes360)
{
    const QString work = mode == generation::Mode::image ? "A picture" : "A video";
    // The entry is made before the check for another run, so that a refusal has a place on the
    // board. m_job still belongs to the run in progress.
    const auto job = std::make_shared<Job>(m_jobs.start("Initializing", true, JobBoard::Work, work));
    if (busy()) {
        const QString refusal = "A picture is being made already.";
        fail(*job, "Error", refusal);
        throw Error(refusal);
    }
    // Set before the signals, whose listeners read busy, mode and status at once.
    m_job = job->id();
    m_mode = mode;
    m_makes360 = makes360;
    emit busyChanged();
    emit statusChanged();
    return job;
}

void DiffusionEngine::end()
{
    m_job = 0;
    m_currentFrame = {};
    m_currentRenderURL.clear();
    emit busyChanged();
    emit statusChanged();
    emit renderChanged();
}

template <typename Made, typename Run>
QCoro::Task<Made> DiffusionEngine::runAlone(Run run,
                                            QCoro::Task<Made> (DiffusionEngine::*make)(Run, JobPointer))
{
    const QPointer<DiffusionEngine> self(this);
    constexpr bool isVideo = std::is_same_v<Run, VideoRun>;
    // Must stay outside the try block: after a refusal, end would clear the state of the run that
    // is still going.
    const JobPointer job =
        begin(isVideo ? generation::Mode::latentVideo : generation::Mode::image, run.is360 == true);
    std::optional<Made> made;
    std::exception_ptr failure;
    try {
        // Checked inside the try block, so that an impossible request is told on the board and
        // frees the engine like any other failure.
        run.check();
        auto making = (this->*make)(std::move(run), job);
        made.emplace(co_await making);
    } catch (const Cancelled &) {
        // No call of fail here: a cancelled run leaves no error on the board.
        failure = std::current_exception();
    } catch (const UnsafePicture &error) {
        failure = std::current_exception();
        fail(*job, "Safety Checker", error.message());
    } catch (const std::exception &error) {
        const QString message = QString::fromUtf8(error.what());
        // Other exceptions reach the caller as an Error with the same text.
        failure = std::make_exception_ptr(Error(message));
        fail(*job, "Error", message);
    }
    // The engine is freed before the caller learns the outcome, on success and on failure. The
    // autopilot relies on this, as it starts its next picture right after the last one.
    if (self)
        end();
    if (failure)
        std::rethrow_exception(failure);
    co_return std::move(*made);
}

ImageRun DiffusionEngine::imageRun(const std::optional<GenerationPrompt> &prompt) const
{
    ImageRun run;
    run.startImage = m_startImage;
    run.controlImage = m_controlImage;
    run.rootPrompt = m_rootPrompt;
    run.prompt = prompt ? *prompt : generation::promptOfPicture();
    return run;
}

QCoro::Task<GeneratedImage> DiffusionEngine::generateImage(std::optional<GenerationPrompt> prompt)
{
    return runAlone(imageRun(prompt), &DiffusionEngine::makeImage);
}

QCoro::Task<GeneratedImage> DiffusionEngine::generateSphereImage(std::optional<GenerationPrompt> prompt)
{
    ImageRun run = imageRun(prompt);
    // Changes this run's own copy, not the settings being edited.
    run.make360(generation::sphereControl.value());
    return runAlone(std::move(run), &DiffusionEngine::makeImage);
}

// A model that doesn't run because its files have changed makes room for a new download.
template <typename Run>
static std::invoke_result_t<Run> withSoundModel(const QString &folder, LoadedModels &models, Run run)
{
    try {
        return run();
    } catch (const compute::TooLittleMemory &) {
        // Lack of memory says nothing about the files, so it passes before the next handler could
        // take it for damage and remove the model.
        throw;
    } catch (const compute::ModelError &) {
        // Where nothing was removed, the first error stands, since a new download wouldn't be
        // offered.
        if (!removeDamagedPictureModel(folder))
            throw;
    }
    // Otherwise what was loaded from the removed files could still be used after the next
    // download.
    models.drop(folder.toStdString());
    throw Error("The files of this model are damaged. Download it again.");
}

QCoro::Task<std::shared_ptr<const FileInUse>> DiffusionEngine::install(PictureModel model, JobPointer job)
{
    // The download has a pool of its own and keeps the job alive through the captured pointer.
    return inBackground([model, job] { return std::make_shared<const FileInUse>(installModel(model, *job)); },
                        &m_downloads);
}

QCoro::Task<GeneratedImage> DiffusionEngine::makeImage(ImageRun run, JobPointer job)
{
    const auto model = co_await alive(this, install(run.model, job));
    // The closure holds `model`, so the folder stays in use until the work is over, even if this
    // coroutine ends earlier.
    auto generating = runPictureModels(m_models, job, [run, model, job](LoadedModels &models) {
        return withSoundModel(model->path(), models,
                              [&] { return generate(run, model->path(), models, *job); });
    });
    const GeneratedImage image = co_await alive(this, std::move(generating));
    m_images.showSaved(image);
    co_return image;
}

QCoro::Task<GeneratedVideo::Micro>
DiffusionEngine::generateVideo(bool is360, QList<KeyframeSettings> keyframes, bool keepInitialImage)
{
    VideoRun run;
    run.film = m_videoFrames;
    run.keepInitialImage = keepInitialImage;
    // A film takes precedence over the starting image.
    run.startImage = run.film ? run.film->first() : m_startImage;
    if (generation::enableControl.value())
        run.controlImage = m_controlImage;
    run.takesOutlines = m_controlIsPhoto && !generation::rawControlInput.value();
    run.is360 = is360;
    // The clamp turns -5 into 0 and a huge number into mostFrames + 1. run.check refuses both, and
    // no list of billions of keyframes is built first.
    if (keyframes.isEmpty()) // one frame too many is refused with the reason
        keyframes.fill(generation::keyframeSettings.value(),
                       std::clamp(generation::frameCount.value(), 0, mostFrames + 1));
    run.keyframes = std::move(keyframes);
    return runAlone(std::move(run), &DiffusionEngine::makeVideo);
}

QCoro::Task<GeneratedVideo::Micro> DiffusionEngine::makeVideo(VideoRun run, JobPointer job)
{
    const auto model = co_await alive(this, install(run.model, job));
    // Wraps a member function for use on the thread that renders. The call is posted to the thread
    // of the models with a copy of the news, and the engine is looked up there. The models are the
    // context object because the engine may be gone by then.
    const auto onMain = [self = QPointer(this), main = &m_models](auto action) {
        return [=](const auto &news) {
            QMetaObject::invokeMethod(main, [=] {
                if (self)
                    (self->*action)(news);
            });
        };
    };
    const RenderReport report{onMain(&DiffusionEngine::showFrame), onMain(&DiffusionEngine::showFilm),
                              onMain(&DiffusionEngine::tellNotUpscaled)};
    auto rendering = runPictureModels(m_models, job, [run, model, job, report](LoadedModels &models) {
        return withSoundModel(model->path(), models,
                              [&] { return render(run, model->path(), models, *job, report); });
    });
    const GeneratedVideo::Micro video = co_await alive(this, std::move(rendering));
    m_videos.showSaved(video);
    co_return video;
}

void DiffusionEngine::showFrame(const QImage &frame)
{
    m_currentFrame = frame;
    emit renderChanged();
}

void DiffusionEngine::showFilm(const QString &film)
{
    m_currentRenderURL = QUrl::fromLocalFile(film);
    emit renderChanged();
}

void DiffusionEngine::tellNotUpscaled(const QString &reason)
{
    // An entry of its own, because the video itself succeeds and its job ends without an error.
    Job job = m_jobs.start("Upscaling");
    job.fail("This video stays at its usual resolution: " + reason);
}

void DiffusionEngine::startAutopilot(bool is360, const QUuid &prompt)
{
    // Taken over even while the autopilot is on: the next picture then follows the new choice.
    m_autopilotIs360 = is360;
    m_autopilotPrompt = prompt;
    if (m_autopilot)
        return;
    m_autopilot = true;
    emit autopilotChanged();
    // After a stop and a new start during one picture, the old loop is still waiting for it and
    // simply goes on. A second loop would be refused as busy.
    if (!m_autopilotRuns)
        launch(runAutopilot(), "autopilot");
}

void DiffusionEngine::stopAutopilot()
{
    if (!m_autopilot)
        return;
    m_autopilot = false;
    emit autopilotChanged();
}

QCoro::Task<> DiffusionEngine::runAutopilot()
{
    const QPointer<DiffusionEngine> self(this);
    m_autopilotRuns = true;
    bool isFirst = true;
    while (self && m_autopilot) {
        try {
            GenerationPrompt prompt = generation::promptOfPicture(m_autopilotPrompt);
            // The first picture keeps the seed of the prompt, and those after it get random ones.
            if (!std::exchange(isFirst, false))
                prompt.seed = randomSeed();
            auto making = m_autopilotIs360 ? generateSphereImage(prompt) : generateImage(prompt);
            const GeneratedImage image = co_await making;
            generation::setSeed(image.seed); // for one more of the same
        } catch (const std::exception &) {
            // Cancelling the picture in work lands here too, and so ends the autopilot as a
            // failure does.
            if (self)
                stopAutopilot(); // the job board says why
        }
    }
    if (self)
        m_autopilotRuns = false;
}

bool DiffusionEngine::isModelInstalled() const
{
    return isModelInstalled(generation::chosenModel());
}

bool DiffusionEngine::isModelInstalled(const PictureModel &model) const
{
    // The namespace is needed: without it the member function would be found first and call
    // itself.
    return tindrel::isModelInstalled(model);
}

void DiffusionEngine::setStartImage(const QImage &image)
{
    m_startImage = image;
    emit imagesChanged();
}

void DiffusionEngine::setControlImage(const QImage &image, bool isPhoto)
{
    m_controlImage = image;
    m_controlIsPhoto = isPhoto;
    emit imagesChanged();
}

void DiffusionEngine::clearVideoFrames()
{
    m_videoFrames.reset();
    emit imagesChanged();
}

QCoro::Task<> DiffusionEngine::extractVideoFrames(QString videoFile)
{
    // Size and pace are read here, before the work moves to another thread, so later changes of
    // the settings don't reach it.
    auto reading = inBackground([videoFile, size = imageSize(), fps = generation::fps.value()] {
        return framesOf(videoFile, size, fps);
    });
    const auto frames = co_await alive(this, std::move(reading));
    GenerationParameter parameters = generation::parameters.value();
    // The number goes to both settings; generateVideo takes frameCount when it gets no keyframes.
    // A film that can't be read throws above and changes neither.
    parameters.imageCount = frames->count();
    generation::parameters.set(parameters);
    generation::frameCount.set(frames->count());
    m_videoFrames = frames;
    emit imagesChanged();
}

bool DiffusionEngine::canUpscale() const
{
    return isUpscalerInstalled();
}

template <typename Change>
QCoro::Task<QList<QImage>> DiffusionEngine::forEach(QList<QImage> images, QString title, QString text,
                                                    Change change)
{
    // A job apart from m_job, so this can run while the engine is busy, and cancel doesn't reach
    // it.
    const auto job = std::make_shared<Job>(m_jobs.start(title, true));
    qCInfo(lcDiffusion).noquote() << title;
    auto changing = runPictureModels(m_models, job, [images, text, change, job](LoadedModels &models) {
        job->progress(text);
        QList<QImage> changed;
        for (const QImage &image : images) {
            // Cancelling takes effect between two images here, and the results so far are dropped.
            // An error in one image likewise ends the whole list.
            if (job->isCancelled())
                throw Cancelled();
            changed.append(change(image, models, *job));
        }
        return changed;
    });
    try {
        co_return co_await alive(this, std::move(changing));
    } catch (const Cancelled &) {
        throw;
    } catch (const std::exception &error) {
        fail(*job, title, QString::fromUtf8(error.what()));
        throw;
    }
}

QCoro::Task<QList<QImage>> DiffusionEngine::extractEdges(QList<QImage> images)
{
    // The size is fixed when the call is made, whatever model is chosen while it waits.
    return forEach(std::move(images), "Generating Control", "Extracting Vision Features",
                   [size = imageSize()](const QImage &image, LoadedModels &models, Job &) {
                       return vision::edges(image, size, models);
                   });
}

QCoro::Task<QList<QImage>> DiffusionEngine::estimateDepth(QList<QImage> images)
{
    return forEach(
        std::move(images), "Generating Control", "Extracting Vision Features",
        [](const QImage &image, LoadedModels &models, Job &) { return vision::depth(image, models); });
}

QCoro::Task<QList<QImage>> DiffusionEngine::upscale(QList<QImage> images)
{
    return forEach(std::move(images), "Upscaling", "Converting to High Resolution", upscaled);
}

QSize DiffusionEngine::imageSize() const
{
    return imageSizeOf(generation::chosenModel());
}

// The mean of each picture's own pace, not weighted by steps: 40 seconds for 20 steps and 4
// seconds for one step give (2 + 4) / 2 = 3. Pictures without a time or with no steps are left
// out, which also avoids a division by zero.
std::optional<double> DiffusionEngine::averageSecondsPerStep() const
{
    double sum = 0;
    int timed = 0;
    for (const GeneratedImage &image : m_images.items()) {
        if (!image.generationTimeSeconds || image.stepCount < 1)
            continue;
        sum += std::abs(*image.generationTimeSeconds) /
               double(image.stepCount); // older files hold negative times
        ++timed;
    }
    if (timed == 0)
        return std::nullopt;
    return sum / timed;
}

} // namespace tindrel
