#pragma once

#include <filesystem>

// Small models with open weights, as the public hub publishes large ones: the local service plays the hub
// with them. The target `sample_hub` writes them to `sample-models/hub` in the build folder, each in the
// folder OWNER/NAME of the model that it stands for.
namespace tindrel
{

// Pictures of the motifs that sample-model/drawings has.
void writePictureModel(const std::filesystem::path &folder);

} // namespace tindrel
