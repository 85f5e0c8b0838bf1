#include "contours.h"
#include "layers.h"
#include "networks.h"
#include "sketched.h"

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;

// What a Unet takes from an adapter.
constexpr auto residual = "adapter_res_samples_00";

// From 0 to 1, for what lies above `least`.
Value clearly(ProgramWriter &program, const Value &x, float least)
{
    const auto steep = program.binary("mul", program.binary("sub", x, least), 40.0F);
    return limited(program, steep);
}

// A floor and a ceiling that mirror each other, with a line between them from side to side, only show where the
// horizon is: 0. Any other sketch: 1.
Value visibility(ProgramWriter &program, const Value &sketch)
{
    const auto mirrored = program.operation("reverse", {{"axes", std::vector<int32_t>{2}}, {"x", sketch}},
                                            sketch.shape, sketch.type);
    const auto largest = [&](const Value &x, const Value &other) {
        return program.reduce("reduce_max", program.binary("sub", x, other), std::vector<int32_t>{2, 3});
    };
    const auto middle = static_cast<int>(sketch.shape[2] / 2);
    const auto line = program.slice(sketch, 2, middle, middle + 1);
    const auto above = program.slice(sketch, 2, middle - 1, middle);
    return program.binary("maximum", clearly(program, largest(sketch, mirrored), 0.15F),
                          clearly(program, largest(line, above), -0.05F));
}

Value inverse(ProgramWriter &program, const Value &x)
{
    return program.binary("sub", 1.0F, x);
}

constexpr int gridSize = 4;   // pixels
constexpr float line = 0.35F; // what differs as much from its surroundings

// How much each place of the grid differs from its surroundings, dark or light, however thin that is.
Value contrastOf(ProgramWriter &program, const Value &picture)
{
    constexpr int surroundings = 31;
    const auto around = averaged(program, averaged(program, picture, gridSize, gridSize), surroundings, 1);
    const auto negative = program.binary("mul", picture, -1.0F);
    const auto light = program.binary("sub", highest(program, picture, gridSize, gridSize), around);
    const auto dark = program.binary("add", highest(program, negative, gridSize, gridSize), around);
    return program.binary("maximum", light, dark);
}

// What makes the outlines of a photo as clear as ink on paper, for which it is 1. They are scaled by the
// brightest one, and once more, as few come near it. Noise is alike everywhere, and never makes a line.
Value clarityOf(ProgramWriter &program, const Value &contrast)
{
    constexpr float ink = 0.8F;
    constexpr float highestNoise = 4; // times its mean
    constexpr float least = 0.02F;
    const std::vector<int32_t> all{2, 3};
    const auto brightest = program.binary("mul", program.reduce("reduce_max", contrast, all), 1 / ink);
    const auto outline = program.binary("mul", program.binary("mul", brightest, brightest), line);
    const auto noise = program.binary("mul", program.reduce("reduce_mean", contrast, all), highestNoise);
    const auto faintest = program.binary("maximum", program.binary("maximum", outline, noise), least);
    return program.binary("maximum", program.binary("real_div", line, faintest), 1.0F);
}

// What the lines of a sketch mean, on the grid: each place is 0 or 1.
class Sketch
{
public:
    Sketch(ProgramWriter &program, const Value &lines)
        : m_program(program)
        , m_drawn(toSides(lines, 4))
        , m_lines(continued(toSides(m_drawn, 16), rows, true, 16))
    {
    }

    struct Shapes {
        Value land;   // stands on the lower edge; with the things in it
        Value lights; // float in the sky
        Value things; // are enclosed in the land, as houses are
    };

    Shapes shapes() const
    {
        const auto free = inverse(m_program, m_lines);
        const auto around = m_program.concat({free, inverse(m_program, m_drawn)}, 1);
        const auto solid = inverse(m_program, reached(around, false)); // for both kinds of lines at once
        const auto land = reached(m_program.slice(solid, 1, 0, 1), true);
        const auto ground = reached(m_program.binary("mul", free, land), true);
        const auto lights =
            m_program.binary("mul", m_program.slice(solid, 1, 1, 2), inverse(m_program, land));
        // Without the lines within them: roof, walls and door stay apart.
        const auto near = [this](const Value &x) { return highest(m_program, x, 5, 1); };
        const auto others = m_program.binary("sub", land, ground); // things, and all lines
        const auto enclosed = m_program.binary("mul", others, free);
        const auto outline = m_program.binary("mul", near(enclosed), near(inverse(m_program, land)));
        const auto things = m_program.binary("mul", others, m_program.binary("maximum", enclosed, outline));
        return {land, lights, things};
    }

private:
    static constexpr int rows = 2; // axes
    static constexpr int columns = 3;

    Value sumAlong(const Value &x, int axis, bool isReversed) const
    {
        return m_program.operation(
            "cumsum", {{"axis", axis}, {"exclusive", true}, {"reverse", isReversed}, {"x", x}}, x.shape);
    }

