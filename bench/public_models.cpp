// What the two models of the public hub need in memory, in full size and with made-up weights: "SDXL Turbo" for a
// picture, with and without saving memory, and the assistant on this machine for an answer.
//
// public_models FOLDER [STEPS]
// ONEDNN_MAX_CPU_ISA=AVX2 public_models FOLDER [STEPS]     as on a processor without bfloat16
// The folder keeps the weights, 9.2 GB, for the next time.

#include "compute/language/language_decoder.h"
#include "compute/pipeline/load_pipeline.h"
#include "compute/program/huge_memory.h"
#include "compute/program/kernels/kernels.h"
#include "sample-model/decoder_writer.h"
#include "unet-model/public_model.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>

using namespace tindrel;
using namespace tindrel::compute;

namespace
{

// In GB. Files that are merely mapped don't count: the system may drop their pages at any time.
double memoryInUse()
{
    std::ifstream file("/proc/self/status");
    for (std::string line; std::getline(file, line);)
        if (line.starts_with("RssAnon:"))
            return std::stod(line.substr(8)) * 1024 / 1e9;
    return 0;
}

double secondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void measurePicture(const std::filesystem::path &folder, int steps, bool savesMemory)
{
    auto start = std::chrono::steady_clock::now();
    const auto pipeline = loadPipeline(folder);
    pipeline->reduceMemory = savesMemory;
    const double together = double(pipeline->memoryToLoad()) / 1e9;
    std::printf("SDXL Turbo%s: %.1f GB for all networks, known after %.2f s; ",
                savesMemory ? ", saving memory" : "", together, secondsSince(start));
    std::fflush(stdout);
    pipeline->fitIntoMemory();
    double most = 0, fastest = 1e9;
    const auto image = pipeline->generate({.prompt = "a", .stepCount = steps, .scheduler = Schedulers::lcm},
                                          [&](const DiffusionProgress &) {
                                              fastest = std::min(fastest, secondsSince(start));
                                              start = std::chrono::steady_clock::now();
                                              most = std::max(most, memoryInUse());
                                              return true;
                                          });
    std::printf("%.1f GB in use while drawing; a step takes %.2f s%s\n", most, fastest,
                pipeline->reduceMemory == savesMemory ? "" : "; memory was saved, since all didn't fit");
}

void measureAnswer(const std::filesystem::path &folder)
{
    if (!exists(folder)) {
        const std::filesystem::path growing = folder.parent_path() / "growing";
        writeDecoder(growing, fullSizeDecoder(32), 1);
        rename(growing, folder);
    }
    const double before = memoryInUse(), known = double(LanguageDecoder::check(folder)) / 1e9;
    LanguageDecoder decoder(folder);
    const std::vector<int> tokens(512, 7);
    decoder.read(tokens);
    std::printf("Assistant: %.1f GB for the weights; %.1f GB in use with a text of %zu tokens\n", known,
                memoryInUse() - before, tokens.size());
}

} // namespace

int main(int count, char **words)
{
    try {
        if (count < 2)
            throw std::invalid_argument("usage: public_models FOLDER [STEPS]");
        const std::filesystem::path folder = words[1];
        const int steps = count > 2 ? std::stoi(words[2]) : 2;
        std::printf("Processor: %s\n", kernels().processor);
        writePublicModel(folder / "sdxl-turbo");
        for (const bool savesMemory : {false, true})
            measurePicture(folder / "sdxl-turbo", steps, savesMemory);
        measureAnswer(folder / "assistant");
    } catch (const std::exception &error) {
        std::fprintf(stderr, "public_models: %s\n", error.what());
        return 1;
    }
}
