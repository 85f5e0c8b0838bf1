#pragma once

#include <filesystem>

namespace tindrel
{

// The folder of "SDXL Turbo" as the public hub has it, in full size with made-up weights: 6.9 GB. What is there
// already stays. Its pictures show nothing, but take as long and as much memory.
void writePublicModel(const std::filesystem::path &folder);

} // namespace tindrel
