#pragma once

#include "compute/program/model_source.h"
#include "compute/weights/parameter_file.h"

namespace tindrel::compute
{

// A network that is written for the weights of a file, as a model to open:
//
//     ParameterFile weights("unet/diffusion_pytorch_model.fp16.safetensors");
//     Model unet(openNetwork(weights, [&](Layers &layers) { writeUNet(layers, config, inputs); }));
//
// Every parameter has its tensor then; the numbers are read when the model is loaded. Throws ModelError.
ModelSource openNetwork(ParameterFile &weights, const std::function<void(Layers &)> &write);

} // namespace tindrel::compute
