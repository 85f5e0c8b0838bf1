/*
 * Runs the networks that steer the Unet with control images and adds up their residuals. Both
 * runners go through one loop, which picks the inputs whose module is of their kind, lets the
 * active ones predict, and merges the answers by name. Each module prepares its own inputs and
 * scales its result, while the input keeps the control image as a tensor between steps. Modules
 * are checked once, when they are constructed.
 */
#include "compute/pipeline/conditioning.h"

#include "compute/pipeline/model_files.h"
#include "compute/tensor_math.h"

#include <algorithm>
#include <array>
#include <utility>

namespace tindrel::compute
{

namespace
{

ConditioningMethod methodIn(const std::map<std::string, std::string> &texts)
{
    const auto found = texts.find("method");
    return found == texts.end() ? ConditioningMethod::unknown : conditioningMethodNamed(found->second);
}

void scale(Tensor &tensor, float factor)
{
    if (factor != 1)
        for (float &value : tensor.values)
            value *= factor;
}

// Arrays of the same name add up; the first module decides on the names.
void mergeResiduals(NamedTensors &merged, NamedTensors more)
{
    // The first answer is taken as it is. After that, a name that it lacks is dropped, and one
    // that a later module lacks keeps its sum so far.
    if (merged.empty()) {
        merged = std::move(more);
        return;
    }
    for (auto &[name, residual] : merged)
        if (const auto found = more.find(name); found != more.end())
            residual = weightedSum({{1, residual}, {1, found->second}});
}

// Modules of the other kind are passed over entirely, so they are neither run nor unloaded.
template <typename Module, typename Run>
NamedTensors runModules(ConditioningInputs inputs, bool reduceMemory, const Run &run)
{
    NamedTensors merged;
    for (const std::unique_ptr<ConditioningInput> &input : inputs) {
        auto *module = dynamic_cast<Module *>(&input->module());
        if (!module)
            continue;
        if (input->isActive())
            mergeResiduals(merged, run(*module, *input));
        // Inactive modules are unloaded as well, as they may still be loaded from a time when they
        // were in use. Unloading within the loop keeps the modules it runs from piling up in
        // memory.
        if (reduceMemory)
            module->model().unload();
    }
    return merged;
}

} // namespace

ConditioningMethod conditioningMethodNamed(std::string_view name)
{
    // The order must be that of the enumeration, as the position is the value: "pose" is found at
    // 2. A name that isn't found gives 9, which is unknown.
    constexpr std::array<std::string_view, 9> names{"canny",    "depth", "pose",         "mlsd",   "normal",
                                                    "scribble", "hed",   "segmentation", "shuffle"};
    return static_cast<ConditioningMethod>(std::ranges::find(names, name) - names.begin());
}

ConditioningModule::ConditioningModule(Model model, std::string_view imageInput,
                                       StableDiffusionError::Kind error)
    : m_model(std::move(model))
    , m_method(methodIn(m_model.userFields()))
{
    const Feature *input = findFeature(m_model.inputs(), imageInput);
    // Four dimensions are required because later code reads rows, planes, height and width by
    // their index.
    if (!input || input->shape.size() != 4)
        throw StableDiffusionError(error);
    m_imageInput = *input;
}

Size ConditioningModule::sampleSize() const
{
    return sizeRange(m_imageInput).usual;
}
Size ConditioningModule::minimumSize() const
{
    return sizeRange(m_imageInput).minimum;
}
Size ConditioningModule::maximumSize() const
{
    return sizeRange(m_imageInput).maximum;
}

void ConditioningInput::setImage(std::optional<Image> image)
{
    m_image = std::move(image);
    m_imageData.reset();
}

// The tensor is made anew when its height or width differs. Planes aren't compared, which holds as
// long as a module asks for the same ones each time, as both kinds here do. Without an image,
// value() throws; the runners avoid this by skipping inputs that aren't active.
const Tensor &ConditioningInput::imageData(Size size, Planes planes)
{
    if (!m_imageData || m_imageData->shape[2] != size.height || m_imageData->shape[3] != size.width)
        m_imageData = toTensor(resizedToFill(m_image.value(), size), planes, 0, 1);
    return *m_imageData;
}

ControlNet::ControlNet(Model model)
    : ConditioningModule(std::move(model), "controlnet_cond",
                         StableDiffusionError::Kind::incompatibleControlNet)
{
    // The texts of this file take precedence over the model's own fields, but only when both
    // entries are there. A method with an unfamiliar name then becomes unknown.
    if (const auto info = readInfo(m_model.path() / "ruredezo.json");
        info && info->contains("identifier") && info->contains("method"))
        m_method = methodIn(*info);
}

NamedTensors ControlNet::predictResiduals(ConditioningInput &input, const StepInput &step)
{
    const Shape &sampleShape = step.sample.shape;
    const Shape &timestepShape = requireFeature(m_model.inputs(), "timestep", 1, "ControlNet").shape;

    // A network made for guidance takes two rows, also where the Unet takes one; the second is the prompt's.
    const auto copies = static_cast<size_t>(sampleShape[0] < timestepShape[0] ? timestepShape[0] : 1);
    // A sample with one row and a network with two gives copies = 2; with two and two it is 1, as
    // the rows are there already. The control image is repeated by the network's own count
    // instead, since it doesn't come with the sample's rows.
    NamedTensors inputs{
        {"sample", repeated(step.sample, copies)},
        {"timestep", filled(timestepShape, static_cast<float>(step.timestep))},
        {"encoder_hidden_states", repeated(step.hiddenStates, copies)},
        {"controlnet_cond", repeated(input.imageData(pixelSize(sampleShape), Planes::rgb),
                                     static_cast<size_t>(m_imageInput.shape[0]))},
    };
    if (step.textEmbeddings && step.timeIds) {
        inputs.emplace("text_embeds", repeated(*step.textEmbeddings, copies));
        inputs.emplace("time_ids", repeated(*step.timeIds, copies));
    }

    NamedTensors residuals = m_model.predict(inputs);
    for (auto &[name, residual] : residuals) {
        // Brings a doubled answer back to the one row that the Unet takes. Scaling comes after it,
        // so the dropped row costs nothing.
        if (residual.shape.at(0) > sampleShape[0])
            residual = row(residual, 1);
        scale(residual, input.conditioningScale);
    }
    return residuals;
}

T2IAdapter::T2IAdapter(Model model)
    : ConditioningModule(std::move(model), "input", StableDiffusionError::Kind::incompatibleAdapter)
{
}

NamedTensors T2IAdapter::predictResiduals(ConditioningInput &input, Size size, int64_t rows)
{
    // The network's declared shape decides: one plane for a sketch-like input, otherwise all three
    // colours.
    const Planes planes = m_imageInput.shape[1] == 1 ? Planes::blue : Planes::rgb;
    NamedTensors residuals = m_model.predict({{"input", input.imageData(size, planes)}});
    for (auto &[name, residual] : residuals) {
        // Scaled before it is repeated, so each value is multiplied once, however many rows are
        // asked for.
        scale(residual, input.conditioningScale);
        residual = repeated(residual, static_cast<size_t>(rows));
    }
    return residuals;
}

NamedTensors runControlNets(ConditioningInputs inputs, const StepInput &step, bool reduceMemory)
{
    return runModules<ControlNet>(inputs, reduceMemory, [&](ControlNet &module, ConditioningInput &input) {
        return module.predictResiduals(input, step);
    });
}

NamedTensors runAdapters(ConditioningInputs inputs, Size size, int64_t rows, bool reduceMemory)
{
    return runModules<T2IAdapter>(inputs, reduceMemory, [&](T2IAdapter &module, ConditioningInput &input) {
        return module.predictResiduals(input, size, rows);
    });
}

} // namespace tindrel::compute
