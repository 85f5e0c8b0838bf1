#pragma once

#include "compute/program/torch_reference/torch_functions.h"

#include <memory>

namespace tindrel::compute::torch
{

// The network that tools/unet-model writes, with the same weights, in plain operations of the tensor library:
// what the runtime is measured against, in values and in time.
class Unet
{
public:
    explicit Unet(int64_t channels); // of the first level
    ~Unet();

    // [2, 4, height, width], [2], [2, 77, features]
    Numbers run(const Numbers &sample, const Numbers &timesteps, const Numbers &context);

private:
    struct Implementation;
    std::unique_ptr<Implementation> m;
};

} // namespace tindrel::compute::torch
