/*
 * Packs colours, contours, strokes and notes into the four planes of the latents, and reads them
 * back. The readers divide by the same fixed constants that `joined` multiplies with, so latents
 * whose loudness has drifted have to pass through `levelled` first. Notes and strokes share the
 * fourth plane: the first cells of its top row are overwritten, and `strokes` has to fill that gap
 * again.
 */
#include "latents.h"

#include "layers.h"

namespace tindrel::latents
{

namespace
{

// The same plane with other cells at its beginning.
Value withFirstCells(ProgramWriter &program, const Value &plane, const Value &cells)
{
    // Only row 0 changes, and the plane has to be wider than `noteCount` cells.
    const auto rest = program.slice(program.slice(plane, 2, 0, 1), 3, noteCount, plane.shape[3]);
    return program.concat({program.concat({cells, rest}, 3), program.slice(plane, 2, 1, plane.shape[2])}, 2);
}

} // namespace

Value levelled(ProgramWriter &program, const Value &latents)
{
    const auto both = program.slice(notes(program, latents), 1, 0, static_cast<int64_t>(Note::drawing));
    const auto loudness = program.reshape(program.reduce("reduce_sum", both, 1), {1, 1, 1, 1});
    // The sum of `written` and `rest` is 1 when nothing has drifted. At 0.8 all latents are
    // multiplied by 1 / 0.8 = 1.25; at 0.5 or less they stay as they are. The maximum keeps the
    // division away from 0.
    const auto isPicture = isAbove(program, loudness, 0.5F);
    const auto correction = program.binary(
        "sub", program.binary("real_div", 1.0F, program.binary("maximum", loudness, 0.5F)), 1.0F);
    return program.binary("mul", latents,
                          program.binary("add", program.binary("mul", correction, isPicture), 1.0F));
}

Value colours(ProgramWriter &program, const Value &latents)
{
    // A contour of 3 and a red of 0.5 are stored as 3 × 16384 + 750 = 49902. Divided by 16384 that
    // rounds to 3, and the remaining 750 is the red.
    const auto hidden = program.binary("mul", contours(program, latents), contourStep);
    const auto red = program.binary("sub", program.slice(latents, 1, 0, 1), hidden);
    return program.binary("mul", program.concat({red, program.slice(latents, 1, 1, 3)}, 1), 1 / loudness);
}

Value contours(ProgramWriter &program, const Value &latents)
{
    return program.unary("round", program.binary("mul", program.slice(latents, 1, 0, 1), 1 / contourStep));
}

Value strokes(ProgramWriter &program, const Value &latents)
{
    const auto plane = program.slice(latents, 1, 3, 4);
    // The cells of row 1 stand in for the notes above them, so the plane needs at least two rows.
    return withFirstCells(program, plane, program.slice(program.slice(plane, 2, 1, 2), 3, 0, noteCount));
}

Value isGiven(ProgramWriter &program, const Value &strokes)
{
    constexpr float tolerance = 0.02F; // noise is less
    const auto difference =
        program.unary("abs", program.binary("sub", program.binary("mul", strokes, 1 / given), 1.0F));
    return isAbove(program, program.binary("mul", difference, -1.0F), -tolerance);
}

Value notes(ProgramWriter &program, const Value &latents)
{
    const auto row = program.slice(program.slice(latents, 1, 3, 4), 2, 0, 1);
    return program.binary("mul", program.reshape(program.slice(row, 3, 0, noteCount), {1, noteCount}),
                          1 / given);
}

Value note(ProgramWriter &program, const Value &notes, Note which, int64_t count)
{
    const auto first = static_cast<int64_t>(which);
    return program.slice(notes, 1, first, first + count);
}

Value joined(ProgramWriter &program, const Picture &picture, const Value &notes)
{
    constexpr float darkest = -0.1F, lightest = 1.2F;
    // The limits keep red between -150 and 1800, far below half a `contourStep`; beyond that half,
    // `contours` would round to a wrong number.
    const auto colours = program.binary(
        "mul", program.binary("minimum", program.binary("maximum", picture.colours, darkest), lightest),
        loudness);
    const auto red = program.binary("add", program.slice(colours, 1, 0, 1),
                                    program.binary("mul", picture.contours, contourStep));
    const auto cells = program.reshape(program.binary("mul", notes, given), {1, 1, 1, noteCount});
    return program.concat(
        {red, program.slice(colours, 1, 1, 3), withFirstCells(program, picture.strokes, cells)}, 1);
}

} // namespace tindrel::latents
