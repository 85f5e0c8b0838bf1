/*
 * Writes whole files and puts text in double quotes, escaping quotes and backslashes.
 */
#include "files.h"

#include <fstream>

namespace tindrel
{

void writeFile(const std::filesystem::path &file, std::string_view content)
{
    std::ofstream stream;
    // Set before `open`, so that a file that can't be opened throws too.
    stream.exceptions(std::ios::failbit | std::ios::badbit);
    stream.open(file, std::ios::binary);
    stream << content;
    // Closing here lets a failed last flush throw; the destructor would swallow it.
    stream.close();
}

std::string inQuotes(std::string_view text)
{
    std::string result = "\"";
    for (const char letter : text) {
        if (letter == '"' || letter == '\\') {
            result += '\\';
        }
        result += letter;
    }
    return result + "\"";
}

} // namespace tindrel
