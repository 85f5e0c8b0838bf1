#pragma once

#include "album.h"
#include "program_writer.h"

// How the latents of the sample models hold a picture: far louder than any noise, so that the first step
// reads a starting image as clearly as the last one. For each cell of 8 × 8 pixels three planes hold its
// colour. The first one also holds the contour of a picture that was given, plus 1: it stays there whatever
// becomes of the colours. The fourth plane tells what is seen beside the colour:
//
//     that contour              given
//     strokes of a drawing      strokeStep × (2 × their place among its strokes + 1 where mirrored)
//     the contour of a sketch   -strokeStep × the contour
//
// The first cells of the fourth plane hold notes instead.
namespace tindrel::latents
{

using Value = ProgramWriter::Value;

constexpr float loudness = 1500; // of colours 0 … 1
constexpr float given = 0x1p23;
constexpr float contourStep = 0x1p14; // beyond any colour; with all contours still a whole number of a float
constexpr float strokeStep = 256;

// As shares of `given`. Samplers bring in what the Unet answers little by little, and some leave a trace of
// what a run began with: `written` and `rest` tell how much.
enum class Note {
    written, // 1, once the Unet has answered
    rest,    // 1 in a starting image, 0 in an answer
    drawing, // whose strokes they are, and how faint: (the page + faintness × faintest) / mostDrawings
    own,     // the first of those that the Unet leaves for its later steps
};
constexpr int64_t noteCount = 18;
constexpr float mostDrawings = 64;
constexpr float faintest = 0.25F;

// Samplers aren't exact about how loud a picture is. A starting image and what the Unet answers have `given`
// in one of two notes: here they are as loud as they were written.
Value levelled(ProgramWriter &program, const Value &latents);

Value colours(ProgramWriter &program, const Value &latents);  // [1, 3, height, width]
Value contours(ProgramWriter &program, const Value &latents); // [1, 1, height, width]; 0: nothing was given
// [1, 1, height, width]; in place of the notes stands what lies below them.
Value strokes(ProgramWriter &program, const Value &latents);
Value isGiven(ProgramWriter &program, const Value &strokes); // 0 or 1

Value notes(ProgramWriter &program, const Value &latents); // [1, noteCount]
Value note(ProgramWriter &program, const Value &notes, Note which, int64_t count = 1);

struct Picture {
    Value colours;
    Value contours;
    Value strokes;
};
Value joined(ProgramWriter &program, const Picture &picture, const Value &notes);

} // namespace tindrel::latents
