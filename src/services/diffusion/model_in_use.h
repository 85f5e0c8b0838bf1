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

// The request for one picture of a run. Its size is the one that the catalogue states, or the model's own
// where the two don't agree.
compute::SampleInput sampleInput(const compute::StableDiffusionPipeline &pipeline, const RunSettings &run,
                                 const PromptSet &texts, qint64 seed);

} // namespace tindrel
