#pragma once

#include "compute/pipeline/pipeline.h"
#include "services/diffusion/run_settings.h"

namespace tindrel
{

// A model that pictures are made with, as LoadedModels keeps it between runs.
class ModelInUse
{
public:
    explicit ModelInUse(const std::filesystem::path &folder);

    size_t memoryToLoad() { return m_pipeline->memoryToLoad(); }
    void saveMemory() { m_pipeline->saveMemory(); }

    // Ready for a run: loaded, with the control networks that it needs and no others.
    compute::StableDiffusionPipeline &prepare(const RunSettings &run);

private:
    void addControl(const RunSettings &run);

    std::unique_ptr<compute::StableDiffusionPipeline> m_pipeline;
    bool m_savesMemory; // because of the machine's size
};

// The size of a run's pictures: what the catalogue states, or the model's own where the two don't agree.
QSize pictureSize(const compute::StableDiffusionPipeline &pipeline, const PictureModel &model);

// A picture at the size of a run's: it fills all of it, and what sticks out is cut off. One that shows all
// directions stays whole where the run's do, too.
QImage fitted(const QImage &picture, QSize size, const RunSettings &run);

// The request for one picture of a run.
compute::SampleInput sampleInput(const compute::StableDiffusionPipeline &pipeline, const RunSettings &run,
                                 const PromptSet &texts, qint64 seed);

} // namespace tindrel
