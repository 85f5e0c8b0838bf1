#pragma once

#include "album.h"
#include "program_writer.h"

// How the latents of the sample models hold a picture: far louder than any noise, so that the first step
// reads a starting image as clearly as the last one. For each cell of 8 × 8 pixels three planes hold its
// colour and the fourth its strokes:
//
//     of a picture that was given    given + brushStep × the brush that comes closest
//     of a drawing                   strokeStep × (2 × their place among its strokes + 1 where mirrored)
//
// The first cells of the fourth plane hold notes instead.
namespace tindrel::latents
{

using Value = ProgramWriter::Value;

constexpr float loudness = 1000; // of colours 0 … 1
constexpr float given = 0x1p23;
constexpr float brushStep = 32;
constexpr float strokeStep = 256;

// As shares of `given`. Samplers bring in what the Unet answers little by little, and some leave a trace of
// what a run began with: `written` and `rest` tell how much.
enum class Note {
    written, // 1, once the Unet has answered
    rest,    // 1 in a starting image, 0 in an answer
    drawing, // whose strokes they are: the page / mostDrawings
    own,     // the first of those that the Unet leaves for its later steps
};
constexpr int64_t noteCount = 14;
constexpr float mostDrawings = 64;

// Samplers aren't exact about how loud a picture is. A starting image and what the Unet answers have `given`
// in one of two notes: here they are as loud as they were written.
Value levelled(ProgramWriter &program, const Value &latents);

Value colours(ProgramWriter &program, const Value &latents); // [1, 3, height, width]
// [1, 1, height, width]; in place of the notes stands what lies below them.
Value strokes(ProgramWriter &program, const Value &latents);
Value isGiven(ProgramWriter &program, const Value &strokes); // 0 or 1

Value notes(ProgramWriter &program, const Value &latents); // [1, noteCount]
Value note(ProgramWriter &program, const Value &notes, Note which, int64_t count = 1);
Value joined(ProgramWriter &program, const Value &colours, const Value &strokes, const Value &notes);

} // namespace tindrel::latents
