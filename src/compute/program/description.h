#pragma once

#include "compute/model.h"

namespace tindrel::compute
{

// What a compiled model folder says about itself without its weights.
struct Description {
    std::vector<Feature> inputs;
    std::vector<Feature> outputs;
    std::map<std::string, std::string> userFields;
};

// Reads "metadata.json", or the head of the program when there is none.
Description readDescription(const std::filesystem::path &modelFolder);

} // namespace tindrel::compute
