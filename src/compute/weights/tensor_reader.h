#pragma once

#include "compute/program/constants.h"
#include "compute/weights/safetensors.h"

namespace tindrel::compute
{

// Reads the numbers of a constant in the order of its shape, however the file holds them.
NumberReader openTensors(const SafetensorsFile &file, const TensorReference &reference, const Sizes &shape);

} // namespace tindrel::compute
