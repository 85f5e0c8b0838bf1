#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

namespace tindrel::compute
{

// How the noise of training grows from step to step.
enum class BetaSchedule { linear, scaledLinear };

// What a network predicts: the noise in the sample, or the velocity between noise and picture.
enum class PredictionType { epsilon, vPrediction };
PredictionType predictionTypeNamed(std::string_view text); // unknown texts mean epsilon

// How the steps of a run are spread over the steps of training.
enum class TimestepSpacing { linspace, leading, trailing };
TimestepSpacing timestepSpacingNamed(std::string_view text); // unknown texts mean leading

// The noise that a network was trained with.
struct NoiseSchedule {
    int trainStepCount = 1000;
    BetaSchedule betaSchedule = BetaSchedule::scaledLinear;
    float betaStart = 0.00085F;
    float betaEnd = 0.012F;

    // For each step of training, the share of the picture's variance that is left.
    std::vector<float> alphasCumProd() const;
};

// The noise, for each step of training, over a picture that keeps its own scale.
std::vector<double> noiseLevels(const std::vector<float> &alphasCumProd);

// `count` values from `first` to `last`, both included.
std::vector<double> linspace(int count, double first, double last);

// The times of a run, the noisiest first. `linspace` times are not rounded.
std::vector<double> spacedTimesteps(TimestepSpacing spacing, int count, int trainStepCount, int offset);

// Levels from the first to the last of `levels`, closer together where there is little noise.
std::vector<double> karrasSigmas(const std::vector<double> &levels, int count);

// The time of training, with fractions, at which there was as much noise as `sigma`.
double sigmaToTimestep(double sigma, const std::vector<double> &levels);

template <typename T>
void dropFirst(std::vector<T> &values, size_t count)
{
    values.erase(values.begin(), values.begin() + static_cast<ptrdiff_t>(count));
}

} // namespace tindrel::compute
