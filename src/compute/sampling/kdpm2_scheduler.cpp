/*
 * Visits each interval between two noise levels twice, first for a trial move to the half-way
 * level, then for the full move with the direction found there. Positions count the doubled times,
 * while m_sigmas still has one entry for each ordinary time and the 0, so position / 2 is the
 * interval.
 */
#include "compute/sampling/kdpm2_scheduler.h"

#include "compute/tensor_math.h"

#include <cmath>
#include <utility>

namespace tindrel::compute
{

KDPM2DiscreteScheduler::KDPM2DiscreteScheduler(const SchedulerSettings &settings, bool useKarrasSigmas)
    : SigmaScheduler(settings, useKarrasSigmas)
{
    const std::vector<double> levels = noiseLevels(m_alphasCumProd);
    const std::vector<double> ordinary = std::exchange(m_timeSteps, {});
    // Three ordinary times become five. The last gets no half-way mark: its mean with the final 0
    // is 0, so its trial move already ends on the clean estimate.
    for (size_t i = 0; i < ordinary.size(); ++i) {
        if (i > 0)
            m_timeSteps.push_back(sigmaToTimestep(halfWaySigma(i - 1), levels));
        m_timeSteps.push_back(ordinary[i]);
    }
}

double KDPM2DiscreteScheduler::halfWaySigma(size_t interval) const
{
    return std::sqrt(m_sigmas[interval] * m_sigmas[interval + 1]);
}

float KDPM2DiscreteScheduler::currentSigma() const
{
    const size_t interval = m_position / 2;
    return static_cast<float>(isHalfWay() ? halfWaySigma(interval) : m_sigmas[interval]);
}

Tensor KDPM2DiscreteScheduler::addNoise(const Tensor &clean, const Tensor &noise, size_t position) const
{
    // A half-way position takes the next ordinary level: 0, 1, 2, 3 become 0, 1, 1, 2.
    return SigmaScheduler::addNoise(clean, noise, (position + 1) / 2);
}

Tensor KDPM2DiscreteScheduler::advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &)
{
    const size_t interval = m_position / 2;
    const auto start = static_cast<float>(m_sigmas[interval]);
    const auto halfWay = static_cast<float>(halfWaySigma(interval));
    if (!isHalfWay()) {
        takeEstimate(modelOutput, sample, start);
        m_intervalSample = sample;
        return moved(sample, sample, start, halfWay - start);
    }

    takeEstimate(modelOutput, sample, halfWay);
    // The direction comes from the half-way sample, the starting point and the width from the
    // whole interval.
    return moved(m_intervalSample, sample, halfWay, static_cast<float>(m_sigmas[interval + 1]) - start);
}

} // namespace tindrel::compute
