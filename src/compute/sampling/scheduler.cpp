/*
 * Holds what the samplers share: step() guards and counts the positions of a run around the
 * derived advance(), and helpers work out times, noise and clean estimates. The constructor leaves
 * m_timeSteps empty, so a derived class has to fill it before step() can do anything but throw.
 */
#include "compute/sampling/scheduler.h"

#include "compute/tensor_math.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace tindrel::compute
{

Scheduler::Scheduler(const SchedulerSettings &settings)
    : m_settings(settings)
    , m_alphasCumProd(settings.noise.alphasCumProd())
{
}

Tensor Scheduler::step(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator)
{
    if (m_position >= m_timeSteps.size())
        throw std::logic_error("This scheduler has finished its run; the next run needs a new one");
    // The position moves on only afterwards, so isLastStep() inside advance() speaks of the step
    // at hand.
    Tensor next = advance(modelOutput, sample, generator);
    ++m_position;
    return next;
}

Tensor Scheduler::addNoise(const Tensor &clean, const Tensor &noise, size_t position) const
{
    const float alpha = alphaAt(m_timeSteps.at(position));
    return weightedSum({{std::sqrt(alpha), clean}, {std::sqrt(1 - alpha), noise}});
}

std::vector<double> Scheduler::wholeTimesteps() const
{
    std::vector<double> times =
        spacedTimesteps(m_settings.timestepSpacing.value_or(TimestepSpacing::leading), m_settings.stepCount,
                        m_settings.noise.trainStepCount, m_settings.stepsOffset);
    // alphaAt() cuts fractions off, so an unrounded 665.7 would read the level of 665.
    std::ranges::transform(times, times.begin(), [](double time) { return std::round(time); });
    return times;
}

size_t Scheduler::skippedSteps(size_t count) const
{
    if (!m_settings.strength)
        return 0;
    // With 4 steps, a strength of 0.5 skips 2. Strength 0 would skip all 4, but the cap of count -
    // 1 keeps one; count must be at least 1.
    const float strength = std::clamp(*m_settings.strength, 0.0F, 1.0F);
    const auto wanted = static_cast<int>(static_cast<float>(m_settings.stepCount) * strength);
    return std::min(static_cast<size_t>(m_settings.stepCount - wanted), count - 1);
}

Tensor Scheduler::estimate(const Tensor &modelOutput, const Tensor &sample, float alpha, float sigma) const
{
    // Gives the clean picture only where the squares of alpha and sigma add up to 1.
    if (m_settings.predictionType == PredictionType::vPrediction)
        return weightedSum({{alpha, sample}, {-sigma, modelOutput}});
    return elementwise(sample, modelOutput,
                       [=](float x, float noise) { return (x - sigma * noise) / alpha; });
}

} // namespace tindrel::compute
