#pragma once

#include "compute/sampling/euler_scheduler.h"

namespace tindrel::compute
{

// Crosses each interval twice: half-way to see where the picture moves, then all the way from the start.
// Its times hold the half-way marks between the ordinary ones.
class KDPM2DiscreteScheduler : public SigmaScheduler
{
public:
    KDPM2DiscreteScheduler(const SchedulerSettings &settings, bool useKarrasSigmas);

    Tensor addNoise(const Tensor &clean, const Tensor &noise, size_t position = 0) const override;

protected:
    Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) override;
    float currentSigma() const override;

private:
    bool isHalfWay() const { return m_position % 2 == 1; }
    // The geometric mean of an interval's ends.
    double halfWaySigma(size_t interval) const;

    Tensor m_intervalSample;
};

} // namespace tindrel::compute
