#pragma once

#include "compute/pipeline/pipeline.h"

namespace tindrel::compute
{

// Image models with open weights, as the public hub has them: folders "unet", "vae", "text_encoder",
// "text_encoder_2", "tokenizer", "tokenizer_2" and "scheduler", each with its "config.json".
bool isOpenModel(const std::filesystem::path &folder);

// Their networks, written as programs. Every parameter has its tensor then; nothing is loaded. Throws
// ModelError.
StableDiffusionPipeline::Models openImageModel(const std::filesystem::path &folder,
                                               const ModelOptions &options = {});

} // namespace tindrel::compute
