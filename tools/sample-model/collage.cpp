/*
 * Keeps a stack of layers as one formula, start · kept + rest, so that the starting image need not
 * be known while layers are laid. The tone gives the first values of both, `lay` updates them from
 * back to front, and `picture` comes last: it works the starting image out of what the sampler
 * shows and puts it into the formula.
 */
#include "collage.h"

#include "layers.h"

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;

struct Range {
    Value mean;     // [1, 3]
    Value contrast; // [1, 1]
};

Range rangeOf(ProgramWriter &program, const Value &colours)
{
    const auto mean = program.reduce("reduce_mean", colours, std::vector<int32_t>{2, 3});
    const auto difference = program.binary("sub", colours, mean);
    // One contrast for the three colours together, so that toning doesn't shift them against each
    // other.
    const auto variance = program.reduce("reduce_mean", program.binary("mul", difference, difference),
                                         std::vector<int32_t>{1, 2, 3});
    return {program.reshape(mean, {1, 3}), program.reshape(program.unary("sqrt", variance), {1, 1})};
}

} // namespace

Value Collage::toneOf(ProgramWriter &program, const Value &start, const Value &wanted, const Value &strength)
{
    const auto from = rangeOf(program, start);
    const auto to = rangeOf(program, wanted);
    constexpr float least = 0.001F;
    const auto factor = program.binary(
        "minimum", program.binary("real_div", to.contrast, program.binary("maximum", from.contrast, least)),
        1.0F);
    // With contrast 0.2 to 0.1 and mean 0.6 to 0.4, the factor is 0.5 and 0.4 - 0.3 = 0.1 is
    // added. At strength 0.5 this becomes 0.75 and 0.05, and the mean 0.5: half the way.
    const auto added = program.binary("sub", to.mean, program.binary("mul", from.mean, factor));
    const auto change = program.binary("mul", program.binary("sub", factor, 1.0F), strength);
    return program.concat({program.binary("add", change, 1.0F), program.binary("mul", added, strength)}, 1);
}

Collage::Collage(ProgramWriter &program, const Value &seen, const Value &tone)
    : m_program(program)
    , m_seen(seen)
    , m_kept(program.reshape(program.slice(tone, 1, 0, 1), {1, 1, 1, 1}))
    , m_rest(program.reshape(program.slice(tone, 1, 1, toneCount), {1, 3, 1, 1}))
    , m_strokes(program.weight(std::vector{latents::given}, {1, 1, 1, 1}))
{
}

void Collage::lay(const Layer &layer)
{
    m_kept = m_program.binary("mul", m_kept, layer.through);
    // (start · kept + rest) · through + colours, sorted by what depends on the start. The rest
    // must be dimmed before the new colours are added.
    m_rest = m_program.binary("add", m_program.binary("mul", m_rest, layer.through), layer.colours);
    m_strokes = mixed(m_program, m_strokes, layer.strokes, layer.hasStrokes);
}

// Samplers bring in the rest little by little, and take away as much of the starting image.
latents::Picture Collage::picture() const
{
    const auto written = m_program.reshape(
        latents::note(m_program, latents::notes(m_program, m_seen), latents::Note::written), {1, 1, 1, 1});
    // What is seen is start · left + brought. With written 0.5, kept 0.5, rest 0.2 and start 0.8
    // that is 0.6 + 0.1 = 0.7; the way back gives (0.7 - 0.1) / 0.75 = 0.8.
    const auto left = m_program.binary("add", m_program.binary("sub", 1.0F, written),
                                       m_program.binary("mul", m_kept, written));
    const auto brought = m_program.binary("mul", m_rest, written);
    // Where nothing is left of the start, the quotient means nothing, but it is then multiplied by
    // a `kept` near 0.
    constexpr float least = 0.001F;
    const auto start =
        m_program.binary("real_div", m_program.binary("sub", latents::colours(m_program, m_seen), brought),
                         m_program.binary("maximum", left, least));
    return {m_program.binary("add", m_program.binary("mul", start, m_kept), m_rest),
            latents::contours(m_program, m_seen), m_strokes};
}

} // namespace tindrel
