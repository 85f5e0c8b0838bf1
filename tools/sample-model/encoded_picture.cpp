#include "encoded_picture.h"

#include "layers.h"

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;

// Each cell holds a whole number, its brightness, and a small part that says one of four things. The strongest
// noise is 15, so both can be told apart.
constexpr float unit = 512;
constexpr float brightnessSteps = 64;
constexpr float middle = 80; // the whole number of a middle grey
constexpr float partSize = 0.25F;

// Every second cell at the top always holds this number. Samplers aren't exact about α, and here it shows by how
// much.
constexpr float measure = 640;

// What the parts of a block of 2 × 2 cells say: red and blue, as differences from the brightness, and two notes.
enum class Part { red, start, change, blue };

Part partAt(int64_t row, int64_t column)
{
    return static_cast<Part>(row % 2 * 2 + column % 2);
}

bool isMeasure(int64_t row, int64_t column)
{
    return row == 0 && partAt(row, column) == Part::red;
}

// 1 in the cells of a kind, 0 in others; a channel for each kind: [1, kinds, height, width].
template <typename Kind>
Value cells(ProgramWriter &program, const Value &like, const std::vector<Kind> &kinds,
            Kind (*kindAt)(int64_t row, int64_t column))
{
    std::vector<float> values;
    for (const auto kind : kinds) {
        for (int64_t row = 0; row < like.shape[2]; ++row) {
            for (int64_t column = 0; column < like.shape[3]; ++column) {
                values.push_back(kindAt(row, column) == kind ? 1 : 0);
            }
        }
    }
    return program.weight(values, {1, static_cast<int64_t>(kinds.size()), like.shape[2], like.shape[3]});
}

Value sum(ProgramWriter &program, const Value &x, const std::vector<int32_t> &axes)
{
    return program.reduce("reduce_sum", x, axes);
}

Value limited(ProgramWriter &program, const Value &x)
{
    return program.binary("minimum", program.binary("maximum", x, 0.0F), 1.0F);
}

// `x`, but `other` where `share` is 1.
Value mixed(ProgramWriter &program, const Value &x, const Value &other, const Value &share)
{
    return program.binary("add", x, program.binary("mul", share, program.binary("sub", other, x)));
}

} // namespace

Value EncodedPicture::latents(ProgramWriter &program, const Value &colours, const LatentSpace &space)
{
    std::vector<float> fromColour;
    for (size_t colour = 0; colour < 3; ++colour) {
        for (const auto &channel : space.fromColour()) {
            fromColour.push_back(channel[colour]);
        }
    }
    const auto brightness = combined(program, colours, std::vector{0.299F, 0.587F, 0.114F});
    const auto steps = program.binary("mul", brightness, brightnessSteps);
    const auto whole = program.unary("round", program.binary("add", steps, middle));
    const auto redAndBlue =
        program.concat({program.slice(colours, 1, 0, 1), program.slice(colours, 1, 2, 3)}, 1);
    const auto tints = program.binary("mul", program.binary("sub", redAndBlue, brightness),
                                      cells(program, colours, {Part::red, Part::blue}, partAt));
    const auto parts =
        program.binary("add", sum(program, tints, {1}), cells(program, colours, {Part::start}, partAt));
    const auto picture = program.binary("add", whole, program.binary("mul", parts, partSize));
    const auto code = mixed(program, picture, program.weight(std::vector{measure}, {1, 1, 1, 1}),
                            cells(program, colours, {true}, isMeasure));
    const auto direction = program.weight(space.hiddenDirection(), {1, 4, 1, 1});
    return program.binary("add", combined(program, colours, fromColour),
                          program.binary("mul", program.binary("mul", code, unit), direction));
}

