// The networks of image models with open weights, at full size and with made-up weights, in turns:
//   - a step of the catalogue's Unet as a compiled folder, and as open weights
//   - the decoder that turns latents into a picture of 512 × 512
//
// open_weights FOLDER [RUNS [THREADS]]
// The folder keeps the weights, 3.6 GB, for the next time.

#include "unet-model/open_weights.h"
#include "compute/program/loaded_program.h"
#include "compute/program/threads.h"
#include "compute/weights/open_network.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

using namespace tindrel;
using namespace tindrel::compute;

namespace
{

struct Measured {
    const char *name;
    LoadedProgram program;
    std::vector<Tensor> inputs = {};
    std::vector<double> seconds = {};
    Tensor result = {};

    Measured(const char *title, const ModelSource &source, int threads)
        : name(title)
        , program(source, {.threads = threads})
    {
        for (const Variable &input : program.inputs())
            inputs.push_back({input.type.shape, madeUp(input.name, elementCount(input.type.shape), 0, 1.7)});
        run();
        seconds.clear();
    }

    void run()
    {
        const auto start = std::chrono::steady_clock::now();
        result = program.run(inputs).begin()->second;
        seconds.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }

    double median()
    {
        std::ranges::sort(seconds);
        return seconds[seconds.size() / 2];
    }
};

ModelSource openWeights(const std::filesystem::path &file, const std::function<void(Layers &)> &network)
{
    if (!exists(file))
        writeOpenWeights(file, network);
    ParameterFile weights(file);
    return openNetwork(weights, network);
}

void measure(const std::filesystem::path &folder, int runs, int threads)
{
    const UnetForm form;
    create_directories(folder);
    const std::filesystem::path unetFolder = folder / "unet.mlmodelc";
    if (!exists(unetFolder / "model.mil"))
        writeUnet(unetFolder, form);
    Measured compiled("compiled Unet, two rows", compiledModel(unetFolder), threads);
    Measured open("the same as open weights",
                  openWeights(folder / "unet.safetensors",
                              [&](Layers &layers) { writeUNet(layers, configOf(form), inputsOf(form)); }),
                  threads);
    Measured decoder("decoder for 512 x 512",
                     openWeights(folder / "decoder.safetensors",
                                 [](Layers &layers) { writeImageDecoder(layers, {}, 512, 512); }),
                     threads);
    for (int run = 0; run < runs; run++)
        for (Measured *network : {&compiled, &open, &decoder})
            network->run();
    std::printf("%d threads; both Unets give the same: %s\n", threads,
                compiled.result == open.result ? "yes" : "no");
    for (Measured *network : {&compiled, &open, &decoder})
        std::printf("%-26s %.3f s, %.2f of a step\n", network->name, network->median(),
                    network->median() / compiled.median());
}

} // namespace

int main(int count, char **words)
{
    try {
        if (count < 2)
            throw std::invalid_argument("usage: open_weights FOLDER [RUNS [THREADS]]");
        const auto number = [&](int place, int otherwise) {
            return count > place ? std::stoi(words[place]) : otherwise;
        };
        measure(words[1], number(2, 5), number(3, coreCount()));
    } catch (const std::exception &error) {
        std::fprintf(stderr, "open_weights: %s\n", error.what());
        return 1;
    }
}
