/*
 * Turns the settings of training into what the samplers run on, without keeping any state. The
 * signal left after each training step becomes a rising list of noise levels; Karras levels are
 * spread over such a range, and sigmaToTimestep() finds the time that belongs to a level.
 */
#include "compute/sampling/noise_schedule.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

PredictionType predictionTypeNamed(std::string_view text)
{
    return text == "v_prediction" ? PredictionType::vPrediction : PredictionType::epsilon;
}

TimestepSpacing timestepSpacingNamed(std::string_view text)
{
    if (text == "linspace")
        return TimestepSpacing::linspace;
    return text == "trailing" ? TimestepSpacing::trailing : TimestepSpacing::leading;
}

std::vector<float> NoiseSchedule::alphasCumProd() const
{
    // Scaled means that the square root of beta grows evenly, so the roots are interpolated here
    // and squared again below.
    const bool scaled = betaSchedule == BetaSchedule::scaledLinear;
    const float first = scaled ? std::sqrt(betaStart) : betaStart;
    const float last = scaled ? std::sqrt(betaEnd) : betaEnd;
    const float step = (last - first) / static_cast<float>(trainStepCount - 1);

    std::vector<float> result(static_cast<size_t>(trainStepCount));
    float product = 1;
    for (size_t i = 0; i < result.size(); ++i) {
        const float value = i + 1 == result.size() ? last : static_cast<float>(i) * step + first;
        product *= 1 - (scaled ? value * value : value);
        result[i] = product;
    }
    return result;
}

std::vector<double> noiseLevels(const std::vector<float> &alphasCumProd)
{
    std::vector<double> levels;
    for (const float alpha : alphasCumProd)
        levels.push_back(std::sqrt((1 - alpha) / alpha));
    return levels;
}

std::vector<double> linspace(int count, double first, double last)
{
    // Keeps the division below from having a divisor of 0.
    if (count < 2)
        return {first};
    const double step = (last - first) / (count - 1);
    std::vector<double> values;
    for (int i = 0; i < count - 1; ++i)
        values.push_back(i * step + first);
    values.push_back(last);
    return values;
}

std::vector<double> spacedTimesteps(TimestepSpacing spacing, int count, int trainStepCount, int offset)
{
    std::vector<double> times;
    switch (spacing) {
    case TimestepSpacing::linspace:
        times = linspace(count, 0, trainStepCount - 1);
        break;
    case TimestepSpacing::leading:
        // The stride is a whole number: 3 steps over 1000 give 0, 333 and 666, plus the offset.
        for (int i = 0; i < count; ++i)
            times.push_back(i * (trainStepCount / count) + offset);
        break;
    case TimestepSpacing::trailing: {
        // Counts down from the end: 4 steps over 1000 give 999, 749, 499 and 249. These are in the
        // order of a run already, so they return before the reversal.
        const double stride = -static_cast<double>(trainStepCount) / count;
        for (int i = 0; std::fma(i, stride, trainStepCount) > 1; ++i)
            times.push_back(std::round(std::fma(i, stride, trainStepCount)) - 1);
        return times;
    }
    }
    std::ranges::reverse(times);
    return times;
}

std::vector<double> karrasSigmas(const std::vector<double> &levels, int count)
{
    constexpr double rho = 7;
    // Even steps in the seventh root crowd the small levels: three from 1 to 128 are 1, about 17.1
    // and 128.
    std::vector<double> sigmas =
        linspace(count, std::pow(levels.front(), 1 / rho), std::pow(levels.back(), 1 / rho));
    for (double &sigma : sigmas)
        sigma = std::pow(sigma, rho);
    return sigmas;
}

double sigmaToTimestep(double sigma, const std::vector<double> &levels)
{
    const auto above = std::ranges::upper_bound(levels, sigma);
    // The levels have to rise, and there must be two at least. The clamp leaves a neighbour on
    // both sides, so a sigma outside the range ends up at the first or last time.
    const auto high = std::clamp<ptrdiff_t>(above - levels.begin(), 1, std::ssize(levels) - 1);
    const double logLow = std::log(levels[static_cast<size_t>(high - 1)]);
    const double logHigh = std::log(levels[static_cast<size_t>(high)]);
    // Measured in logarithms: 2 lies half-way between levels of 1 and 4.
    const double share = (std::log(sigma) - logLow) / (logHigh - logLow);
    return static_cast<double>(high - 1) + std::clamp(share, 0.0, 1.0);
}

} // namespace tindrel::compute
