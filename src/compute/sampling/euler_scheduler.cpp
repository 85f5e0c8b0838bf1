/*
 * Samplers that treat a sample as the clean picture plus sigma times noise. The constructor pairs
 * each time with its sigma and appends a 0 for the end. A step calls takeEstimate() before
 * moved(), because moved() reads the direction of the noise from m_cleanEstimate. The ancestral
 * sampler goes below the next level this way and comes back up with fresh noise.
 */
#include "compute/sampling/euler_scheduler.h"

#include "compute/tensor_math.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

namespace
{

// The level at a time between two steps of training.
double levelAt(double time, const std::vector<double> &levels)
{
    // Time 749.25 lies a quarter of the way from level 749 to level 750. A time at the last level
    // has no upper neighbour and uses that level twice.
    const auto low = static_cast<size_t>(time);
    const size_t high = std::min(low + 1, levels.size() - 1);
    return std::lerp(levels.at(low), levels[high], time - static_cast<double>(low));
}

} // namespace

SigmaScheduler::SigmaScheduler(const SchedulerSettings &settings, bool useKarrasSigmas) : Scheduler(settings)
{
    const TimestepSpacing spacing = settings.timestepSpacing.value_or(TimestepSpacing::linspace);
    const std::vector<double> levels = noiseLevels(m_alphasCumProd);
    m_timeSteps =
        spacedTimesteps(spacing, settings.stepCount, settings.noise.trainStepCount, settings.stepsOffset);
    for (const double time : m_timeSteps)
        m_sigmas.push_back(levelAt(time, levels));
    if (useKarrasSigmas) {
        // The new levels span the same range as the old ones, noisiest first, but no longer belong
        // to the old times, so these are looked up again.
        m_sigmas = karrasSigmas(m_sigmas, settings.stepCount);
        m_timeSteps.clear();
        for (const double sigma : m_sigmas)
            m_timeSteps.push_back(sigmaToTimestep(sigma, levels));
    }

    // Read before the skipped steps are dropped, so this is the noise of the full run even if the
    // run starts later.
    const double most = m_sigmas.front();
    m_initNoiseSigma =
        static_cast<float>(spacing == TimestepSpacing::trailing ? std::sqrt(most * most + 1) : most);
    // Comes after the Karras levels, which would otherwise run down to 0. It makes the last Euler
    // step end exactly on the clean estimate.
    m_sigmas.push_back(0);

    const size_t skipped = skippedSteps(m_timeSteps.size());
    dropFirst(m_timeSteps, skipped);
    dropFirst(m_sigmas, skipped);
}

Tensor SigmaScheduler::scaleModelInput(Tensor sample) const
{
    // The virtual call lets a derived sampler name another level. Dividing by the root of sigma² +
    // 1 brings a picture of variance 1 with its noise back to variance 1.
    const float sigma = currentSigma();
    const float scale = std::sqrt(sigma * sigma + 1);
    for (float &value : sample.values)
        value /= scale;
    return sample;
}

Tensor SigmaScheduler::addNoise(const Tensor &clean, const Tensor &noise, size_t position) const
{
    return weightedSum({{1, clean}, {m_sigmas.at(position), noise}});
}

void SigmaScheduler::takeEstimate(const Tensor &modelOutput, const Tensor &sample, float sigma)
{
    if (m_settings.predictionType == PredictionType::epsilon) {
        m_cleanEstimate = weightedSum({{1, sample}, {-sigma, modelOutput}});
        return;
    }
    // A velocity refers to the sample as scaled by scaleModelInput(), hence the root of the
    // variance in its weight.
    const float variance = sigma * sigma + 1;
    m_cleanEstimate = weightedSum({{1 / variance, sample}, {-sigma / std::sqrt(variance), modelOutput}});
}

Tensor SigmaScheduler::moved(const Tensor &origin, const Tensor &sample, float sigma, float change) const
{
    // The distance to the clean estimate, divided by sigma, is the noise itself. A change of
    // -sigma therefore takes all of it away.
    const Tensor way = elementwise(sample, m_cleanEstimate,
                                   [=](float x, float clean) { return (x - clean) / sigma * change; });
    return weightedSum({{1, way}, {1, origin}});
}

EulerDiscreteScheduler::EulerDiscreteScheduler(const SchedulerSettings &settings, bool useKarrasSigmas)
    : SigmaScheduler(settings, useKarrasSigmas)
{
}

Tensor EulerDiscreteScheduler::advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &)
{
    const float sigma = currentSigma();
    takeEstimate(modelOutput, sample, sigma);
    return moved(sample, sample, sigma, static_cast<float>(m_sigmas[m_position + 1]) - sigma);
}

EulerAncestralDiscreteScheduler::EulerAncestralDiscreteScheduler(const SchedulerSettings &settings)
    : SigmaScheduler(settings, false)
{
}

Tensor EulerAncestralDiscreteScheduler::advance(const Tensor &modelOutput, const Tensor &sample,
                                                RandomGenerator &generator)
{
    const float sigma = currentSigma();
    const auto next = static_cast<float>(m_sigmas[m_position + 1]);
    // The variances of the kept and the fresh noise add up to next². From sigma 2 to 1, kept is
    // 0.5 and fresh about 0.866. In the last step both are 0.
    const float kept = next * next / sigma;
    const float fresh = std::sqrt(next * next - kept * kept);

    takeEstimate(modelOutput, sample, sigma);
    const Tensor noise = generator.normal(modelOutput.shape);
    return weightedSum({{1, moved(sample, sample, sigma, kept - sigma)}, {fresh, noise}});
}

} // namespace tindrel::compute
