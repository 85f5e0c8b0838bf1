#include "layers.h"
#include "networks.h"

namespace tindrel
{

namespace
{

// A Unet adds what it gets here to the colours of its picture.
constexpr auto residual = "adapter_res_samples_00";

} // namespace

// Lines are what differs much from its surroundings, dark or light.
void writeSketchAdapter(const std::filesystem::path &folder, const Album &album)
{
    constexpr float slight = 0.25F; // such differences are not yet lines
    ProgramWriter program(folder);
    const auto sketch =
        averaged(program, program.input("input", {1, 1, album.height(), album.width()}), 8, 8);
    const auto difference = program.binary("sub", sketch, averaged(program, sketch, 15, 1));
    const auto square = program.binary("mul", difference, difference);
    const auto strength = program.binary("real_div", square, program.binary("add", square, slight * slight));
    const auto lines = program.binary("mul", program.binary("mul", difference, strength), 1.6F);
    program.output(residual, program.concat({lines, lines, lines}, 1));
    program.userField("method", "scribble");
    program.finish();
}

// Only the tint: a drawing keeps its own light and shade.
void writeColourAdapter(const std::filesystem::path &folder, const Album &album)
{
    ProgramWriter program(folder);
    const auto picture =
        averaged(program, program.input("input", {1, 3, album.height(), album.width()}), 8, 8);
    const auto tint = program.binary("sub", picture, program.reduce("reduce_mean", picture, 1));
    program.output(residual, averaged(program, program.binary("mul", tint, 0.8F), 5, 1));
    program.userField("method", "shuffle");
    program.finish();
}

} // namespace tindrel
