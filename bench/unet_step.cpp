// One denoising step of a network that tindrel-unet-model wrote, beside the same network in plain operations
// of the tensor library.
//
// unet-step FOLDER.mlmodelc [OPTION VALUE]...
//   threads    N        0: as many as pay
//   runs       N        timed runs, after one that is not timed
//   reduced    0 | 1    1: bfloat16 for the inputs of products
//   torch      0 | 1    0: without the comparison
//   channels   N        as given to tindrel-unet-model
//   profile    0 | 1    1: time by operation

#include "compute/program/loaded_program.h"
#include "compute/program/profile.h"
#include "compute/program/threads.h"
#include "compute/program/torch_reference/torch_unet.h"
#include "unet-model/unet_writer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <iostream>
#include <sys/resource.h>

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
        throw std::invalid_argument("usage: unet-step FOLDER.mlmodelc [OPTION VALUE]...");
    std::map<std::string, int> options{{"threads", 0}, {"runs", 5},    {"reduced", 0},
                                       {"torch", 1},   {"profile", 0}, {"channels", 320}};
    for (int i = 2; i < count; i += 2)
        options.at(words[i]) = std::stoi(words[i + 1]);
    const int threadCount = options["threads"] > 0 ? options["threads"] : coreCount();
    const ThreadCount threads(threadCount);

    LoadedProgram program(words[1], {threadCount, options["reduced"] == 1});
    const Inputs inputs(program.inputs());
    const std::vector<Tensor> values = inputs.inOrderOf(program.inputs());
    std::vector<Sizes> shapes;
    for (const Tensor &value : values)
        shapes.push_back(value.shape);
    const double loading = secondsOf([&] { program.planFor(shapes); });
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
        std::fprintf(stderr, "unet-step: %s\n", error.what());
        return 1;
    }
}
