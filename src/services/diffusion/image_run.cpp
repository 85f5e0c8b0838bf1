/*
 * Makes one picture from an ImageRun and stores it with its record. A caller can first turn the
 * run into a 360-degree one and check it for space and write access; generate then prepares the
 * model, samples, and saves record and picture together. Cancelling works through the progress
 * handler, which tells the pipeline to stop, and generate turns that into an exception before
 * anything is saved.
 */
#include "services/diffusion/image_run.h"

#include "core/disk_space.h"
#include "core/files.h"
#include "core/paths.h"
#include "core/task.h"
#include "records/library_files.h"
#include "services/diffusion/horizon_grid.h"
#include "services/diffusion/libraries.h"
#include "services/diffusion/pictures.h"
#include "services/log.h"
#include "store/images/picture_file.h"

#include <QElapsedTimer>

namespace tindrel
{
namespace
{

GeneratedImage recordOf(const ImageRun &run, double seconds)
{
    // The record quotes the user's own prompt with its styles, never the root prompt or a preset's
    // texts, so that GenerationPrompt::matches can recognise the picture later.
    const PromptSet texts = run.prompt.fullPromptSet();
    GeneratedImage record;
    describe(run, record);
    record.prompt = texts.prompt;
    record.negativePrompt = texts.negativePrompt;
    record.seed = run.prompt.seed;
    record.imageDestruction = run.parameters.imageStrength;
    // A run without a preset carries the id of a default Preset, so only a chosen one is recorded.
    if (run.preset.id != Preset().id)
        record.presetID = run.preset.id;
    record.generationTimeSeconds.emplace(float(seconds));
    return record;
}

} // namespace

void ImageRun::check() const
{
    constexpr qint64 largestPicture = 5'000'000;
    checkSeed(prompt.seed);
    requireSpace(paths::documents(), largestPicture, "the picture");
    requireWritable(imageLibraryFolder());
}

// Replaces model and root prompt, and with a horizon also the control image and its strengths; the
// user's prompt and seed stay.
void ImageRun::make360(bool withHorizon)
{
    is360 = true;
    model = sphereModel;
    rootPrompt = {.prompt = spherePrompt};
    if (!withHorizon)
        return;
    controlImage = horizonGrid();
    controlStrength = 0.42;
    colorControlStrength = 0;
}

PromptSet ImageRun::request() const
{
    // Returns early, so a preset also leaves out the root prompt and the styles.
    if (preset.id != Preset().id)
        return preset.promptSet;
    const PromptSet texts = prompt.fullPromptSet();
    const auto joined = [](const QString &root, const QString &text) {
        // The root "a" and the text "b" give "a b"; an empty root adds no leading space.
        return root.isEmpty() ? text : root + ' ' + text;
    };
    return {joined(rootPrompt.prompt, texts.prompt), joined(rootPrompt.negativePrompt, texts.negativePrompt)};
}

compute::ProgressHandler reportTo(Job &job, int before, int pictureCount)
{
    // The handler keeps a reference to the job, which must outlive it.
    return [&job, before, pictureCount](const compute::DiffusionProgress &progress) {
        const int done = progress.step + 1;
        // Step 0 of 4 counts as 1 / 5. For the second of two pictures that is (1 + 0.2) / 2, or
        // 0.6 of the whole job.
        const int total = progress.stepCount + 1;
        job.setTitle("Generating");
        job.progress((before + double(done) / total) / pictureCount,
                     QString("Step %1 / %2").arg(done).arg(total));
        return !job.isCancelled();
    };
}

GeneratedImage generate(const ImageRun &run, const QString &modelFolder, LoadedModels &models, Job &job)
{
    job.setTitle("Initializing");
    job.progress("Warming up the AI Pipeline");
    const auto model = models.get<ModelInUse>(modelFolder.toStdString());
    compute::StableDiffusionPipeline &pipeline = model->prepare(run);
    qCInfo(lcDiffusion) << "Created Pipeline";
    const compute::SampleInput input = sampleInput(pipeline, run, run.request(), run.prompt.seed);
    QElapsedTimer time;
    time.start();
    const std::optional<compute::Image> picture = pipeline.generate(input, reportTo(job));
    // Comes before the test for a missing picture, or a cancelled run without one would be
    // reported as unsafe.
    if (job.isCancelled())
        throw Cancelled();
    if (!picture)
        throw UnsafePicture();
    qCInfo(lcDiffusion) << "Generated Images";
    // The clock started after the model was prepared, so loading isn't counted; milliseconds
    // become seconds.
    const GeneratedImage record = recordOf(run, double(time.elapsed()) / 1000);
    imageFolder().save(record, [&] { writePicture(record, fromModel(*picture)); });
    qCInfo(lcDiffusion) << "Wrote Generation Results";
    return record;
}

void writePicture(const GeneratedImage &record, const QImage &picture)
{
    constexpr int quality = 68;
    writeFile(imageLibraryFolder() + '/' + idText(record.id) + ".heic",
              images::encoded(picture, "heic", quality));
}

} // namespace tindrel
