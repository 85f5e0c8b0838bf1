#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace tindrel
{

// A denoising network in the structure and spelling of the catalogue's archives, with weights that are made
// up by a fixed rule. Its full size measures the speed of the model runtime; small ones test it.
struct UnetForm {
    int64_t channels = 320; // of the first level; a multiple of 32
    int64_t contextSize = 768;
    int64_t height = 64;
    int64_t width = 64;
    std::string type = "fp16";     // or "fp32"
    bool hasSplitHeads = false;    // attention head by head, as einsum operations
    std::filesystem::path weights; // a folder of NAME.f32 files to use in place of made-up weights
};

// Writes the folder, which should be called "….mlmodelc".
void writeUnet(const std::filesystem::path &folder, const UnetForm &form);

} // namespace tindrel
