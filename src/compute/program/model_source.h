#pragma once

#include "compute/model.h"
#include "compute/program/program.h"

#include <functional>

namespace tindrel::compute
{

// What a model says about itself without its weights.
struct Description {
    std::vector<Feature> inputs;
    std::vector<Feature> outputs;
    std::map<std::string, std::string> userFields;
    AttentionImplementation attention = AttentionImplementation::original;
};

// Where a model comes from: a compiled folder, or a program that was written for open weights.
struct ModelSource {
    std::filesystem::path path; // of the folder or weight file; errors name it
    Description description;
    std::function<Program()> readProgram; // the paths of its constants are relative to `path`
};

// Reads "metadata.json", or the head of the program when there is none.
ModelSource compiledModel(const std::filesystem::path &folder);

// What the program itself tells.
Description describe(const Program &program);

} // namespace tindrel::compute
