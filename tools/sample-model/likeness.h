#pragma once

#include "album.h"
#include "program_writer.h"

namespace tindrel
{

// The mean colours of a drawing from top to bottom, as a camera sees them that comes closer, and to one side:
// 1 is a whole picture further.
std::vector<float> bandsOf(const Album &album, const Album::Page &page, double zoom = 1, double side = 0);

// How much of each drawing the words name: from there they lead to the same. [pages, 1]
ProgramWriter::Value namedBy(ProgramWriter &program, const ProgramWriter::Value &leads);

// Each prompt marks the drawings that it names with a number of its own: some of these, too little to change a
// film's way to the next prompt.
constexpr float markUnit = 0x1p-20;

// How much a picture looks like the drawings, judged by its colours from top to bottom: they stay alike when
// a drawing is laid together in another way, or when a camera comes closer.
class Likeness
{
public:
    using Value = ProgramWriter::Value;

    Likeness(ProgramWriter &program, const Album &album, const Value &colours); // [1, 3, height, width]

    Value differences() const; // from each drawing: [1, pages], 0 for the same
    // From whatever drawings of two prompts make together, or one alone: [1, 1]. `shares` [pages, 1] says
    // with how much each may take part, `marks` [pages, 1] which prompt names it.
    Value differenceFromPairs(const Value &shares, const Value &marks) const;

private:
    ProgramWriter &m_program;
    std::vector<Value> m_known; // for each place of the camera: [pages, numbers]
    Value m_seen;               // [1, numbers]
};

} // namespace tindrel
