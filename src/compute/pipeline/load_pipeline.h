#pragma once

#include "compute/pipeline/pipeline.h"

#include <filesystem>
#include <memory>
#include <vector>

namespace tindrel::compute
{

// Recognises a model folder by its content and builds the pipeline that fits it. Reads descriptions only; the
// models themselves load when they are first used. Throws when the folder holds no diffusion model.
std::unique_ptr<StableDiffusionPipeline> loadPipeline(const std::filesystem::path &folder,
                                                      const ModelOptions &options = {});

// The pipelines of all model folders in `folder`, in the order that people expect ("2" before "10").
// What is no model folder is left out.
std::vector<std::unique_ptr<StableDiffusionPipeline>> loadPipelines(const std::filesystem::path &folder,
                                                                    const ModelOptions &options = {});

} // namespace tindrel::compute
