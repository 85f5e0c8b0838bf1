#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace tindrel
{

// A denoising network in the structure and spelling of the catalogue's archives, with weights that are made
// up by a fixed rule. Its full size measures the speed of the model runtime; small ones test it.
struct UnetForm {
    int64_t channels = 320; // of the first level; a multiple of 32
    int64_t contextSize = 768;
    int64_t height = 64;
    int64_t width = 64;
    std::string type = "fp16";  // or "fp32"
    bool hasSplitHeads = false; // attention head by head, as einsum operations
};

// Element i is offset + scale * u, with u in [-1, 1) taken from the top 24 bits of splitmix64 at position i,
// seeded with the FNV-1a hash of the name: so other programs can make the same weights.
std::vector<float> madeUp(const std::string &name, int64_t count, double offset, double scale);

// The same for a parameter of a network, in a size that keeps numbers neither growing nor vanishing from
// layer to layer.
std::vector<float> madeUpParameter(const std::string &name, const std::vector<int64_t> &shape);

// Writes the folder, which should be called "….mlmodelc".
void writeUnet(const std::filesystem::path &folder, const UnetForm &form);

} // namespace tindrel
