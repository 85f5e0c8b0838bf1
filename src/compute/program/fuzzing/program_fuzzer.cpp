// Damaged and hostile model files must end in an error, never in a crash, a hang or a full memory.
//
//   ninja -C build/release program_fuzzer
//   build/release/src/compute/program/fuzzing/program_fuzzer -runs=50000 -rss_limit_mb=1000 -timeout=20
//   CORPUS
//
// An input is a program text, a zero byte, and the weight file that its constants lie in. What can be planned
// is run too, where that is quick. CORPUS is a folder of such inputs to begin with; with the variable
// SHOW_ERRORS, each error is printed.

#include "compute/error.h"
#include "compute/program/loaded_program.h"

#include <fstream>
#include <iostream>
#include <random>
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

void tryModel()
{
    constexpr size_t quick = 1 << 22; // bytes
    LoadedProgram program(compiledModel(folder()), {.threads = 1});
    std::vector<Sizes> shapes;
    for (const Variable &input : program.inputs()) {
        shapes.push_back(input.type.shape);
        for (int64_t &size : shapes.back())
            size = size < 0 ? 2 : size;
    }
    if (program.planFor(shapes).memorySize() > quick)
        return;
    std::vector<Tensor> inputs;
    for (const Sizes &shape : shapes)
        inputs.push_back({shape, std::vector<float>(size_t(elementCount(shape)), 0.5F)});
    program.run(inputs);
}

// Names, numbers and signs of a program.
std::vector<std::string> words(std::string_view text)
{
    std::vector<std::string> result;
    bool isOpen = false;
    for (const char c : text) {
        const bool isLetter = std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '.' || c == '-';
        if (isLetter && isOpen)
            result.back() += c;
        else
            result.emplace_back(1, c);
        isOpen = isLetter;
    }
    return result;
}

} // namespace

extern "C" size_t LLVMFuzzerMutate(char *data, size_t size, size_t largest);

// Changes whole words, so that most damaged programs get past the parser.
extern "C" size_t LLVMFuzzerCustomMutator(char *data, size_t size, size_t largest, unsigned seed)
{
    std::minstd_rand random(seed);
    const std::string input(data, size);
    const size_t end = std::min(input.find('\0'), size);
    std::vector<std::string> text = words(std::string_view(input).substr(0, end));
    if (random() % 8 == 0 || text.empty())
        return LLVMFuzzerMutate(data, size, largest);
    const char *odd[] = {"0",       "-1",  "1",    "3",     "65536", "4294967296",
                         "0x1p+80", "nan", "fp16", "int32", "bool",  "string"};
    for (size_t changes = 1 + random() % 3; changes > 0; changes--) {
        std::string &word = text[random() % text.size()];
        switch (random() % 3) {
        case 0:
            word.clear();
            break;
        case 1:
            word = odd[random() % std::size(odd)];
            break;
        default:
            word = text[random() % text.size()];
        }
    }
    std::string result;
    for (const std::string &word : text)
        result += word;
    result += input.substr(end);
    result.resize(std::min(result.size(), largest));
    std::ranges::copy(result, data);
    return result.size();
}

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    static const bool showsErrors = std::getenv("SHOW_ERRORS") != nullptr;
    const std::string_view input(data, size);
    const size_t end = std::min(input.find('\0'), size);
    std::ofstream(folder() / "model.mil", std::ios::binary) << input.substr(0, end);
    std::ofstream(folder() / "weights" / "weight.bin", std::ios::binary)
        << input.substr(std::min(end + 1, size));
    try {
        tryModel();
    } catch (const ModelError &error) {
        if (showsErrors)
            std::cerr << error.what() << '\n';
    }
    return 0;
}