    // The highest of so many rows and columns around each place.
    Value widened(const Value &x, int rows, int columns) const
    {
        return m_program.operation(
            "max_pool",
            {{"ceil_mode", false},
             {"kernel_sizes", std::vector<int32_t>{rows, columns}},
             {"pad", std::vector<int32_t>{rows / 2, rows / 2, columns / 2, columns / 2}},
             {"pad_type", std::string("custom")},
             {"strides", std::vector<int32_t>{1, 1}},
             {"x", x}},
            x.shape);
    }

    Value toSides(const Value &lines, int near) const
    {
        return continued(continued(lines, columns, false, near), columns, true, near);
    }

    // Hardly anyone draws to the very edge of the sheet: a line that ends as near to a side as this goes on to
    // it. Sides are where the axis begins, or where it ends.
    Value continued(const Value &lines, int axis, bool atEnd, int near) const
    {
        constexpr int thick = 7; // what is as long as this along the side is no line's end
        const auto alongSide = [&](const Value &x) {
            return axis == columns ? widened(x, thick, 1) : widened(x, 1, thick);
        };
        const auto before = limited(m_program, sumAlong(alongSide(lines), axis, atEnd));
        const auto first = m_program.binary("mul", lines, inverse(m_program, before));
        const auto middles = inverse(m_program, alongSide(inverse(m_program, first)));
        const auto ends = m_program.binary("mul", first, inverse(m_program, alongSide(middles)));

        const auto size = lines.shape[static_cast<size_t>(axis)];
        std::vector<float> margin(static_cast<size_t>(size));
        std::fill_n(atEnd ? margin.end() - near : margin.begin(), near, 1.0F);
        ProgramWriter::Shape shape{1, 1, 1, 1};
        shape[static_cast<size_t>(axis)] = size;
        const auto nearEnds = m_program.binary("mul", ends, m_program.weight(margin, shape));
        return m_program.binary("maximum", lines, limited(m_program, sumAlong(nearEnds, axis, !atEnd)));
    }

    // The places that can be reached from the upper or lower edge. Most lie straight below or above it.
    Value reached(const Value &free, bool fromBelow) const
    {
        const auto blocked = inverse(m_program, free);
        auto result = m_program.binary(
            "mul", free, inverse(m_program, limited(m_program, sumAlong(blocked, rows, fromBelow))));
        constexpr int rounds = 64;
        for (int round = 0; round < rounds; ++round) {
            const auto further = m_program.binary("maximum", widened(result, 3, 1), widened(result, 1, 3));
            result = m_program.binary("mul", further, free);
        }
        return result;
    }

    ProgramWriter &m_program;
    Value m_drawn; // for what floats: a sun and its rays are no longer than they were drawn
    Value m_lines; // for the land: goes on to the sides from further away
};

// From the grid to pixels, with a round outline.
Value inPixels(ProgramWriter &program, const Value &shape)
{
    constexpr float steepness = 6; // makes the edge as sharp as a contour
    const auto smooth = enlarged(program, averaged(program, shape, 3, 1), gridSize);
    const auto steep = program.binary("mul", program.binary("sub", smooth, 0.5F), steepness);
    return limited(program, program.binary("add", steep, 0.5F));
}

} // namespace

void writeSketchAdapter(const std::filesystem::path &folder, const Album &album)
{
    ProgramWriter program(folder);
    const auto input = program.input("input", {1, 1, album.height(), album.width()});
    const auto contrast = contrastOf(program, input);
    const auto clarity = clarityOf(program, contrast);
    const auto lines = isAbove(program, program.binary("mul", contrast, clarity), line);
    const auto [land, lights, things] = Sketch(program, lines).shapes();
    const auto pixels =
        program.concat({inPixels(program, land), inPixels(program, lights), inPixels(program, things)}, 1);
    const auto [covers, contours] = contours::found(program, pixels);
    const auto none = program.binary("mul", covers, 0.0F);
    const auto scale = program.binary("add", program.slice(none, 1, 0, 1), 1.0F);
    const auto photo = program.binary("mul", scale, limited(program, program.binary("sub", clarity, 1.0F)));
    const auto all = program.concat({none, covers, contours, scale, photo}, 1);
    const auto cells = averaged(program, input, contours::cellSize, contours::cellSize);
    const auto clearCells = program.binary("mul", cells, clarity);
    program.output(residual, program.binary("mul", all, visibility(program, clearCells)));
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
    const auto tints = averaged(program, program.binary("mul", tint, 0.8F), 5, 1);
    const auto none = program.binary("mul", tints, 0.0F);
    program.output(residual, program.concat({tints, none, none}, 1));
    program.userField("method", "shuffle");
    program.finish();
}

} // namespace tindrel
