// One denoising step of a network that tindrel-unet-model wrote.
//
// unet-step FOLDER.mlmodelc [OPTION VALUE]...
//   precision  exact | reduced     reduced: bfloat16 for the inputs of large products
//   threads    N
//   runs       N                   timed runs, after one that is not timed
//   compare    FILE.f32            an output of the same network from elsewhere
//   profile    1                   time by operation

#include "compute/program/loaded_program.h"
#include "compute/program/profile.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <iostream>
#include <sys/resource.h>

using namespace tindrel::compute;

namespace
{

double now()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// The rule of unet_writer.cpp, so that other programs can make the same inputs.
std::vector<float> madeUp(const std::string &name, int64_t count, double scale)
{
    uint64_t seed = 0xcbf29ce484222325;
    for (const unsigned char letter : name)
        seed = (seed ^ letter) * 0x100000001b3;
    std::vector<float> result(size_t(count), 0.0F);
    for (size_t i = 0; i < result.size(); i++) {
        uint64_t z = seed + (i + 1) * 0x9e3779b97f4a7c15;
        z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
        z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
        z ^= z >> 31;
        result[i] = float(scale * (double(z >> 40) / (1 << 23) - 1));
    }
    return result;
}

Tensor inputFor(const Variable &input)
{
    const Shape &shape = input.type.shape;
    if (input.name == "timestep")
        return {shape, std::vector<float>(size_t(elementCount(shape)), 500.0F)};
    if (input.name == "sample")
        return {shape, madeUp("sample", elementCount(shape), std::sqrt(3.0))};
    // Made as [batch, tokens, features], declared as [batch, features, 1, tokens].
    const std::vector<float> context = madeUp("context", elementCount(shape), std::sqrt(3.0));
    Tensor result{shape, std::vector<float>(context.size())};
    const int64_t features = shape[1], tokens = shape[3];
    for (int64_t i = 0; i < int64_t(context.size()); i++) {
        const int64_t batch = i / (features * tokens), token = i / features % tokens, feature = i % features;
        result.values[size_t((batch * features + feature) * tokens + token)] = context[size_t(i)];
    }
    return result;
}

void compare(const Tensor &output, const std::string &file)
{
    std::vector<float> expected(output.values.size());
    std::ifstream stream(file, std::ios::binary);
    stream.read(reinterpret_cast<char *>(expected.data()), std::streamsize(expected.size() * sizeof(float)));
    if (!stream)
        throw std::runtime_error(file + ": is no output of this network");
    double sum = 0, squares = 0, difference = 0, most = 0;
    for (size_t i = 0; i < expected.size(); i++) {
        const double error = output.values[i] - expected[i];
        sum += expected[i];
        squares += double(expected[i]) * expected[i];
        difference += error * error;
        most = std::max(most, std::abs(error));
    }
    const double count = double(expected.size());
    const double deviation = std::sqrt(squares / count - sum * sum / count / count);
    std::printf("difference: %.2e of the deviation, at most %.2e\n",
                std::sqrt(difference / count) / deviation, most / deviation);
}

void measure(int count, char **words)
{
    if (count < 2 || count % 2 == 1)
        throw std::invalid_argument("usage: unet-step FOLDER.mlmodelc [OPTION VALUE]...");
    std::map<std::string, std::string> options{{"precision", "exact"}, {"threads", "0"}, {"runs", "5"}};
    for (int i = 2; i < count; i += 2)
        options[words[i]] = words[i + 1];
    const ModelOptions modelOptions{std::stoi(options["threads"]), options["precision"] == "reduced"};

    double start = now();
    LoadedProgram program(words[1], modelOptions);
    std::vector<Tensor> inputs;
    std::vector<Sizes> shapes;
    for (const Variable &input : program.inputs()) {
        inputs.push_back(inputFor(input));
        shapes.push_back(inputs.back().shape);
    }
    const double opened = now();
    Plan &plan = program.planFor(shapes);
    std::printf("opened in %.2f s, planned in %.2f s: %zu steps, %.2f GB for values\n", opened - start,
                now() - opened, plan.steps().size(), double(plan.memorySize()) / 1e9);

    const NamedTensors result = program.run(inputs);
    if (options.contains("compare"))
        compare(result.begin()->second, options["compare"]);

    std::vector<double> seconds;
    Profile profile;
    if (options.contains("profile"))
        profile.watch(plan);
    const int runs = std::stoi(options["runs"]);
    for (int run = 0; run < runs; run++) {
        start = now();
        program.run(inputs);
        seconds.push_back(now() - start);
    }
    std::ranges::sort(seconds);
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    if (runs > 0)
        std::printf("seconds: median %.3f, least %.3f; peak memory with the mapped file: %.2f GB\n",
                    seconds[seconds.size() / 2], seconds.front(), double(usage.ru_maxrss) * 1024 / 1e9);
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
