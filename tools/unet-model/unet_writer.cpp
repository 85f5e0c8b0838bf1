/*
 * Builds networks with made-up weights, either as a program folder or as one safetensors file.
 * Both ways the layer code asks a callback for each parameter, and madeUpParameter derives the
 * values from name and shape alone, so no state passes between parameters.
 */
#include "unet-model/unet_writer.h"

#include "sample-model/program_writer.h"
#include "sample-model/safetensors_writer.h"
#include "unet-model/open_weights.h"

#include <algorithm>
#include <cmath>

namespace tindrel
{

std::vector<float> madeUp(const std::string &name, int64_t count, double offset, double scale)
{
    uint64_t seed = 0xcbf29ce484222325;
    for (const unsigned char letter : name)
        seed = (seed ^ letter) * 0x100000001b3;
    std::vector<float> result(static_cast<size_t>(count));
    for (size_t i = 0; i < result.size(); i++) {
        // Depends only on seed and position, wrapping modulo 2^64, so a longer array starts with
        // the same values.
        uint64_t z = seed + (i + 1) * 0x9e3779b97f4a7c15;
        z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
        z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
        z ^= z >> 31;
        result[i] = static_cast<float>(offset + scale * (static_cast<double>(z >> 40) / (1 << 23) - 1));
    }
    return result;
}

std::vector<float> madeUpParameter(const std::string &name, const std::vector<int64_t> &shape)
{
    int64_t count = 1;
    for (const int64_t size : shape)
        count *= size;
    // The shape needs a non-zero first dimension. {320, 4, 3, 3} gives 11520 / 320 = 36 inputs,
    // hence a bound of sqrt(3 / 36), about 0.29, and a variance of 1 / 36.
    const int64_t inputs = count / shape.front();
    // Tested before "norm", so that a norm's bias lies around 0 and not around 1.
    if (name.ends_with(".bias"))
        return madeUp(name, count, 0, 0.1);
    if (name.find("norm") != std::string::npos)
        return madeUp(name, count, 1, 0.1);
    return madeUp(name, count, 0, std::sqrt(3.0 / static_cast<double>(inputs)));
}

compute::UNetConfig configOf(const UnetForm &form)
{
    const int64_t channels = form.channels;
    return {.blockOutChannels = {channels, 2 * channels, 4 * channels, 4 * channels},
            .numAttentionHeads = {8, 8, 8, 8},
            .crossAttentionDim = form.contextSize};
}

compute::UNetInputs inputsOf(const UnetForm &form)
{
    return {.rows = 2, .height = form.height, .width = form.width, .type = form.type};
}

void writeUnet(const std::filesystem::path &folder, const UnetForm &form)
{
    ProgramWriter program(folder);
    compute::Layers layers(program, [&](const std::string &name, const compute::Shape &shape) {
        return program.weight(madeUpParameter(name, shape), shape, form.type);
    });
    // Must be set before writeUNet uses the layers.
    layers.attendsByHead = form.hasSplitHeads;
    compute::writeUNet(layers, configOf(form), inputsOf(form));
    program.finish();
}

void writeOpenWeights(const std::filesystem::path &file,
                      const std::function<void(compute::Layers &)> &networks, const std::string &type)
{
    std::vector<TensorToWrite> tensors;
    compute::ProgramBuilder program;
    compute::Layers layers(program, [&](const std::string &name, const compute::Shape &shape) {
        // Copies name, shape and type, since the values are made only when this function is
        // called.
        tensors.push_back({name, type, shape, [=] { return storedAs(type, madeUpParameter(name, shape)); }});
        // An empty constant lets the layers go on building; this program is never written.
        return program.constant("weight", {{"fp32", shape}, {}});
    });
    networks(layers);
    writeSafetensors(file, tensors);
}

} // namespace tindrel
