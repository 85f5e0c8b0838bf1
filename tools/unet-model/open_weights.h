#pragma once

#include "compute/weights/networks.h"
#include "unet-model/unet_writer.h"

#include <functional>

namespace tindrel
{

// The same network as writeUnet() writes, for any runtime of its description.
compute::UNetConfig configOf(const UnetForm &form);
compute::UNetInputs inputsOf(const UnetForm &form);

// Writes a weight file with every parameter that the networks ask for, made up by the same rule.
void writeOpenWeights(const std::filesystem::path &file,
                      const std::function<void(compute::Layers &)> &networks,
                      const std::string &type = "F16");

} // namespace tindrel
