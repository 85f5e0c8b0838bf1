#pragma once

#include "compute/sampling/scheduler.h"

namespace tindrel::compute
{

// What the samplers share whose samples are the picture at its own scale plus noise of deviation sigma.
class SigmaScheduler : public Scheduler
{
public:
    Tensor scaleModelInput(Tensor sample) const override;
    Tensor addNoise(const Tensor &clean, const Tensor &noise, size_t position = 0) const override;

protected:
    SigmaScheduler(const SchedulerSettings &settings, bool useKarrasSigmas);

    // The noise in the sample of the coming step.
    virtual float currentSigma() const { return static_cast<float>(m_sigmas[m_position]); }
    void takeEstimate(const Tensor &modelOutput, const Tensor &sample, float sigma);
    // `origin`, moved as a change of noise moves `sample` away from its clean estimate.
    Tensor moved(const Tensor &origin, const Tensor &sample, float sigma, float change) const;

    std::vector<double> m_sigmas; // one for each of the times, and a last one of 0
};

class EulerDiscreteScheduler : public SigmaScheduler
{
public:
    EulerDiscreteScheduler(const SchedulerSettings &settings, bool useKarrasSigmas);

protected:
    Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) override;
};

// Takes away more noise than a step should, and adds fresh noise in its place.
class EulerAncestralDiscreteScheduler : public SigmaScheduler
{
public:
    explicit EulerAncestralDiscreteScheduler(const SchedulerSettings &settings);

protected:
    Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) override;
};

} // namespace tindrel::compute
