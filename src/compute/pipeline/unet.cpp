/*
 * Joins one or more models into a single noise predictor. When a Unet is made, the first chunk's
 * inputs and user fields, and an info file if there is a usable one, are boiled down to a
 * Description. Each prediction then collects tensors by name, adds zeros for what the first chunk
 * declares and nobody gave, and passes the growing collection from chunk to chunk. The
 * Description's shapes steer this: they set the size of the timestep input and scale the zeros.
 */
#include "compute/pipeline/unet.h"

#include "compute/error.h"
#include "compute/parse_number.h"
#include "compute/pipeline/model_files.h"
#include "compute/tensor_math.h"

#include <algorithm>
#include <utility>

namespace tindrel::compute
{

namespace
{

using Texts = std::map<std::string, std::string>;

std::string textOr(const Texts &texts, const std::string &key, std::string otherwise = {})
{
    const auto found = texts.find(key);
    return found == texts.end() ? std::move(otherwise) : found->second;
}

constexpr int pixelsPerCell = 8;

Size inPixels(Size latents)
{
    return {latents.width * pixelsPerCell, latents.height * pixelsPerCell};
}

// Names are compared exactly, and one that isn't listed gives unknown rather than an error.
Unet::Function functionNamed(const std::string &name)
{
    static const std::map<std::string, Unet::Function> functions{
        {"standard", Unet::Function::standard},
        {"refiner", Unet::Function::refiner},
        {"inpaint", Unet::Function::inpaint},
        {"instructions", Unet::Function::instructions},
    };
    const auto found = functions.find(name);
    return found == functions.end() ? Unet::Function::unknown : found->second;
}

// The order decides: a refiner may have nine channels too, and still is a refiner. Both shapes
// must be in the description before this is called.
Unet::Function functionOf(const Unet::Description &description, const Texts &fields)
{
    if (textOr(fields, "requires_aesthetics_score") == "true")
        return Unet::Function::refiner;
    if (description.timestepShape.front() == 3)
        return Unet::Function::instructions;
    return description.latentSampleShape[1] == 9 ? Unet::Function::inpaint : Unet::Function::standard;
}

// The description inside the compiled model counts before that of the whole folder.
std::optional<Texts> readUnetInfo(const std::filesystem::path &model)
{
    const std::filesystem::path own = model / "ruredezo.json";
    // If the model has a file of its own, the folder's isn't tried, even when the own one lacks a
    // key asked for below.
    auto info = readInfo(std::filesystem::exists(own) ? own : model.parent_path() / "ruredezo.json");
    if (info && info->contains("identifier") && info->contains("function"))
        return info;
    return std::nullopt;
}

// Compiled models don't say how they were trained: all in the usual way.
NoiseSchedule noiseOf(const Texts &fields)
{
    NoiseSchedule noise;
    // The type to parse is that of the field to fill; a missing or unreadable number leaves the
    // field's default.
    const auto take = [&]<typename T>(const char *name, T &to) {
        to = parseNumber<T>(textOr(fields, name)).value_or(to);
    };
    take("num_train_timesteps", noise.trainStepCount);
    take("beta_start", noise.betaStart);
    take("beta_end", noise.betaEnd);
    if (textOr(fields, "beta_schedule") == "linear")
        noise.betaSchedule = BetaSchedule::linear;
    return noise;
}

Unet::Description describe(const Model &model)
{
    const std::filesystem::path &folder = model.path();
    const std::vector<Feature> &inputs = model.inputs();
    const Feature &sample = requireFeature(inputs, "sample", 4, folder);
    const SizeRange sizes = sizeRange(sample);
    const Texts &fields = model.userFields();

    Unet::Description result;
    result.timestepShape = requireFeature(inputs, "timestep", 1, folder).shape;
    result.latentSampleShape = sample.shape;
    result.sampleSize = inPixels(sizes.usual);
    result.minimumSize = inPixels(sizes.minimum);
    result.maximumSize = inPixels(sizes.maximum);
    result.supportsAdapter = findFeature(inputs, "adapter_res_samples_00") != nullptr;
    result.supportsControlNet = findFeature(inputs, "mid_block_res_sample") != nullptr;
    result.hiddenSize = requireFeature(inputs, "encoder_hidden_states", 4, folder).shape[1];
    if (findFeature(inputs, "timestep_cond"))
        result.timeCondProjDim = requireFeature(inputs, "timestep_cond", 2, folder).shape[1];

    result.noise = noiseOf(fields);
    result.setAlphaToOne = textOr(fields, "set_alpha_to_one") == "true";
    result.stepsOffset = parseNumber<int>(textOr(fields, "steps_offset")).value_or(1);
    result.timestepSpacing = timestepSpacingNamed(textOr(fields, "timestep_spacing"));
    const std::optional<Texts> info = readUnetInfo(folder);
    // Usable info settles both the function and the prediction type, and the user fields then
    // count for neither. Without it, functionOf reads the two shapes set above, so this has to
    // stay below them.
    result.function = info ? functionNamed(info->at("function")) : functionOf(result, fields);
    result.predictionType = predictionTypeNamed(textOr(info ? *info : fields, "prediction_type"));
    return result;
}

} // namespace

Size pixelSize(const Shape &latents)
{
    // The width is the last axis: latents of [2, 4, 16, 12] are 96 by 128 pixels.
    return inPixels({static_cast<int>(latents.at(3)), static_cast<int>(latents.at(2))});
}

// There must be at least one chunk. m_chunks is declared before m_description and so is filled
// first, which describe relies on.
Unet::Unet(std::vector<Model> chunks) : m_chunks(std::move(chunks)), m_description(describe(m_chunks.front()))
{
}

Tensor Unet::predictNoise(StepInput input, const std::optional<Tensor> &guidanceEmbedding,
                          NamedTensors residuals)
{
    // Copied because the sample is moved away below, while the zeros still need its shape.
    const Shape sampleShape = input.sample.shape;
    NamedTensors values = std::move(residuals);
    values.try_emplace("sample", std::move(input.sample));
    values.try_emplace("timestep", filled(m_description.timestepShape, static_cast<float>(input.timestep)));
    values.try_emplace("encoder_hidden_states", input.hiddenStates);
    if (guidanceEmbedding)
        values.try_emplace("timestep_cond", *guidanceEmbedding);
    if (input.textEmbeddings && input.timeIds) {
        values.try_emplace("text_embeds", *input.textEmbeddings);
        values.try_emplace("time_ids", *input.timeIds);
    }

    // Must follow all the insertions above, as only names still absent get zeros.
    fillMissingInputs(values, sampleShape);
    for (Model &chunk : m_chunks) {
        NamedTensors outputs = chunk.predict(values);
        if (reduceMemory && m_chunks.size() > 1)
            chunk.unload();
        // The next chunk sees what this one puts out, and what it was given.
        outputs.merge(values);
        // merge has moved over only the names that the chunk didn't put out, so its outputs
        // replace inputs of the same name.
        values = std::move(outputs);
    }
    const std::vector<Feature> &outputs = m_chunks.back().outputs();
    if (outputs.empty())
        throw ModelError("The noise prediction has no output. Download the model again.");
    return std::move(values.at(outputs.front().name));
}

// Inputs that depend on the picture's size grow and shrink with it. Later chunks get none: what they miss
// there, an earlier one should have put out.
void Unet::fillMissingInputs(NamedTensors &inputs, const Shape &sample) const
{
    const Shape &usual = m_description.latentSampleShape;
    for (const Feature &feature : m_chunks.front().inputs()) {
        if (inputs.contains(feature.name))
            continue;
        Shape shape = feature.shape;
        // Height and width scale with the sample, sizes of 1 stay. Multiplying comes first because
        // the division drops fractions: 4 cells at a usual 8 and a sample of 12 give 4 * 12 / 8 =
        // 6, where 12 / 8 first would give 1 and so 4.
        for (size_t axis = 2; axis < std::min<size_t>(shape.size(), 4); ++axis)
            if (shape[axis] > 1)
                shape[axis] = shape[axis] * sample[axis] / usual[axis];
        inputs.emplace(feature.name, zeros(shape));
    }
}

} // namespace tindrel::compute
