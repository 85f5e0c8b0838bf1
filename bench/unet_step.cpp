// One denoising step of a network that tindrel-unet-model wrote, beside the same network in plain operations
// of the tensor library.
//
// unet_step FOLDER.mlmodelc [OPTION VALUE]...
//   threads    N        0: as many as pay
//   runs       N        timed runs, after one that is not timed
//   reduced    0 | 1    1: bfloat16 for the inputs of products
//   torch      0 | 1    0: without the comparison
//   channels   N        as given to tindrel-unet-model
//   loads      N        more loads, beside reading the weight file and widening its numbers, and nothing else
//   profile    0 | 1    1: time by operation

#include "compute/program/huge_memory.h"
#include "compute/program/kernels/kernels.h"
#include "compute/program/loaded_program.h"
#include "compute/program/profile.h"
#include "compute/program/threads.h"
#include "compute/program/torch_reference/torch_unet.h"
#include "unet-model/unet_writer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <fcntl.h>
#include <iostream>
#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

using namespace tindrel;
using namespace tindrel::compute;

namespace
{

template <class Function>
double secondsOf(Function function)
{
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double median(std::vector<double> numbers)
{
    std::ranges::sort(numbers);
    return numbers[numbers.size() / 2];
}

// The root of the mean square difference, as a part of what is expected.
double difference(const std::vector<float> &result, const std::vector<float> &expected)
{
    double errors = 0, squares = 0;
    for (size_t i = 0; i < expected.size(); i++) {
        errors += std::pow(double(result[i]) - double(expected[i]), 2);
        squares += std::pow(double(expected[i]), 2);
    }
    return std::sqrt(errors / squares);
}

double peakMemory()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) * 1024 / 1e9;
}

// What loading cannot do without.
void readAndWiden(const std::filesystem::path &folder)
{
    const std::string file = (folder / "weights" / "weight.bin").string();
    const int descriptor = open(file.c_str(), O_RDONLY);
    const auto size = int64_t(std::filesystem::file_size(file));
    void *mapped = mmap(nullptr, size_t(size), PROT_READ, MAP_SHARED, descriptor, 0);
    close(descriptor);
    if (mapped == MAP_FAILED)
        throw std::runtime_error(file + ": cannot be read");
    constexpr int64_t piece = 1 << 20;
    const int64_t count = size / 2;
    const auto memory = hugeMemory(size_t(count) * sizeof(float));
#pragma omp parallel for schedule(dynamic)
    for (int64_t first = 0; first < count; first += piece)
        kernels().widenHalves(static_cast<const std::byte *>(mapped) + 2 * first,
                              std::min(piece, count - first),
                              reinterpret_cast<float *>(memory.get()) + first);
    munmap(mapped, size_t(size));
}

struct Inputs {
    torch::Numbers sample, timesteps, context;

    explicit Inputs(const std::vector<Variable> &declared)
    {
        for (const Variable &input : declared) {
            const Sizes &shape = input.type.shape;
            const int64_t count = elementCount(shape);
            if (input.name == "sample")
                sample = {shape, madeUp("sample", count, 0, std::sqrt(3.0))};
            else if (input.name == "timestep")
                timesteps = {shape, std::vector<float>(size_t(count), 500)};
            else
                context = {{shape[0], shape[3], shape[1]}, madeUp("context", count, 0, std::sqrt(3.0))};
        }
    }

    std::vector<Tensor> inOrderOf(const std::vector<Variable> &declared) const
    {
        std::vector<Tensor> result;
        for (const Variable &input : declared) {
            const torch::Numbers numbers = input.name == "sample"     ? sample
                                           : input.name == "timestep" ? timesteps
                                                                      : torch::transpose(context, {0, 2, 1});
            result.push_back({input.type.shape, numbers.values});
        }
        return result;
    }
};

void measure(int count, char **words)
{
    if (count < 2 || count % 2 == 1)
        throw std::invalid_argument("usage: unet_step FOLDER.mlmodelc [OPTION VALUE]...");
    std::map<std::string, int> options{{"threads", 0}, {"runs", 3},       {"reduced", 0}, {"torch", 1},
                                       {"profile", 0}, {"channels", 320}, {"loads", 0}};
    for (int i = 2; i < count; i += 2)
        options.at(words[i]) = std::stoi(words[i + 1]);
    const int threadCount = options["threads"] > 0 ? options["threads"] : coreCount();
    const ThreadCount threads(threadCount);

    LoadedProgram program(compiledModel(words[1]), {threadCount, options["reduced"] == 1});
    const Inputs inputs(program.inputs());
    const std::vector<Tensor> values = inputs.inOrderOf(program.inputs());
    std::vector<Sizes> shapes;
    for (const Tensor &value : values)
        shapes.push_back(value.shape);
    const auto loadAll = [&](LoadedProgram &loaded) {
        loaded.planFor(shapes);
        loaded.load();
    };
    const double loading = secondsOf([&] { loadAll(program); });
    Plan &plan = program.planFor(shapes);
    NamedTensors result = program.run(values);
    std::printf("%d threads; loaded in %.2f s; %.2f GB of weights, %.2f GB for values; peak with the mapped "
                "file %.2f GB\n",
                threadCount, loading, double(plan.weightSize()) / 1e9, double(plan.memorySize()) / 1e9,
                peakMemory());

    std::unique_ptr<torch::Unet> plain;
    if (options["torch"]) {
        plain = std::make_unique<torch::Unet>(options["channels"]);
        const torch::Numbers expected = plain->run(inputs.sample, inputs.timesteps, inputs.context);
        std::printf("difference: %.1e\n", difference(result.begin()->second.values, expected.values));
    }
    std::vector<double> loads, reads;
    for (int load = 0; load < options["loads"]; load++) {
        reads.push_back(secondsOf([&] { readAndWiden(words[1]); }));
        LoadedProgram again(compiledModel(words[1]), {threadCount, options["reduced"] == 1});
        loads.push_back(secondsOf([&] { loadAll(again); }));
    }
    if (!loads.empty())
        std::printf("loading: %.2f s; reading and widening alone: %.2f s; ratio %.2f\n", median(loads),
                    median(reads), median(loads) / median(reads));
    Profile profile;
    if (options["profile"])
        profile.watch(plan);
    std::vector<double> own, others;
    for (int run = 0; run < options["runs"]; run++) {
        own.push_back(secondsOf([&] { program.run(values); }));
        if (plain)
            others.push_back(secondsOf([&] { plain->run(inputs.sample, inputs.timesteps, inputs.context); }));
    }
    std::printf("a step: %.3f s, at best %.3f\n", median(own), std::ranges::min(own));
    if (plain)
        std::printf("plain operations: %.3f s, at best %.3f; ratio %.2f\n", median(others),
                    std::ranges::min(others), median(own) / median(others));
    profile.print(std::cout);
}

} // namespace

int main(int count, char **words)
{
    try {
        measure(count, words);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "unet_step: %s\n", error.what());
        return 1;
    }
}
