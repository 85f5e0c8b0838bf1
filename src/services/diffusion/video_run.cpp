/*
 * Renders a video frame by frame and stores it in the library. A run first gets a pipeline for its
 * model, then makes starting images if its camera moves need them. Every frame is then drawn,
 * shown, enlarged where possible, and kept on the disk, from where the film is written at the end.
 * Cancelling is noticed between the steps of a picture and while waiting for room, and leaves as a
 * Cancelled exception. A disk that fills up midway shortens the video, and one that is full at the
 * end makes the finished frames wait.
 */
#include "services/diffusion/video_run.h"

#include "core/disk_space.h"
#include "core/files.h"
#include "core/paths.h"
#include "core/task.h"
#include "records/library_files.h"
#include "services/diffusion/frame_maker.h"
#include "services/diffusion/image_run.h"
#include "services/diffusion/libraries.h"
#include "services/diffusion/pictures.h"
#include "services/diffusion/upscaler.h"
#include "services/diffusion/video_frames.h"
#include "services/diffusion/video_preview.h"
#include "services/log.h"
#include "store/images/picture_file.h"
#include "store/video/video_reader.h"

#include <QElapsedTimer>
#include <QThread>

namespace tindrel
{
namespace
{

[[noreturn]] void refuse(const PictureModel &model)
{
    throw Error(nameOfModel(model) + " can't render videos. Choose a Strovian 3.0 model.");
}

// Reads the first prompt, so the run must have one; check() refuses a run without.
GeneratedVideo::Micro recordOf(const VideoRun &run)
{
    GeneratedVideo::Micro record;
    describe(run, record);
    record.id = QUuid::createUuid();
    record.prompts = run.parameters.promptSets();
    record.seed = run.parameters.prompts.first().seed;
    record.published = true;
    return record;
}

void writeThumbnail(const QString &file, const QImage &picture)
{
    constexpr int quality = 56;
    writeFile(file, images::encoded(picture, "jpeg", quality));
}

// The camera moves over a picture: where the user gave none, each prompt makes one.
bool needsStartImages(const VideoRun &run)
{
    return run.startImage.isNull() && std::ranges::any_of(run.keyframes, &KeyframeSettings::movesPicture);
}

QImage startImage(compute::StableDiffusionPipeline &pipeline, const VideoRun &run,
                  const GenerationPrompt &prompt, Job &job)
{
    // Starting images and frames share one scale of progress: 2 prompts and 30 frames make 32
    // pictures.
    const qsizetype pictureCount = run.parameters.prompts.size() + run.keyframes.size();
    const auto picture = pipeline.generate(sampleInput(pipeline, run, prompt.fullPromptSet(), prompt.seed),
                                           reportTo(job, int(run.madeStartImages.size()), int(pictureCount)));
    // Asked before looking at the picture, so that a cancelled run isn't reported as one without a
    // starting image.
    if (job.isCancelled())
        throw Cancelled();
    if (!picture)
        throw Error("No starting image");
    return fromModel(*picture);
}

// Of the whole run, after so many frames. The pictures that it has made to start from count like them.
double fractionDone(const VideoRun &run, double frames)
{
    // With 2 starting images and 30 frames, 15 finished frames give 17 / 32.
    const double made = double(run.madeStartImages.size());
    return (made + frames) / (made + double(run.keyframes.size()));
}

compute::ProgressHandler reportFrame(Job &job, const VideoRun &run, int frame)
{
    // The handler keeps references to the job and the run, so both must outlive the drawing of the
    // frame.
    return [&job, &run, frame](const compute::DiffusionProgress &progress) {
        // Stays below 1 while the steps run: step 3 of a count of 4 gives 4 / 5. The full share is
        // reached when the frame is done.
        const double share = (progress.step + 1.0) / (progress.stepCount + 1);
        job.progress(fractionDone(run, frame + share),
                     QString("Frame %1 / %2").arg(frame + 1).arg(run.keyframes.size()));
        // A false answer asks the pipeline to stop.
        return !job.isCancelled();
    };
}

void lookAround(QList<GenerationPrompt> &prompts)
{
    for (GenerationPrompt &prompt : prompts)
        prompt.promptSet.prompt.prepend(spherePrompt + QString(' '));
}

// Brings frames to a higher resolution. One that fails is left out of the video; if it is the first one, all
// stay as they are.
class FrameUpscaler
{
public:
    FrameUpscaler(LoadedModels &models, Job &job, const RenderReport &report)
        : m_models(models)
        , m_job(job)
        , m_report(report)
    {
    }

