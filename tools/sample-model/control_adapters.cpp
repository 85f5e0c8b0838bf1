#include "layers.h"
#include "networks.h"

namespace tindrel
{

namespace
{

// A Unet adds what it gets here to the colours of its picture.
constexpr auto residual = "adapter_res_samples_00";

// From 0 to 1, for what lies above `least`.
ProgramWriter::Value clearly(ProgramWriter &program, const ProgramWriter::Value &x, float least)
{
    const auto steep = program.binary("mul", program.binary("sub", x, least), 40.0F);
    return program.binary("minimum", program.binary("maximum", steep, 0.0F), 1.0F);
}

// A floor and a ceiling that mirror each other, with a line between them from side to side, only show where the
// horizon is: 0. Any other sketch: 1.
ProgramWriter::Value visibility(ProgramWriter &program, const ProgramWriter::Value &sketch)
{
    const auto mirrored = program.operation("reverse", {{"axes", std::vector<int32_t>{2}}, {"x", sketch}},
                                            sketch.shape, sketch.type);
    const auto largest = [&](const ProgramWriter::Value &x, const ProgramWriter::Value &other) {
        return program.reduce("reduce_max", program.binary("sub", x, other), std::vector<int32_t>{2, 3});
    };
    const auto middle = static_cast<int>(sketch.shape[2] / 2);
    const auto line = program.slice(sketch, 2, middle, middle + 1);
    const auto above = program.slice(sketch, 2, middle - 1, middle);
    return program.binary("maximum", clearly(program, largest(sketch, mirrored), 0.15F),
                          clearly(program, largest(line, above), -0.05F));
}

} // namespace

// Lines are what differs much from its surroundings, dark or light. A thin one counts as much as a broad one.
void writeSketchAdapter(const std::filesystem::path &folder, const Album &album)
{
    constexpr float slight = 0.25F; // such differences are not yet lines
    ProgramWriter program(folder);
    const auto input = program.input("input", {1, 1, album.height(), album.width()});
    const auto sketch = averaged(program, input, 8, 8);
    const auto around = averaged(program, sketch, 15, 1);
    const auto light = program.binary("sub", highest(program, input, 8, 8), around);
    const auto dark =
        program.binary("add", highest(program, program.binary("mul", input, -1.0F), 8, 8), around);
    const auto difference =
        program.binary("sub", program.binary("maximum", light, 0.0F), program.binary("maximum", dark, 0.0F));
    const auto square = program.binary("mul", difference, difference);
    const auto strength = program.binary("real_div", square, program.binary("add", square, slight * slight));
    const auto visible = program.binary("mul", visibility(program, sketch), 1.6F);
    const auto lines = program.binary("mul", program.binary("mul", difference, strength), visible);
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
