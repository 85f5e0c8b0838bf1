#pragma once

#include "album.h"
#include "program_writer.h"

namespace tindrel
{

// Which drawing a picture [1, 3, height, width] shows: [1, pages + 1], together 1; the last is none of them.
// A drawing is found again when it was moved, turned or enlarged: what counts is that each part of the
// picture has a like one in the drawing, not far away.
ProgramWriter::Value resemblance(ProgramWriter &program, const Album &album,
                                 const ProgramWriter::Value &colours);

} // namespace tindrel
