#pragma once

#include <array>

namespace tindrel
{

// How a family of models keeps colours in its four latent channels. The drawings' latents are made so that
// the family's preview factors show their true colours.
struct LatentSpace {
    std::array<std::array<float, 3>, 4> toColour; // the preview factors
    float scale;                                  // between the Unet's latents and the autoencoder's

    std::array<std::array<float, 3>, 4> fromColour() const; // the shortest latents of a colour
};

extern const LatentSpace xlSpace;

} // namespace tindrel
