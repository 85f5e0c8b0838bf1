#include "layers.h"
#include "networks.h"

#include <cmath>

namespace tindrel
{

namespace
{

constexpr int size = 512;
constexpr int factor = 4;
constexpr int taps = 5;

// Catmull and Rom's curve through neighbouring pixels.
float influence(float distance)
{
    const float d = std::abs(distance);
    if (d < 1) {
        return (1.5F * d - 2.5F) * d * d + 1;
    }
    return d < 2 ? ((-0.5F * d + 2.5F) * d - 4) * d + 2 : 0;
}

} // namespace

void writeUpscaler(const std::filesystem::path &folder)
{
    std::vector<float> kernels; // one for each new pixel of a block
    const auto offset = [](int pixel) { return (static_cast<float>(pixel) + 0.5F) / factor - 0.5F; };
    for (int place = 0; place < factor * factor; ++place) {
        for (int tap = 0; tap < taps * taps; ++tap) {
            const auto row = static_cast<float>(tap / taps - taps / 2);
            const auto column = static_cast<float>(tap % taps - taps / 2);
            kernels.push_back(influence(row - offset(place / factor)) *
                              influence(column - offset(place % factor)));
        }
    }
    ProgramWriter program(folder);
    const auto picture = program.input("input", {1, 3, size, size});
    const auto channels = program.reshape(picture, {3, 1, size, size});
    constexpr int border = taps / 2;
    const auto framed = program.operation("pad",
                                          {{"constant_val", 0.0F},
                                           {"mode", std::string("replicate")},
                                           {"pad", std::vector<int32_t>{border, border, border, border}},
                                           {"x", channels}},
                                          {3, 1, size + 2 * border, size + 2 * border});
    const auto blocks =
        program.convolution(framed, program.weight(kernels, {factor * factor, 1, taps, taps}));
    const auto large =
        program.reshape(shuffled(program, blocks, factor), {1, 3, size * factor, size * factor});
    program.output("activation_out",
                   program.operation("clip", {{"alpha", 0.0F}, {"beta", 255.0F}, {"x", large}}, large.shape));
    program.finish();
}

} // namespace tindrel
