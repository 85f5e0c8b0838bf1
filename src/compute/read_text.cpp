/*
 * Reads a regular file whole and unchanged, or throws a ModelError that names the path.
 */
#include "compute/read_text.h"

#include "compute/error.h"

#include <fstream>
#include <iterator>

namespace tindrel::compute
{

std::string readText(const std::filesystem::path &path)
{
    std::ifstream file;
    if (std::filesystem::is_regular_file(path)) // reading from anything else may never end
        file.open(path, std::ios::binary);
    // An unopened stream gives an empty string here; the check below tells that from an empty
    // file.
    std::string result(std::istreambuf_iterator<char>(file), {});
    if (!file.is_open() || !file)
        throw ModelError(path.string() + ": cannot be read. Download the model again.");
    return result;
}

} // namespace tindrel::compute
