#pragma once

#include "compute/program/torch_reference/torch_functions.h"

// The other networks of compute/weights in plain operations of the tensor library, with made-up weights.
namespace tindrel::compute::torch
{

// [1, 3, height, width] becomes [1, 8, height, width] of latents, or latents become the image. `channels` are
// those of each level, with two layers.
Numbers encodeImage(const Numbers &image, const std::vector<int64_t> &channels, int64_t groups);
Numbers decodeImage(const Numbers &latents, const std::vector<int64_t> &channels, int64_t groups);

struct TextStates {
    std::vector<Numbers> hidden; // of each layer: [1, tokens, width]
    Numbers last;
    Numbers pooled;
};
// `projection` is the width of the pooled output; 0: it isn't projected.
TextStates readText(const std::vector<int64_t> &tokens, int64_t vocabulary, int64_t width, int64_t layers,
                    int64_t heads, int64_t projection);

} // namespace tindrel::compute::torch
