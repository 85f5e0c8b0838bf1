#pragma once

#include "compute/program/array.h"

namespace tindrel::compute
{

enum class OperationClass {
    unknown,
    elementwise, // each element of the result comes from the elements in the same place
    view,        // the result may lie in the memory of the first argument
    other,
};

// The library around the tensor library offers only this. It is opened with the first model, because loading
// the tensor library takes half a second.
// The functions throw std::exception when arguments are missing or don't fit together.
struct Operations {
    OperationClass (*classify)(const std::string &name);

    // Results that are views tell so by where they lie; they must not outlive the arguments.
    std::vector<Array> (*evaluate)(const std::string &name, const Arguments &arguments);

    // Writes the results to where `results` lie, converting their type.
    void (*run)(const std::string &name, const Arguments &arguments, const std::vector<Array> &results);

    void (*copy)(const Array &from, const Array &to);

    // Memory of past operations is kept for the next ones until this is called.
    void (*releaseMemory)();
};

extern "C" const Operations *tindrelOperations();

} // namespace tindrel::compute
