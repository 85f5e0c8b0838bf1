/*
 * Seeds Torch's global generator and copies its normal numbers into a plain vector, free of Torch
 * types.
 */
#include "torch_normals.h"

#include <ATen/Functions.h>

namespace tindrel::compute
{

std::vector<float> torchNormals(uint32_t seed, int64_t count)
{
    at::manual_seed(seed);
    const at::Tensor values = at::randn({count});
    return {values.data_ptr<float>(), values.data_ptr<float>() + count};
}

} // namespace tindrel::compute
