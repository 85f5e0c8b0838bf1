#pragma once

#include "compute/image.h"
#include "compute/sampling/schedulers.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace tindrel::compute
{

// A control network that a request names.
struct ControlNetInput {
    Image image;
    float strength = 1;
    std::string controlNetModelName;
    bool operator==(const ControlNetInput &) const = default;
};

// The request for one picture.
struct SampleInput {
    std::optional<Size> size; // unset: the model's own
    std::string prompt;
    std::string negativePrompt;
    std::optional<Image> initImage;   // what image-to-image, inpainting and instruction editing start from
    std::optional<Image> inpaintMask; // white, or opaque where the mask has transparency, is painted anew
    std::optional<float> strength;    // how much of `initImage` is painted over, 0 … 1
    uint32_t seed = 0;
    int stepCount = 20;
    std::optional<int> originalStepCount; // for latent-consistency models
    float guidanceScale = 7.5F;
    std::optional<float> imageGuidanceScale; // for instruction editing
    Schedulers scheduler = Schedulers::dpmSolverMultistep;
    // For whoever prepares the pipeline: a run follows the pipeline's own conditioning modules.
    std::vector<ControlNetInput> controlNetInputs;

    bool operator==(const SampleInput &) const = default;

    // Starts from `image`, at the image's size.
    void startFrom(Image image)
    {
        size = image.size;
        initImage = std::move(image);
    }
};

} // namespace tindrel::compute
