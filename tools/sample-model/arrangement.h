#pragma once

#include "album.h"
#include "program_writer.h"

namespace tindrel
{

// What dice decide about a drawing. Each is thrown as noise is: 0 is the middle, and most fall between -2 and
// 2.
enum class Die { backgroundPlace, foregroundPlace, backgroundSide, foregroundSide, light };
constexpr int64_t diceOfArrangement = 5;

// A drawing in its layers, with colours and strokes as `latents` holds them.
struct Arrangement {
    struct Layer {
        ProgramWriter::Value colours; // [1, 3, height, width]
        ProgramWriter::Value strokes; // [1, 1, height, width]
    };
    Layer background;
    Layer foreground;                  // its colours are added to what it lets through
    ProgramWriter::Value through;      // how much that is
    ProgramWriter::Value isForeground; // 1 where its strokes cover those behind it, 0 elsewhere
    ProgramWriter::Value clarity; // of all strokes, 0 … 1: they belong to one drawing, seen from one side
};

// Lays a drawing together: which parts of foreground and background are seen, which of them is mirrored, and
// in what light. `drawing` [1, pages] may be a mixture, as between two pictures of a film.
Arrangement arranged(ProgramWriter &program, const Album &album, const ProgramWriter::Value &drawing,
                     const ProgramWriter::Value &dice); // [1, diceOfArrangement]

// The page that has most of a mixture: [1], a whole number.
ProgramWriter::Value mostOf(ProgramWriter &program, const ProgramWriter::Value &drawing);
// How far a mixture is from a single drawing: 0 … 1.
ProgramWriter::Value mixtureOf(ProgramWriter &program, const ProgramWriter::Value &drawing);

} // namespace tindrel
