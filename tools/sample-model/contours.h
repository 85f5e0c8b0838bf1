#pragma once

#include "program_writer.h"

// Sharp edges and thin lines of a picture whose colours are only known for cells of 8 × 8 pixels. Each cell
// names the contour that runs through it: which way and where. How strong it is follows from the colours
// around it, so a contour stays clean whatever becomes of them.
namespace tindrel::contours
{

using Value = ProgramWriter::Value;

constexpr int cellSize = 8;

// The mean colours of a picture's cells, and their contours as whole numbers: 0 for none.
struct Cells {
    Value colours;  // [1, 3, rows, columns]
    Value contours; // [1, 1, rows, columns]
};

// Those that `drawn` makes the picture from [1, 3, height, width] again.
Cells found(ProgramWriter &program, const Value &picture);
Value drawn(ProgramWriter &program, const Cells &cells);

} // namespace tindrel::contours
