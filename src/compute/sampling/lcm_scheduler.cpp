/*
 * Each step estimates the clean picture, blends in a little of the sample, and puts fresh noise of
 * the next time on the result, except after the last step.
 */
#include "compute/sampling/lcm_scheduler.h"

#include "compute/tensor_math.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

// The steps are picked from the schedule that the network was distilled on.
LCMScheduler::LCMScheduler(const SchedulerSettings &settings) : Scheduler(settings)
{
    const int originalCount = settings.originalStepCount.value_or(50);
    const int stride = settings.noise.trainStepCount / originalCount;
    const float strength = std::clamp(settings.strength.value_or(1), 0.0F, 1.0F);
    // Strength shortens the schedule that is picked from, so no steps are dropped afterwards.
    const int usable = std::max(static_cast<int>(static_cast<float>(originalCount) * strength), 1);
    // With 50 original steps, 1000 of training and 4 to run, stride is 20 and gap 12.5, which
    // gives the times 999, 759, 499 and 259.
    const double gap = static_cast<double>(usable) / settings.stepCount;
    for (int i = 0; i < settings.stepCount; ++i)
        m_timeSteps.push_back((usable - static_cast<int>(i * gap)) * stride - 1);
}

Tensor LCMScheduler::advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator)
{
    const double time = m_timeSteps[m_position];
    const float alpha = alphaAt(time);
    const Tensor clean = estimate(modelOutput, sample, std::sqrt(alpha), std::sqrt(1 - alpha));

    // Close to no noise at all, the sample itself is the better estimate.
    constexpr double dataVariance = 0.25;
    const double scaled = time * 10;
    const double total = scaled * scaled + dataVariance;
    // At time 0 the weights are 0 for the estimate and 1 for the sample; at 259 the estimate has
    // nearly all the weight.
    m_cleanEstimate = weightedSum({{scaled / std::sqrt(total), clean}, {dataVariance / total, sample}});
    if (isLastStep())
        return m_cleanEstimate;
    return addNoise(m_cleanEstimate, generator.normal(modelOutput.shape), m_position + 1);
}

} // namespace tindrel::compute