EncodedPicture::EncodedPicture(ProgramWriter &program, const Value &latents, const LatentSpace &space)
    : m_program(program)
    , m_direction(program.weight(space.hiddenDirection(), {1, 4, 1, 1}))
    , m_hidden(sum(program, program.binary("mul", latents, m_direction), {1}))
{
    const auto given = program.binary("mul", m_hidden, 1 / unit);
    constexpr float darkest = middle - brightnessSteps;
    m_isThere = limited(program, program.binary("sub", program.binary("mul", given, 4 / darkest), 1.0F));

    const auto measuring = cells(program, latents, {true}, isMeasure);
    const auto total = [&](const Value &x) {
        constexpr float few = 0.001F; // without any cells nothing is corrected
        const auto measured = program.binary("mul", x, program.binary("mul", measuring, m_isThere));
        return program.binary("add", sum(program, measured, {2, 3}), few);
    };
    m_scale = program.binary("real_div", total(program.binary("mul", given, 1 / measure)), total(m_isThere));
    const auto code = program.binary("real_div", given, m_scale);
    const auto whole = program.unary("round", code);
    m_parts = program.binary("mul", program.binary("sub", code, whole), 1 / partSize);

    const auto near = [&](const Value &x) { return averaged(program, x, 3, 1); };
    const auto wide = [&](const Value &x) { return averaged(program, averaged(program, x, 7, 1), 5, 1); };
    const auto mean = [&](const Value &x, const Value &where, const auto &smooth) {
        return program.binary("real_div", smooth(program.binary("mul", x, where)), smooth(where));
    };
    const auto telling = program.binary("sub", 1.0F, measuring);
    const auto around = mean(whole, telling, near);
    const auto steps = program.binary("sub", mixed(program, whole, around, measuring), middle);
    const auto brightness = program.binary("mul", steps, 1 / brightnessSteps);
    const auto tinted = cells(program, latents, {Part::red, Part::blue}, partAt);
    const auto tints = mean(m_parts, program.binary("mul", tinted, telling), wide);
    // Green is what red and blue leave of the brightness.
    const std::vector<float> toColour{1, 1, 1, 1, -0.299F / 0.587F, 0, 0, -0.114F / 0.587F, 1};
    m_colours = combined(program, program.concat({brightness, tints}, 1), toColour);
}

// What the encoder wrote as `start` fades from step to step, as the picture that the sampler began with does, and
// the note takes its place. So the note can be read as soon as it is begun.
Value EncodedPicture::change(const Value &now) const
{
    const auto mean = [this](Part part) {
        const auto where = cells(m_program, m_parts, {part}, partAt);
        return m_program.binary("real_div", sum(m_program, m_program.binary("mul", m_parts, where), {2, 3}),
                                sum(m_program, where, {2, 3}));
    };
    constexpr float least = 0.05F; // below it may be noise
    const auto done = m_program.binary("sub", 1.0F, mean(Part::start));
    const auto noted = limited(m_program, m_program.binary("real_div", mean(Part::change),
                                                           m_program.binary("maximum", done, least)));
    const auto isNoted =
        limited(m_program, m_program.binary("mul", m_program.binary("sub", done, least), 1 / least));
    return mixed(m_program, now, noted, isNoted);
}

Value EncodedPicture::withChange(const Value &latents, const Value &change) const
{
    const auto start = cells(m_program, m_parts, {Part::start}, partAt);
    const auto note = cells(m_program, m_parts, {Part::change}, partAt);
    const auto old = m_program.binary("mul", m_parts, m_program.binary("add", start, note));
    const auto difference = m_program.binary("sub", m_program.binary("mul", note, change), old);
    const auto size = m_program.binary("mul", m_scale, partSize * unit);
    return replaced(latents, m_program.binary("add", m_hidden, m_program.binary("mul", difference, size)));
}

Value EncodedPicture::withMark(const Value &latents, const Value &mark) const
{
    return replaced(latents, mark);
}

Value EncodedPicture::replaced(const Value &latents, const Value &hidden) const
{
    const auto old = sum(m_program, m_program.binary("mul", latents, m_direction), {1});
    const auto difference = m_program.binary("mul", m_isThere, m_program.binary("sub", hidden, old));
    return m_program.binary("add", latents, m_program.binary("mul", difference, m_direction));
}

} // namespace tindrel
