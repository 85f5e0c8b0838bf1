/*
 * Each step splits the sample into a clean estimate and its noise, then mixes the two again at the
 * noise level of the next time. No random numbers are drawn, so the same inputs give the same
 * picture.
 */
#include "compute/sampling/ddim_scheduler.h"

#include "compute/tensor_math.h"

#include <cmath>

namespace tindrel::compute
{

DDIMScheduler::DDIMScheduler(const SchedulerSettings &settings)
    : Scheduler(settings)
    , m_finalAlphaCumProd(settings.setAlphaToOne.value_or(true) ? 1 : m_alphasCumProd.front())
{
    m_timeSteps = wholeTimesteps();
    dropFirst(m_timeSteps, skippedSteps(m_timeSteps.size()));
}

Tensor DDIMScheduler::advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &)
{
    const double time = m_timeSteps[m_position];
    const double next = time - m_settings.noise.trainStepCount / m_settings.stepCount;
    const float alpha = std::sqrt(alphaAt(time));
    const float sigma = std::sqrt(1 - alphaAt(time));
    // With a stride of 20, time 1 leads to -19, where training has no alpha; the final one stands
    // in.
    const float nextAlpha = next < 0 ? m_finalAlphaCumProd : alphaAt(next);

    m_cleanEstimate = estimate(modelOutput, sample, alpha, sigma);
    // A velocity turns back into noise as alpha * output + sigma * sample.
    const Tensor noise = m_settings.predictionType == PredictionType::epsilon
                             ? modelOutput
                             : weightedSum({{alpha, modelOutput}, {sigma, sample}});
    return weightedSum({{std::sqrt(nextAlpha), m_cleanEstimate}, {std::sqrt(1 - nextAlpha), noise}});
}

} // namespace tindrel::compute
