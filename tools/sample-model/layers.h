#pragma once

#include "program_writer.h"

#include <span>

// Steps that several networks of the sample models take with pictures [1, channels, height, width].
namespace tindrel
{

// The mean of each `size` × `size` pixels, every `step` pixels.
ProgramWriter::Value averaged(ProgramWriter &program, const ProgramWriter::Value &x, int size, int step);
// The highest of them.
ProgramWriter::Value highest(ProgramWriter &program, const ProgramWriter::Value &x, int size, int step);
ProgramWriter::Value enlarged(ProgramWriter &program, const ProgramWriter::Value &x, int factor);
// Channels become pixels: each block of `factor` × `factor` channels gives one block of the result.
ProgramWriter::Value shuffled(ProgramWriter &program, const ProgramWriter::Value &x, int factor);
// 1 where x is above the limit, 0 elsewhere.
ProgramWriter::Value isAbove(ProgramWriter &program, const ProgramWriter::Value &x, float limit);
// Between 0 and 1.
ProgramWriter::Value limited(ProgramWriter &program, const ProgramWriter::Value &x);
// `x`, but `other` where `share` is 1.
ProgramWriter::Value mixed(ProgramWriter &program, const ProgramWriter::Value &x,
                           const ProgramWriter::Value &other, const ProgramWriter::Value &share);
// New channels as sums of the old ones: `factors` holds a row for each old channel. Never in reduced
// precision.
ProgramWriter::Value combined(ProgramWriter &program, const ProgramWriter::Value &x,
                              std::span<const float> factors);

} // namespace tindrel
