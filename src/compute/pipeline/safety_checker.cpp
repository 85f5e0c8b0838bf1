#include "compute/pipeline/safety_checker.h"

#include "compute/error.h"
#include "compute/pipeline/model_files.h"
#include "compute/tensor_math.h"

#include <array>

namespace tindrel::compute
{

SafetyChecker::SafetyChecker(Model model)
    : m_model(std::move(model))
    , m_inputSize(sizeRange(requireFeature(m_model.inputs(), "clip_input", 4, m_model.path())).usual)
{
}

bool SafetyChecker::isSafe(const Image &image)
{
    // The mean and deviation of the pictures that the network was trained with.
    constexpr std::array mean{0.485F, 0.456F, 0.406F};
    constexpr std::array deviation{0.229F, 0.224F, 0.225F};
    Tensor input = toTensor(stretched(image, m_inputSize), Planes::rgb, 0, 1);
    const size_t plane = input.values.size() / mean.size();
    for (size_t i = 0; i < input.values.size(); ++i)
        input.values[i] = (input.values[i] - mean[i / plane]) / deviation[i / plane];

    // The network also blackens pictures; what it makes of these is not used.
    const NamedTensors outputs = m_model.predict(
        {{"clip_input", std::move(input)}, {"adjustment", zeros({1})}, {"images", zeros({1, 512, 512, 3})}});
    const auto verdict = outputs.find("has_nsfw_concepts");
    if (verdict == outputs.end() || verdict->second.values.empty())
        throw ModelError("The safety checker gives no verdict. Download the model again.");
    return verdict->second.values.front() == 0;
}

} // namespace tindrel::compute
