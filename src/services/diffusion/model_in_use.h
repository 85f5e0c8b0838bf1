#pragma once

#include "compute/pipeline/pipeline.h"
#include "services/diffusion/run_settings.h"

namespace tindrel
{

// The model that pictures are made with. It stays loaded until a run wants another one. Used on the engine's
// compute thread only.
class ModelInUse
{
public:
    // Ready for a run, with the control networks that it needs and no others.
    compute::StableDiffusionPipeline &prepare(const QString &folder, const RunSettings &run);

private:
    void addControl(const QString &folder, const RunSettings &run);

    QString m_folder;
    std::unique_ptr<compute::StableDiffusionPipeline> m_pipeline;
    bool m_savesMemory = false; // because of the machine's size
};

// The size of a run's pictures: what the catalogue states, or the model's own where the two don't agree.
QSize pictureSize(const compute::StableDiffusionPipeline &pipeline, AIModel model);

// The request for one picture of a run.
compute::SampleInput sampleInput(const compute::StableDiffusionPipeline &pipeline, const RunSettings &run,
                                 const PromptSet &texts, qint64 seed);

} // namespace tindrel
