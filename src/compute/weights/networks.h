#pragma once

#include "compute/weights/layers.h"
#include "compute/weights/model_configs.h"

// The networks of image models, written as programs with the inputs and outputs that compiled models have.
// Throws ModelError for sizes that make no network.
namespace tindrel::compute
{

// What a Unet is made for.
struct UNetInputs {
    int64_t rows = 1;
    int64_t height = 64; // of the latents
    int64_t width = 64;
    int64_t tokens = 77;
    int64_t pooledWidth = 0; // of the text as a whole, for the "text_time" addition
    std::string type = "fp16";
};

// sample, timestep and encoder_hidden_states, with the "text_time" addition also text_embeds and time_ids,
// give noise_pred. `layers` holds the program.
void writeUNet(Layers &layers, const UNetConfig &config, const UNetInputs &inputs);

// input_ids give pooled_outputs, last_hidden_state, and what each layer puts out as
// hidden_states_0 and so on.
void writeTextModel(Layers &layers, const CLIPTextModelConfig &config);

// An image of this size becomes means and logarithms of variances, or latents become the image.
void writeImageEncoder(Layers &layers, const AutoencoderConfig &config, int64_t height, int64_t width);
void writeImageDecoder(Layers &layers, const AutoencoderConfig &config, int64_t height, int64_t width);

} // namespace tindrel::compute