    bool isOn() const { return m_isOn; }
    std::optional<QImage> next(const QImage &frame)
    {
        // The mark is cleared whatever becomes of this frame, so only the very first call can
        // switch the upscaler off.
        const bool isFirst = std::exchange(m_isFirst, false);
        if (!m_isOn)
            return frame;
        try {
            return upscaled(frame, m_models, m_job);
        } catch (const std::exception &error) {
            qCWarning(lcDiffusion) << "A frame was not upscaled:" << error.what();
            // Frames of two sizes must not mix, as the film takes its size from the first one.
            // Once a large frame may be stored, a small one can't follow it and is dropped. At the
            // first frame nothing is stored yet, so the whole video can still stay small.
            if (!isFirst)
                return std::nullopt;
            m_isOn = false;
            m_report.isNotUpscaled(QString::fromUtf8(error.what()));
            return frame;
        }
    }

private:
    LoadedModels &m_models;
    Job &m_job;
    const RenderReport &m_report;
    // Asked once for the whole run, so that a model installed meanwhile doesn't change the size
    // midway.
    bool m_isOn = isUpscalerInstalled();
    bool m_isFirst = true;
};

void renderFrames(compute::StableDiffusionPipeline &pipeline, const VideoRun &run, LoadedModels &models,
                  Job &job, const RenderReport &report, VideoFrames &frames)
{
    if (run.takesOutlines) {
        job.setTitle("Generating Control");
        job.progress("Extracting Vision Features");
    }
    FrameMaker maker(pipeline, run);
    // Writes its films into the folder of the frames. It is destroyed before them and waits for
    // its work then, so the folder is still there for the last film.
    VideoPreview preview(frames.folder(), run.fps, report.showFilm);
    FrameUpscaler upscaler(models, job, report);
    const int frameCount = int(run.keyframes.size());
    for (int i = 0; i < frameCount; ++i) {
        job.setTitle("Generating");
        models.get<ModelInUse>(pipeline.folder()); // where memory is short, the upscaler makes room again
        const std::optional<QImage> frame = maker.next(reportFrame(job, run, i));
        // No frame means that the progress handler asked to stop.
        if (!frame)
            throw Cancelled();
        // Shown before it is enlarged, so the user needn't wait for that.
        report.showFrame(*frame);
        if (upscaler.isOn()) {
            job.setTitle("Upscaling");
            job.progress(fractionDone(run, i + 1), "Converting to High Resolution");
        }
        if (const auto large = upscaler.next(*frame)) {
            try {
                frames.add(*large);
            } catch (const DiskFull &) {
                // Without a single stored frame there is no film to save, so the error goes on to
                // the caller. Otherwise the job tells of the shortened video, and the normal
                // return lets render() store what there is.
                if (frames.count() == 0)
                    throw;
                job.setTitle("The disk is full");
                job.fail(
                    QString("The video ends after %1 of %2 frames.").arg(frames.count()).arg(frameCount));
                return;
            }
            preview.add(*large);
        }
    }
}

void tryToStore(const VideoFrames &frames, GeneratedVideo::Micro &record)
{
    videoFolder().save(record, [&] {
        const QString film = *record.videoFile();
        frames.writeFilm(film);
        writeThumbnail(*record.thumbnailFile(), frames.first());
        writeThumbnail(*record.initThumbnailFile(), frames.first());
        // Read from the finished film, because it can hold fewer frames than were asked for.
        record.durationSeconds = factsOfVideo(film).seconds;
    });
}

bool isFull(const QString &folder)
{
    try {
        requireSpace(folder, 0, {});
        return false;
    } catch (const DiskFull &) {
        // Only a lack of room counts as full; other errors pass through to the caller.
        return true;
    }
}

// Something else may have filled the disk to the end. The frames wait then: they took long to make.
void store(const VideoFrames &frames, GeneratedVideo::Micro &record, Job &job)
{
    while (!job.isCancelled()) {
        try {
            return tryToStore(frames, record);
        } catch (const Error &) {
            // An error while the disk has room has another cause, and waiting would not cure it.
            if (!isFull(paths::documents()))
                throw;
        }
        job.setTitle("The disk is full");
        job.progress("The video is ready, and waits for room");
        // Looks again every second, so a cancel is noticed about that soon. Then the whole saving
        // starts over, from the frames on the disk.
        do
            QThread::sleep(1);
        while (isFull(paths::documents()) && !job.isCancelled());
    }
    throw Cancelled();
}

} // namespace

// The cheap questions come first, and the disk is asked last. For the space, each frame counts
// with three bytes a pixel at the model's picture size.
void VideoRun::check() const
{
    for (const GenerationPrompt &prompt : parameters.prompts)
        checkSeed(prompt.seed);
    if (parameters.prompts.isEmpty())
        throw Error("A video needs a prompt.");
    if (keyframes.isEmpty())
        throw Error("A video needs at least one frame.");
    if (keyframes.size() > mostFrames)
        throw Error(QString("A video has %1 frames at most.").arg(mostFrames));
    if (fps < 1)
        throw Error("A video needs at least one frame a second.");
    if (!rendersVideos(model))
        refuse(model);
    if (startImage.isNull() && !controlImage.isNull())
        throw Error("No starting image"); // a control image only steers one
    const SchedulerType scheduler = parameters.scheduler;
    if (scheduler == SchedulerType::dpmSinglestep || scheduler == SchedulerType::dpmSinglestepKarras)
        throw Error("Scheduler not supported");
    requireSpaceForFrames(keyframes.size(), imageSizeOf(model));
    requireWritable(videoLibraryFolder());
}

GeneratedVideo::Micro render(const VideoRun &request, const QString &modelFolder, LoadedModels &models,
                             Job &job, const RenderReport &report)
{
    job.setTitle("Initializing");
    job.progress("Warming up the AI Pipeline");
    // Work goes on in a copy, which takes up the changed prompts and the starting images made
    // here. The caller's request stays as it was.
    VideoRun run = request;
    const auto model = models.get<ModelInUse>(modelFolder.toStdString());
    compute::StableDiffusionPipeline &pipeline = model->prepare(run);
    // Kinds are compared by address, as each is one shared object. This judges the pipeline that
    // was really loaded, where check() goes by the chosen model.
    if (&pipeline.kind() != &compute::xlKind)
        refuse(run.model);

    QElapsedTimer time;
    time.start();
    // Taken from the request, so the record keeps the user's prompts without the words that
    // lookAround() puts in front.
    GeneratedVideo::Micro record = recordOf(request);
    if (run.is360 == true)
        lookAround(run.parameters.prompts);
    if (needsStartImages(run))
        for (const GenerationPrompt &prompt : run.parameters.prompts)
            run.madeStartImages.append(startImage(pipeline, run, prompt, job));
    VideoFrames frames(run.fps);
    renderFrames(pipeline, run, models, job, report, frames);
    // Measured before storing, so that waiting for room doesn't count as rendering. Loading the
    // model isn't included either.
    record.generationTimeSeconds = float(time.elapsed()) / 1000;
    store(frames, record, job);
    return record;
}

} // namespace tindrel
