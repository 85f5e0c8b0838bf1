/*
 * Moves samples along a schedule of signal and noise shares, measuring steps by the logarithm of
 * their ratio. The constructor fills the times and both shares, which have one entry more for the
 * end of the run. In each step takeEstimate() has to come first, as it shifts the last clean
 * estimate into m_previousEstimate; move() then crosses the step, with a slope made from the two
 * estimates or without one.
 */
#include "compute/sampling/dpm_solver_scheduler.h"

#include "compute/tensor_math.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tindrel::compute
{

DPMSolverScheduler::DPMSolverScheduler(const SchedulerSettings &settings, bool useKarrasSigmas)
    : Scheduler(settings)
{
    if (useKarrasSigmas)
        useKarrasNoise();
    else
        useTrainingNoise();
    // The same number goes from all three lists, so that one position still means the same step in
    // each.
    const size_t skipped = skippedSteps(m_timeSteps.size());
    dropFirst(m_timeSteps, skipped);
    dropFirst(m_alphas, skipped);
    dropFirst(m_sigmas, skipped);
}

void DPMSolverScheduler::useTrainingNoise()
{
    const int count = m_settings.stepCount;
    const TimestepSpacing spacing = m_settings.timestepSpacing.value_or(TimestepSpacing::linspace);
    // Trailing times stop short of zero by themselves. The others get one time more, and their
    // last is dropped: 4 linspace steps over 1000 give 999, 749.25, 499.5, 249.75 and 0, of which
    // 999, 749, 500 and 250 stay.
    const bool endsBeforeZero = spacing == TimestepSpacing::trailing;
    std::vector<double> times = spacedTimesteps(spacing, endsBeforeZero ? count : count + 1,
                                                m_settings.noise.trainStepCount, m_settings.stepsOffset);
    if (!endsBeforeZero)
        times.pop_back();
    for (const double time : times)
        m_timeSteps.push_back(std::round(time));

    std::vector<double> positions = m_timeSteps;
    // The last step needs a level to arrive at, that of time 0.
    positions.push_back(0);
    for (const double time : positions) {
        m_alphas.push_back(std::sqrt(alphaAt(time)));
        m_sigmas.push_back(std::sqrt(1 - alphaAt(time)));
    }
}

void DPMSolverScheduler::useKarrasNoise()
{
    const std::vector<double> levels = noiseLevels(m_alphasCumProd);
    std::vector<double> sigmas = karrasSigmas(levels, m_settings.stepCount);
    // The levels of training rise, so these do too, but a run starts with the noisiest.
    std::ranges::reverse(sigmas);
    for (const double sigma : sigmas)
        m_timeSteps.push_back(std::round(sigmaToTimestep(sigma, levels)));

    // The end repeats the last level, since the logarithm in logSignal() has no finite value for a
    // sigma of 0. A move without slope between two equal levels leaves the sample as it is:
    // noiseLeft is 1 and gain is 0.
    sigmas.push_back(sigmas.back());
    for (const double level : sigmas) {
        const auto sigma = static_cast<float>(level);
        // Scales the level so that the squares of both shares add up to 1: a sigma of 0.75 gives
        // 0.8 and 0.6.
        m_alphas.push_back(1 / std::sqrt(sigma * sigma + 1));
        m_sigmas.push_back(sigma * m_alphas.back());
    }
}

Tensor DPMSolverScheduler::addNoise(const Tensor &clean, const Tensor &noise, size_t position) const
{
    return weightedSum({{m_alphas.at(position), clean}, {m_sigmas.at(position), noise}});
}

double DPMSolverScheduler::logSignal(size_t position) const
{
    return std::log(m_alphas[position]) - std::log(m_sigmas[position]);
}

void DPMSolverScheduler::takeEstimate(const Tensor &modelOutput, const Tensor &sample)
{
    m_previousEstimate = std::exchange(
        m_cleanEstimate, estimate(modelOutput, sample, m_alphas[m_position], m_sigmas[m_position]));
}

Tensor DPMSolverScheduler::move(size_t from, size_t to, const Tensor &sample, const Tensor &clean,
                                const Tensor *slope) const
{
    const double noiseLeft = static_cast<double>(m_sigmas[to]) / m_sigmas[from];
    // Fills the signal up to that of the target. From shares 0.6 and 0.8 to 0.8 and 0.6, noiseLeft
    // is 0.75 and gain 0.35, and 0.75 * 0.6 + 0.35 is 0.8. expm1 stays exact where the two
    // positions are close.
    const double gain = -m_alphas[to] * std::expm1(logSignal(from) - logSignal(to));
    if (!slope)
        return weightedSum({{noiseLeft, sample}, {gain, clean}});
    return weightedSum({{noiseLeft, sample}, {gain, clean}, {gain / 2, *slope}});
}

Tensor DPMSolverMultistepScheduler::advance(const Tensor &modelOutput, const Tensor &sample,
                                            RandomGenerator &)
{
    takeEstimate(modelOutput, sample);
    const size_t here = m_position;
    // With fewer than 15 times, the last two steps do without a slope: positions 8 and 9 of 10.
    const bool endsShortSchedule = m_timeSteps.size() < 15 && here + 2 >= m_timeSteps.size();
    if (here == 0 || endsShortSchedule)
        return move(here, here + 1, sample, m_cleanEstimate, nullptr);

    // Stretches the change between the last two estimates to the coming step: if that is twice as
    // long as the last one, the change counts twice.
    const double width = (logSignal(here + 1) - logSignal(here)) / (logSignal(here) - logSignal(here - 1));
    const Tensor slope = weightedSum({{width, m_cleanEstimate}, {-width, m_previousEstimate}});
    return move(here, here + 1, sample, m_cleanEstimate, &slope);
}

namespace
{

// This sampler knows one spacing only.
SchedulerSettings evenlySpaced(SchedulerSettings settings)
{
    settings.timestepSpacing = TimestepSpacing::linspace;
    return settings;
}

} // namespace

DPMSolverSinglestepScheduler::DPMSolverSinglestepScheduler(const SchedulerSettings &settings,
                                                           bool useKarrasSigmas)
    : DPMSolverScheduler(evenlySpaced(settings), useKarrasSigmas)
{
}

Tensor DPMSolverSinglestepScheduler::advance(const Tensor &modelOutput, const Tensor &sample,
                                             RandomGenerator &)
{
    takeEstimate(modelOutput, sample);
    const size_t here = m_position;
    // Even positions start a pair. Of 5 times, the last one, at position 4, has no partner and
    // remains a plain step.
    if (here % 2 == 0) {
        m_pairSample = sample;
        return move(here, here + 1, sample, m_cleanEstimate, nullptr);
    }

    // The whole pair measured against its trial step, so 2 when both halves are equally long.
    const double width =
        (logSignal(here + 1) - logSignal(here - 1)) / (logSignal(here) - logSignal(here - 1));
    const Tensor slope = weightedSum({{width, m_cleanEstimate}, {-width, m_previousEstimate}});
    // Starts again from the pair's first sample and estimate; the trial sample served only to get
    // the second estimate.
    return move(here - 1, here + 1, m_pairSample, m_previousEstimate, &slope);
}

} // namespace tindrel::compute
