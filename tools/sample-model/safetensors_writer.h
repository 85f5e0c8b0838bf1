#pragma once

#include "compute/model.h"

#include <cstddef>
#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace tindrel
{

// A tensor of a published weight file. Its bytes are asked for when it is its turn, so files of any size can
// be written.
struct TensorToWrite {
    std::string name;
    std::string type; // "F32", "F16", "BF16", "U32" …
    compute::Shape shape;
    std::function<std::vector<std::byte>()> data;

    // Numbers, stored as "F32", "F16" or "BF16".
    static TensorToWrite reals(std::string name, compute::Shape shape, std::vector<float> numbers,
                               std::string type = "F32");
};

// Numbers as a weight file holds them.
std::vector<std::byte> storedAs(const std::string &type, std::span<const float> numbers);

// Writes a file "….safetensors". Throws when it can't be written to its end.
void writeSafetensors(const std::filesystem::path &file, const std::vector<TensorToWrite> &tensors);

} // namespace tindrel
