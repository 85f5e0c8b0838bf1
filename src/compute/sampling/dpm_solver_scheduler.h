#pragma once

#include "compute/sampling/scheduler.h"

namespace tindrel::compute
{

// What both DPM-Solver++ samplers share: steps in the logarithm of the signal-to-noise ratio.
class DPMSolverScheduler : public Scheduler
{
public:
    Tensor addNoise(const Tensor &clean, const Tensor &noise, size_t position = 0) const override;

protected:
    DPMSolverScheduler(const SchedulerSettings &settings, bool useKarrasSigmas);

    // From the noise of one position to that of another. `slope` is how the clean estimate changes on the
    // way.
    Tensor move(size_t from, size_t to, const Tensor &sample, const Tensor &clean, const Tensor *slope) const;
    double logSignal(size_t position) const;
    void takeEstimate(const Tensor &modelOutput, const Tensor &sample);

    Tensor m_previousEstimate;

private:
    void useTrainingNoise();
    void useKarrasNoise();

    // Signal and noise at each position, and at the end of the run.
    std::vector<float> m_alphas;
    std::vector<float> m_sigmas;
};

// Extrapolates from the last two estimates.
class DPMSolverMultistepScheduler : public DPMSolverScheduler
{
public:
    DPMSolverMultistepScheduler(const SchedulerSettings &settings, bool useKarrasSigmas)
        : DPMSolverScheduler(settings, useKarrasSigmas)
    {
    }

protected:
    Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) override;
};

// Takes steps in pairs: a trial step, then one from the same start that knows where the trial led.
class DPMSolverSinglestepScheduler : public DPMSolverScheduler
{
public:
    DPMSolverSinglestepScheduler(const SchedulerSettings &settings, bool useKarrasSigmas);

protected:
    Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) override;

private:
    Tensor m_pairSample;
};

} // namespace tindrel::compute
