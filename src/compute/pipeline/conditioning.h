#pragma once

#include "compute/image.h"
#include "compute/model.h"
#include "compute/pipeline/unet.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <vector>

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

// A network that steers the Unet with a control image.
class ConditioningModule
{
public:
    virtual ~ConditioningModule() = default;

    ConditioningMethod method() const { return m_method; }
    Size sampleSize() const { return m_sampleSize; }
    Size minimumSize() const { return m_minimumSize; }
    Size maximumSize() const { return m_maximumSize; }
    void unload() { m_model.unload(); }

protected:
    ConditioningModule(const std::filesystem::path &folder, const char *imageInput,
                       const ModelOptions &options);

    Model m_model;
    ConditioningMethod m_method = ConditioningMethod::unknown;
    Size m_sampleSize;
    Size m_minimumSize;
    Size m_maximumSize;
};

// A module in use: its control image, and how much it counts.
class ConditioningInput
{
public:
    explicit ConditioningInput(std::unique_ptr<ConditioningModule> module) : m_module(std::move(module)) {}

    ConditioningModule &module() const { return *m_module; }
    void setImage(std::optional<Image> image);
    bool isActive() const { return m_image && conditioningScale > 0; }

    float conditioningScale = 1; // 0 or less switches the module off

    // The control image as the module's network takes it; prepared once for each size.
    const Tensor &prepared(Size size, Planes planes);

private:
    std::unique_ptr<ConditioningModule> m_module;
    std::optional<Image> m_image;
    Tensor m_prepared;
};

// Runs in every step, on that step's sample.
class ControlNet : public ConditioningModule
{
public:
    explicit ControlNet(const std::filesystem::path &folder, const ModelOptions &options = {});

    NamedTensors predictResiduals(ConditioningInput &input, const StepInput &step);
};

// Runs once for a picture.
class T2IAdapter : public ConditioningModule
{
public:
    explicit T2IAdapter(const std::filesystem::path &folder, const ModelOptions &options = {});

    NamedTensors predictResiduals(ConditioningInput &input, Size size, int64_t rows);

private:
    Planes m_planes = Planes::rgb;
};

} // namespace tindrel::compute
