#pragma once

#include "compute/image.h"
#include "compute/model.h"

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace tindrel::compute
{

// The declared input or output of this name; null when there is none.
const Feature *findFeature(const std::vector<Feature> &features, std::string_view name);
// The same for what a model can't do without. Throws ModelError.
const Feature &requireFeature(const std::vector<Feature> &features, std::string_view name, size_t dimensions,
                              const std::filesystem::path &model);

// The sizes of pictures that an input [rows, channels, height, width] accepts.
struct SizeRange {
    Size usual;
    Size minimum;
    Size maximum;
};
SizeRange sizeRange(const Feature &feature);

// A factor among the model's free texts; none when it is missing or no number.
std::optional<float> numberField(const Model &model, const std::string &key);

// The texts of an optional "ruredezo.json"; none when the file is missing or damaged.
std::optional<std::map<std::string, std::string>> readInfo(const std::filesystem::path &file);

} // namespace tindrel::compute
