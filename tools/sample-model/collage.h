#pragma once

#include "latents.h"

namespace tindrel
{

// A picture that is laid together from the back to the front. At the back lies the one that the run began with,
// if there was one. Each step sees only what earlier steps have left of it.
class Collage
{
public:
    using Value = ProgramWriter::Value;

    // How the starting image is toned: a factor, and what is added to red, green and blue.
    static constexpr int64_t toneCount = 4;
    // So that it takes on the mean colour of another picture, and at most its contrast; with a strength of 0 it
    // stays as it is. [1, toneCount]
    static Value toneOf(ProgramWriter &program, const Value &start, const Value &wanted,
                        const Value &strength);

    Collage(ProgramWriter &program, const Value &seen, const Value &tone);

    struct Layer {
        Value colours; // what it adds to those behind it
        Value through; // how much of these is still seen, 0 … 1
        Value strokes;
        Value hasStrokes; // 1 where its strokes take the place of those behind it, 0 elsewhere
    };
    void lay(const Layer &layer);

    latents::Picture picture() const;

private:
    ProgramWriter &m_program;
    Value m_seen;
    // What becomes of the starting image: so much of it is kept, and the rest comes to it.
    Value m_kept;
    Value m_rest;
    Value m_strokes;
};

} // namespace tindrel
