#pragma once

#include <optional>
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

} // namespace tindrel::compute
