#pragma once

#include "compute/program/array.h"

namespace tindrel::compute
{

// The library around the tensor library offers only this. It is opened with the first model, because loading
// the tensor library takes half a second.
struct Operations {
    bool (*isKnown)(const std::string &name);

    // Throws std::exception when the arguments are missing or don't fit together.
    std::vector<Array> (*run)(const std::string &name, const Arguments &arguments);
};

extern "C" const Operations *tindrelOperations();

} // namespace tindrel::compute
