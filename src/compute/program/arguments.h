#pragma once

#include "compute/program/program.h"

namespace tindrel::compute
{

// Throws ModelError unless every operation has the arguments that it can't do without, and each of them is of
// the right kind: a number, or the name of a way to do it. Whatever reads arguments later relies on it.
void checkArguments(const Program &program);

} // namespace tindrel::compute
