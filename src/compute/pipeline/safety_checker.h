#pragma once

#include "compute/image.h"
#include "compute/model.h"

#include <filesystem>

namespace tindrel::compute
{

// Judges finished pictures.
class SafetyChecker
{
public:
    explicit SafetyChecker(const std::filesystem::path &folder, const ModelOptions &options = {});

    bool isSafe(const Image &image);

    void prewarm();
    void unload() { m_model.unload(); }

private:
    Model m_model;
};

} // namespace tindrel::compute
