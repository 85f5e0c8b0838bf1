#pragma once

#include "compute/image.h"
#include "compute/model.h"
#include "compute/sampling/noise_schedule.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace tindrel::compute
{

// The size of the picture that latents [rows, channels, height, width] stand for.
Size pixelSize(const Shape &latents);

// What the networks are asked in one step.
struct StepInput {
    Tensor sample; // [rows, channels, height, width]
    double timestep = 0;
    const Tensor &hiddenStates;             // [rows, width, 1, tokens]
    const Tensor *textEmbeddings = nullptr; // XL networks: given together with the time ids
    const Tensor *timeIds = nullptr;
};

// The network that predicts the noise in a sample, whole or in chunks that run one after the other.
class Unet
{
public:
    enum class Function { standard, refiner, inpaint, instructions, unknown };

    // What the model's files say about it, known without loading it.
    struct Description {
        Function function = Function::standard;
        NoiseSchedule noise; // that it was trained with
        PredictionType predictionType = PredictionType::epsilon;
        bool setAlphaToOne = false;
        int stepsOffset = 1;
        TimestepSpacing timestepSpacing = TimestepSpacing::leading;
        Shape timestepShape;
        Shape latentSampleShape; // [rows, channels, height, width]
        Size sampleSize;         // in pixels, as the two below
        Size minimumSize;
        Size maximumSize;
        bool supportsAdapter = false;
        bool supportsControlNet = false;
        int64_t hiddenSize = 0;
        std::optional<int64_t> timeCondProjDim; // distilled networks take the guidance scale as an input
    };

    explicit Unet(std::vector<Model> chunks);

    const Description &description() const { return m_description; }
    int64_t batchSize() const { return m_description.latentSampleShape.front(); }

    // Inputs that the network declares and nobody gives are zeros.
    Tensor predictNoise(StepInput input, const std::optional<Tensor> &guidanceEmbedding,
                        NamedTensors residuals);

    std::vector<Model> &chunks() { return m_chunks; }

    bool reduceMemory = false; // keep one chunk at a time in memory

private:
    void fillMissingInputs(NamedTensors &inputs, const Shape &sample) const;

    std::vector<Model> m_chunks;
    Description m_description;
};

} // namespace tindrel::compute
