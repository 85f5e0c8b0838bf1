#pragma once

#include "compute/model.h"
#include "compute/sampling/noise_schedule.h"
#include "compute/sampling/random_generator.h"

#include <cstddef>
#include <optional>
#include <vector>

namespace tindrel::compute
{

struct SchedulerSettings {
    int stepCount = 20;
    std::optional<float> strength;        // the share of the schedule that is walked; unset: all of it
    std::optional<int> originalStepCount; // latent-consistency models: the schedule they were distilled on
    NoiseSchedule noise;
    std::optional<bool> setAlphaToOne;
    int stepsOffset = 0;
    PredictionType predictionType = PredictionType::epsilon;
    std::optional<TimestepSpacing> timestepSpacing;
};

// Leads noise to a picture. One scheduler serves one run: walk timeSteps() from first to last and, for each,
// scale the sample, ask the network, and hand its answer to step(). The scheduler counts the positions
// itself, because a schedule may hold one time twice.
class Scheduler
{
public:
    virtual ~Scheduler() = default;

    const std::vector<double> &timeSteps() const { return m_timeSteps; }
    // The deviation of the noise that a run starts from.
    float initNoiseSigma() const { return m_initNoiseSigma; }
    // The estimate of the clean picture after the last step; empty before the first.
    const Tensor &cleanEstimate() const { return m_cleanEstimate; }

    // The sample as the network wants it for the coming step.
    virtual Tensor scaleModelInput(Tensor sample) const { return sample; }
    // Returns the sample for the next step.
    Tensor step(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator);
    // The clean sample with as much noise as belongs to a position of the schedule.
    virtual Tensor addNoise(const Tensor &clean, const Tensor &noise, size_t position = 0) const = 0;

protected:
    virtual Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) = 0;

    std::vector<double> m_timeSteps;
    float m_initNoiseSigma = 1;
    Tensor m_cleanEstimate;
    size_t m_position = 0;
};

} // namespace tindrel::compute
