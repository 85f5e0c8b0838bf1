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
    std::optional<bool> setAlphaToOne; // unset: as each sampler prefers
    int stepsOffset = 0;
    PredictionType predictionType = PredictionType::epsilon;
    std::optional<TimestepSpacing> timestepSpacing; // unset: as each sampler prefers
};

// Leads noise to a picture. One scheduler serves one run: for each of timeSteps(), scale the sample, ask the
// network, and hand its answer to step(). The scheduler counts positions itself, because a schedule may hold
// one time twice.
class Scheduler
{
public:
    virtual ~Scheduler() = default;

    const std::vector<double> &timeSteps() const { return m_timeSteps; }
    // The deviation of the noise that a run starts from.
    float initNoiseSigma() const { return m_initNoiseSigma; }
    // The clean picture as the last step saw it; empty before the first.
    const Tensor &cleanEstimate() const { return m_cleanEstimate; }

    // The sample as the network wants it for the coming step.
    virtual Tensor scaleModelInput(Tensor sample) const { return sample; }
    // Returns the sample for the step after this one.
    Tensor step(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator);
    // A clean picture with as much noise as belongs to a position of timeSteps().
    virtual Tensor addNoise(const Tensor &clean, const Tensor &noise, size_t position = 0) const;

protected:
    explicit Scheduler(const SchedulerSettings &settings);

    virtual Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) = 0;

    // Times in whole steps of training, as DDIM and its relatives need them.
    std::vector<double> wholeTimesteps() const;
    // How many of `count` steps a run leaves out because it doesn't start from pure noise.
    size_t skippedSteps(size_t count) const;
    bool isLastStep() const { return m_position + 1 == m_timeSteps.size(); }
    float alphaAt(double time) const { return m_alphasCumProd.at(static_cast<size_t>(time)); }
    // The clean picture in a sample that holds `alpha` of it and `sigma` of noise.
    Tensor estimate(const Tensor &modelOutput, const Tensor &sample, float alpha, float sigma) const;

    SchedulerSettings m_settings;
    std::vector<float> m_alphasCumProd;
    std::vector<double> m_timeSteps;
    float m_initNoiseSigma = 1;
    Tensor m_cleanEstimate;
    size_t m_position = 0;
};

} // namespace tindrel::compute
