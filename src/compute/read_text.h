#pragma once

#include <filesystem>
#include <string>

namespace tindrel::compute
{

// The whole text of a file of a model. Throws ModelError.
std::string readText(const std::filesystem::path &path);

} // namespace tindrel::compute
