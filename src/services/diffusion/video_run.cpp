#include "services/diffusion/video_run.h"

#include "core/files.h"
#include "core/task.h"
#include "services/diffusion/frame_maker.h"
#include "services/diffusion/image_run.h"
#include "services/diffusion/libraries.h"
#include "services/diffusion/pictures.h"
#include "services/diffusion/upscaler.h"
#include "services/diffusion/video_frames.h"
#include "store/images/picture_file.h"
#include "store/video/video_reader.h"

#include <QElapsedTimer>

namespace tindrel
{
namespace
{

[[noreturn]] void refuse(const PictureModel &model)
{
    throw Error(nameOfModel(model) + " can't render videos. Choose a Strovian 3.0 model.");
}

GeneratedVideo::Micro recordOf(const VideoRun &run)
{
    GeneratedVideo::Micro record;
    describe(run, record);
    record.id = QUuid::createUuid();
    record.prompts = run.parameters.promptSets();
    record.seed = run.parameters.seed;
    record.published = true;
    record.is360 = run.is360;
    return record;
}

void writeThumbnail(const QString &file, const QImage &picture)
{
    constexpr int quality = 56;
    writeFile(file, images::encoded(picture, "jpeg", quality));
}

// The camera moves over a picture: where the user gave none, the first prompt makes one.
QImage madeStartImage(compute::StableDiffusionPipeline &pipeline, const VideoRun &run, Job &job)
{
    const GenerationPrompt &prompt = run.parameters.prompts.first();
    const auto picture =
        pipeline.generate(sampleInput(pipeline, run, prompt.fullPromptSet(), prompt.seed), reportTo(job));
    if (job.isCancelled())
        throw Cancelled();
    if (!picture)
        throw Error("No starting image");
    return fromModel(*picture);
}

compute::ProgressHandler reportFrame(Job &job, int frame, int frameCount)
{
    return [&job, frame, frameCount](const compute::DiffusionProgress &progress) {
        const double share = (progress.step + 1.0) / (progress.stepCount + 1);
        job.progress((frame + share) / frameCount, QString("Frame %1 / %2").arg(frame + 1).arg(frameCount));
        return !job.isCancelled();
    };
}

bool deservesPreview(int frameCount)
{
    return frameCount < 5 || frameCount % 10 == 0;
}

void lookAround(QList<GenerationPrompt> &prompts)
{
    for (GenerationPrompt &prompt : prompts)
        prompt.promptSet.prompt.prepend(spherePrompt + QString(' '));
}

void renderFrames(compute::StableDiffusionPipeline &pipeline, const VideoRun &run, LoadedModels &models,
                  Job &job, const ShowFrame &show, VideoFrames &frames)
{
    if (!run.controlImage.isNull()) {
        job.setTitle("Generating Control");
        job.progress("Extracting Vision Features");
    }
    FrameMaker maker(pipeline, run);
    const int frameCount = int(run.keyframes.size());
    while (frames.count() < frameCount) {
        job.setTitle("Generating");
        const std::optional<QImage> frame = maker.next(reportFrame(job, frames.count(), frameCount));
        if (!frame)
            throw Cancelled();
        if (isUpscalerInstalled()) {
            job.setTitle("Upscaling");
            job.progress((frames.count() + 1.0) / frameCount, "Converting to High Resolution");
        }
        frames.add(upscaled(*frame, models));
        show(*frame, deservesPreview(frames.count()) ? frames.preview() : QString());
    }
}

// The video and its pictures, all of them or none.
void store(const VideoFrames &frames, GeneratedVideo::Micro &record)
{
    const QString film = *record.videoFile();
    try {
        frames.writeFilm(film);
        writeThumbnail(*record.thumbnailFile(), frames.first());
        writeThumbnail(*record.initThumbnailFile(), frames.first());
        record.durationSeconds = factsOfVideo(film).seconds;
    } catch (...) {
        videoFolder().remove(record);
        throw;
    }
}

} // namespace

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
    if (enableControl && startImage.isNull() && !controlImage.isNull())
        throw Error("No starting image"); // a control image only steers one
    const SchedulerType scheduler = parameters.scheduler;
    if (scheduler == SchedulerType::dpmSinglestep || scheduler == SchedulerType::dpmSinglestepKarras)
        throw Error("Scheduler not supported");
}

GeneratedVideo::Micro render(const VideoRun &request, const QString &modelFolder, LoadedModels &models,
                             Job &job, const ShowFrame &show)
{
    job.setTitle("Initializing");
    job.progress("Warming up the AI Pipeline");
    VideoRun run = request;
    const auto model = models.get<ModelInUse>(modelFolder.toStdString());
    compute::StableDiffusionPipeline &pipeline = model->prepare(run);
    if (&pipeline.kind() != &compute::xlKind)
        refuse(run.model);

    QElapsedTimer time;
    time.start();
    GeneratedVideo::Micro record = recordOf(request);
    if (run.is360)
        lookAround(run.parameters.prompts);
    if (run.startImage.isNull())
        run.startImage = madeStartImage(pipeline, run, job);
    VideoFrames frames(run.fps);
    renderFrames(pipeline, run, models, job, show, frames);
    store(frames, record);
    record.generationTimeSeconds = float(time.elapsed()) / 1000;
    return record;
}

} // namespace tindrel
