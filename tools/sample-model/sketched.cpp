/*
 * Adds operations to a program that lay a sketch's shapes into a collage. The constructor undoes
 * the user's scaling of the control planes and derives share, contours and boost, which plane()
 * and lay() need for each shape. layBehind() and layBefore() choose the planes and their colours,
 * and both end in lay().
 */
#include "sketched.h"

#include "layers.h"

#include <algorithm>

namespace tindrel
{

using Value = ProgramWriter::Value;

namespace
{

// Of the lowest quarter.
Value groundOf(ProgramWriter &program, const Value &colours)
{
    const auto rows = colours.shape[2];
    return program.reduce("reduce_mean", program.slice(colours, 2, rows * 3 / 4, rows),
                          std::vector<int32_t>{2, 3});
}

// The brightest colour.
Value lightOf(ProgramWriter &program, const Value &colours)
{
    const auto cells = colours.shape[2] * colours.shape[3];
    const auto brightness = program.reshape(program.reduce("reduce_mean", colours, 1), {1, cells});
    // The factor makes the softmax nearly a maximum: a cell brighter by 0.05 weighs e^5, about 148
    // times as much, while equally bright cells share evenly.
    constexpr float firm = 100;
    const auto shares = program.operation(
        "softmax", {{"axis", -1}, {"x", program.binary("mul", brightness, firm)}}, {1, cells});
    return program.reshape(program.matmul(program.reshape(colours, {3, cells}), shares, true), {1, 3, 1, 1});
}

} // namespace

Sketched::Sketched(ProgramWriter &program, const Value &control, const Arrangement::Layer &background,
                   const Value &share)
    : m_program(program)
    , m_control(control)
    , m_background(background)
    , m_ground(groundOf(program, background.colours))
    , m_light(lightOf(program, background.colours))
{
    constexpr float least = 0.01F;
    // At scale 0.5 this is 2, which makes a halved flag whole again; the lower bound avoids a
    // division by zero at scale 0.
    const auto unscaled =
        program.binary("real_div", 1.0F, program.binary("maximum", handedOn(Control::scale), least));
    const auto photo = program.binary("mul", handedOn(Control::photo), unscaled);
    m_share = mixed(program, program.weight(std::vector{1.0F}, {1, 1, 1, 1}), share, photo);
    // Rounded after the unscaling: contour 3 at scale 0.4 arrives as 1.2, and times 2.5 it is 3
    // again.
    const auto contours = program.unary("round", program.binary("mul", handedOn(Control::contour), unscaled));
    m_contours = program.binary("mul", contours, isAbove(program, m_share, 0.5F));
    constexpr float most = 2; // at half the strength, which the studio begins with, shapes already cover all
    m_boost = program.binary("minimum", unscaled, most);
}

void Sketched::layBehind(Collage &collage) const
{
    // Further down the land becomes the drawing's own.
    const auto land = plane(Control::land);
    // Sums the land from the top row down to and including each cell. Times 4 / rows, this reaches
    // 1 after a quarter of the height, 16 of 64 rows, full of land.
    const auto depth = m_program.operation(
        "cumsum", {{"axis", 2}, {"exclusive", false}, {"reverse", false}, {"x", land}}, land.shape);
    const auto rows = static_cast<float>(land.shape[2]);
    std::vector<float> heights;
    for (int64_t row = 0; row < land.shape[2]; ++row) {
        // Zero down to 65 % of the height and one from 90 %: of 64 rows, row 41 is the last with 0
        // and row 58 the first with 1.
        heights.push_back(std::clamp(4 * static_cast<float>(row) / rows - 2.6F, 0.0F, 1.0F));
    }
    const auto own = m_program.binary("mul", limited(m_program, m_program.binary("mul", depth, 4 / rows)),
                                      m_program.weight(heights, {1, 1, land.shape[2], 1}));
    lay(collage, land, mixed(m_program, m_ground, m_background.colours, own),
        m_program.binary("mul", m_background.strokes, isAbove(m_program, own, 0.5F)));
    lay(collage, plane(Control::lights), m_light, m_program.weight(std::vector{0.0F}, {1, 1, 1, 1}));
}

void Sketched::layBefore(Collage &collage) const
{
    constexpr float lightness = 0.35F;
    const auto colour =
        mixed(m_program, m_ground, m_light, m_program.weight(std::vector{lightness}, {1, 1, 1, 1}));
    lay(collage, plane(Control::things), colour, m_program.weight(std::vector{0.0F}, {1, 1, 1, 1}));
}

Value Sketched::handedOn(Control which) const
{
    const auto index = static_cast<int64_t>(which);
    return m_program.slice(m_control, 1, index, index + 1);
}

Value Sketched::plane(Control which) const
{
    // Limited before the share is applied, so that the boost cannot lift a cover above the share.
    return m_program.binary("mul", limited(m_program, m_program.binary("mul", handedOn(which), m_boost)),
                            m_share);
}

// Where its edge runs through a cell, that is all that is seen there beside the colours.
void Sketched::lay(Collage &collage, const Value &cover, const Value &colours, const Value &strokes) const
{
    constexpr float little = 0.02F;
    // The contours are common to all shapes, so each shape takes just those close to its own
    // cover.
    const auto isNear = isAbove(m_program, highest(m_program, cover, 3, 1), little);
    const auto isEdge = m_program.binary("mul", isAbove(m_program, m_contours, 0.5F), isNear);
    const auto isCovered = m_program.binary("maximum", isEdge, isAbove(m_program, cover, 0.5F));
    // Colours go in weighted by their cover, beside what remains of the layers behind: cover 0.7
    // leaves 0.3.
    collage.lay({m_program.binary("mul", colours, cover), m_program.binary("sub", 1.0F, cover),
                 mixed(m_program, strokes, m_program.binary("mul", m_contours, -latents::strokeStep), isEdge),
                 isCovered});
}

} // namespace tindrel
