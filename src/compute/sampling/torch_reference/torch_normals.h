#pragma once

#include <cstdint>
#include <vector>

namespace tindrel::compute
{

// What torch.randn() gives after torch.manual_seed().
std::vector<float> torchNormals(uint32_t seed, int64_t count);

} // namespace tindrel::compute
