/*
 * Combines the network's latest outputs into one before each move, which needs the history in
 * m_outputs and so steps taken in order from position 0. As there is no history at first, the
 * first stretch is crossed twice, the second time with the average of the outputs at both of its
 * ends.
 */
#include "compute/sampling/pndm_scheduler.h"

#include "compute/tensor_math.h"

#include <cmath>

namespace tindrel::compute
{

PNDMScheduler::PNDMScheduler(const SchedulerSettings &settings)
    : Scheduler(settings)
    , m_finalAlphaCumProd(settings.setAlphaToOne.value_or(false) ? 1 : m_alphasCumProd.front())
{
    m_timeSteps = wholeTimesteps();
    // Repeats the second time for that second crossing: 981, 961, 941 become 981, 961, 961, 941.
    if (m_timeSteps.size() > 1)
        m_timeSteps.insert(m_timeSteps.begin() + 1, m_timeSteps[1]);
    dropFirst(m_timeSteps, skippedSteps(m_timeSteps.size()));
}

Tensor PNDMScheduler::advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &)
{
    const int stride = m_settings.noise.trainStepCount / m_settings.stepCount;
    const double time = m_timeSteps[m_position];
    // Goes back to the first sample. This output isn't stored, so position 2 is the first to find
    // two of them.
    if (m_position == 1) {
        const Tensor average = weightedSum({{0.5, modelOutput}, {0.5, m_outputs.front()}});
        return move(average, m_firstSample, time + stride, time);
    }
    if (m_position == 0)
        m_firstSample = sample;
    // The newest stands in front, the order that the weights below expect.
    m_outputs.push_front(modelOutput);
    if (m_outputs.size() > 4)
        m_outputs.pop_back();
    return move(combinedOutput(), sample, time, time - stride);
}

Tensor PNDMScheduler::combinedOutput() const
{
    const auto &outputs = m_outputs;
    // The Adams-Bashforth weights. Each set adds up to 1, as in (23 - 16 + 5) / 12, so equal
    // outputs pass unchanged.
    switch (outputs.size()) {
    case 1:
        return outputs[0];
    case 2:
        return weightedSum({{1.5, outputs[0]}, {-0.5, outputs[1]}});
    case 3:
        return weightedSum({{23 / 12.0, outputs[0]}, {-16 / 12.0, outputs[1]}, {5 / 12.0, outputs[2]}});
    default:
        return weightedSum({{55 / 24.0, outputs[0]},
                            {-59 / 24.0, outputs[1]},
                            {37 / 24.0, outputs[2]},
                            {-9 / 24.0, outputs[3]}});
    }
}

Tensor PNDMScheduler::move(const Tensor &modelOutput, const Tensor &sample, double time, double next)
{
    const float alpha = alphaAt(time);
    const float nextAlpha = next < 0 ? m_finalAlphaCumProd : alphaAt(next);
    const float beta = 1 - alpha;
    m_cleanEstimate = estimate(modelOutput, sample, std::sqrt(alpha), std::sqrt(beta));

    const Tensor noise = m_settings.predictionType == PredictionType::epsilon
                             ? modelOutput
                             : weightedSum({{std::sqrt(alpha), modelOutput}, {std::sqrt(beta), sample}});
    // Brings the noise to its next share after the sample is scaled up. From alpha 0.36 to 0.64
    // the scale is 4/3 and noiseShare 0.28 / 0.6, so noise of 0.8 becomes 1.067 - 0.467 = 0.6.
    const float noiseShare =
        (nextAlpha - alpha) / (alpha * std::sqrt(1 - nextAlpha) + std::sqrt(beta * alpha * nextAlpha));
    return weightedSum({{std::sqrt(nextAlpha / alpha), sample}, {-noiseShare, noise}});
}

} // namespace tindrel::compute
