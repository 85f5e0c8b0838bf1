#pragma once

#include "compute/image.h"
#include "compute/model.h"

#include <array>
#include <cstddef>
#include <optional>

namespace tindrel::compute
{

// What sets one kind of pipeline apart; everything else is common to all.
struct PipelineKind {
    using RGBFactors = std::array<std::array<float, 3>, 4>;

    float latentScale;                  // between the latents of the Unet and those of encoder and decoder
    const RGBFactors &rgbFactors;       // how much red, green and blue each latent channel stands for
    double comfortableMemoryGB;         // with less, models are dropped as soon as they aren't needed
    bool checksSafety = false;          // finished pictures go through the safety checker
    bool takesControl = true;           // control modules steer the run
    bool followsSize = true;            // pictures have the request's size, not only the Unet's own
    bool editsImage = false;            // the Unet sees the picture to edit in every step
    std::optional<float> strength = {}; // in place of the request's
    // What XL networks want to know about the picture, for a Unet of this size: one row for each prompt.
    Tensor (*timeIds)(Size size, size_t rows) = nullptr;

    bool isXl() const { return timeIds != nullptr; }
};

extern const PipelineKind mainKind;
extern const PipelineKind instructionKind;
extern const PipelineKind xlKind;
extern const PipelineKind xlRefinerKind;

} // namespace tindrel::compute
