#pragma once

#include "compute/program/program.h"

#include <string>

namespace tindrel
{

// A program as compiled models hold it ("model.mil").
std::string programText(const compute::Program &program);

// "[2, 4]", with a question mark for -1.
std::string listed(const std::vector<int64_t> &numbers);

// How the metadata counts an operation: "reduce_mean" as "Ios16.reduceMean".
std::string histogramKey(const std::string &operation);

} // namespace tindrel
