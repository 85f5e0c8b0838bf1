#pragma once

#include "compute/program/torch_reference/torch_functions.h"

#include <memory>

namespace tindrel::compute::torch
{

struct UnetSizes {
    std::vector<int64_t> channels; // by level, as the rest
    std::vector<int64_t> heads;    // 0 where nothing attends
    std::vector<int64_t> depths;   // transformer layers in a row
    int64_t timeIdWidth = 0;       // of each size value, for networks that see them and the pooled text
};

// The denoising network of compute/weights, in plain operations of the tensor library: what the runtime is
// measured against, in values and in time.
class Unet
{
public:
    explicit Unet(int64_t channels); // as tools/unet-model writes it, with so many on the first level
    explicit Unet(UnetSizes sizes);
    ~Unet();

    // [rows, 4, height, width], [rows], [rows, tokens, features]; [rows, features] and [rows, ids]
    Numbers run(const Numbers &sample, const Numbers &timesteps, const Numbers &context,
                const Numbers &pooledText = {}, const Numbers &timeIds = {});

private:
    struct Implementation;
    std::unique_ptr<Implementation> m;
};

} // namespace tindrel::compute::torch
