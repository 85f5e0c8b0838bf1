#pragma once

#include "compute/image.h"
#include "compute/model.h"
#include "compute/pipeline/stable_diffusion_error.h"
#include "compute/pipeline/unet.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

namespace tindrel::compute
{

// The kind of control image that a module was made for.
enum class ConditioningMethod {
    canny,
    depth,
    pose,
    mlsd,
    normal,
    scribble,
    hed,
    segmentation,
    shuffle,
    unknown,
};
ConditioningMethod conditioningMethodNamed(std::string_view name);

// A network that steers the Unet with a control image.
class ConditioningModule
{
public:
    virtual ~ConditioningModule() = default;

    ConditioningMethod method() const { return m_method; }
    Size sampleSize() const;
    Size minimumSize() const;
    Size maximumSize() const;
    Model &model() { return m_model; }

protected:
    // `imageInput` is what the network calls its control image; throws `error` when it has no such input.
    ConditioningModule(Model model, std::string_view imageInput, StableDiffusionError::Kind error);

    Model m_model;
    Feature m_imageInput;
    ConditioningMethod m_method = ConditioningMethod::unknown;
};

// A module in use: its control image, and how much it counts.
class ConditioningInput
{
public:
    explicit ConditioningInput(std::unique_ptr<ConditioningModule> module) : m_module(std::move(module)) {}

    ConditioningModule &module() const { return *m_module; }

    void setImage(std::optional<Image> image);
    // 0 or less switches the module off.
    float conditioningScale = 1;
    bool isActive() const { return m_image && conditioningScale > 0; }

    // The control image as a tensor, scaled to fill `size`; kept until image or size change.
    const Tensor &imageData(Size size, Planes planes);

private:
    std::unique_ptr<ConditioningModule> m_module;
    std::optional<Image> m_image;
    std::optional<Tensor> m_imageData;
};

// Runs in every step, on that step's sample.
class ControlNet : public ConditioningModule
{
public:
    explicit ControlNet(Model model);

    NamedTensors predictResiduals(ConditioningInput &input, const StepInput &step);
};

// Runs once for a picture, whatever its noise.
class T2IAdapter : public ConditioningModule
{
public:
    explicit T2IAdapter(Model model);

    // One copy of the residuals for each of the Unet's rows.
    NamedTensors predictResiduals(ConditioningInput &input, Size size, int64_t rows);
};

// What all active modules of a kind add to the Unet's inputs; empty when there are none.
using ConditioningInputs = std::span<const std::unique_ptr<ConditioningInput>>;
NamedTensors runControlNets(ConditioningInputs inputs, const StepInput &step, bool reduceMemory);
NamedTensors runAdapters(ConditioningInputs inputs, Size size, int64_t rows, bool reduceMemory);

} // namespace tindrel::compute
