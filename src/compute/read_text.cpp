#include "compute/read_text.h"

#include "compute/error.h"

#include <fstream>
#include <iterator>

namespace tindrel::compute
{

std::string readText(const std::filesystem::path &path)
{
    std::ifstream file(path, std::ios::binary);
    std::string result(std::istreambuf_iterator<char>(file), {});
    if (!file)
        throw ModelError(path.string() + ": cannot be read. Download the model again.");
    return result;
}

} // namespace tindrel::compute
