// Damaged and hostile model files must end in an error, never in a crash or a read outside the file.
//
//   ninja -C build/release program_fuzzer
//   build/release/src/compute/program/fuzzing/program_fuzzer -max_total_time=60 -rss_limit_mb=4000 CORPUS
//
// An input is a program text, a zero byte, and the weight file that its constants lie in.

#include "compute/error.h"
#include "compute/program/constants.h"

#include <fstream>
#include <unistd.h>

using namespace tindrel::compute;

namespace
{

// A model folder in memory-backed storage.
const std::filesystem::path &folder()
{
    static const std::filesystem::path path = [] {
        const auto result =
            std::filesystem::path("/dev/shm") / ("program_fuzzer_" + std::to_string(getpid()));
        std::filesystem::create_directories(result / "weights");
        return result;
    }();
    return path;
}

void readAll(Constants &constants, const Statement &statement)
{
    constexpr int64_t most = 1 << 22;
    constants.remember(statement);
    const ValueType &type = statement.results.front().type;
    if (kindOf(type.element) != Kind::real || elementCount(type.shape) > most)
        return;
    constants.evaluate(statement);
    std::vector<float> numbers(size_t(elementCount(type.shape)));
    constants.open(statement)(0, int64_t(numbers.size()), numbers.data());
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    const std::string_view input(data, size);
    const size_t end = std::min(input.find('\0'), size);
    const std::string_view weights = input.substr(std::min(end + 1, size));
    std::ofstream(folder() / "weights" / "weight.bin", std::ios::binary) << weights;
    try {
        const Program program = parseProgram(input.substr(0, end));
        Constants constants(folder());
        for (const Statement &statement : program.statements) {
            if (!Constants::isConstant(statement))
                continue;
            try {
                readAll(constants, statement);
            } catch (const ModelError &) {
            }
        }
    } catch (const ModelError &) {
    }
    return 0;
}
