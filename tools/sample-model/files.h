#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace tindrel
{

// Throws when the file can't be written to its end.
void writeFile(const std::filesystem::path &file, std::string_view content);

// A text as JSON files and programs hold it.
std::string inQuotes(std::string_view text);

} // namespace tindrel
