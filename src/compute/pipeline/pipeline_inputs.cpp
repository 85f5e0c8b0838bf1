// How a request becomes what the denoising loop works with.
#include "compute/pipeline/pipeline.h"

#include "compute/tensor_math.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace tindrel::compute
{

namespace
{

// [rows, tokens, width] as Unets take it: [rows, width, 1, tokens].
Tensor transposed(const Tensor &states)
{
    const auto [rows, tokens, width] = std::tuple(states.shape.at(0), states.shape.at(1), states.shape.at(2));
    Tensor result{{rows, width, 1, tokens}, {}};
    result.values.reserve(states.values.size());
    for (int64_t row = 0; row < rows; ++row)
        for (int64_t column = 0; column < width; ++column)
            for (int64_t token = 0; token < tokens; ++token)
                result.values.push_back(
                    states.values[static_cast<size_t>((row * tokens + token) * width + column)]);
    return result;
}

} // namespace

SampleInput StableDiffusionPipeline::prepareInput(SampleInput input) const
{
    if (input.size) {
        const Size rounded{input.size->width / 64 * 64, input.size->height / 64 * 64};
        if (!input.size->isWithin(minimumSize(), maximumSize()) || rounded.width == 0 || rounded.height == 0)
            throw StableDiffusionError(StableDiffusionError::Kind::incompatibleSize);
        input.size = rounded;
        if (input.initImage)
            input.initImage = resizedToFill(*input.initImage, *input.size);
    }
    if (input.initImage && input.inpaintMask)
        input.inpaintMask = resizedToFill(*input.inpaintMask, input.initImage->size);
    return input;
}

// Rows that the Unet works on at once: one for each prompt that guides it.
size_t StableDiffusionPipeline::rows() const
{
    if (m_kind.editsImage)
        return 3;
    return m_models.unet->batchSize() > 1 ? 2 : 1;
}

Encoder &StableDiffusionPipeline::encoder()
{
    if (!m_models.encoder)
        throw StableDiffusionError(StableDiffusionError::Kind::encoderMissing);
    makeRoomFor(m_models.encoder->model());
    return *m_models.encoder;
}

// With a mask and full strength nothing of the picture is left in the latents.
bool StableDiffusionPipeline::startsFromImage(const SampleInput &input) const
{
    return !m_kind.editsImage && input.initImage && input.strength &&
           !(input.inpaintMask && *input.strength >= 1);
}

std::unique_ptr<Scheduler> StableDiffusionPipeline::makeScheduler(const SampleInput &input) const
{
    SchedulerSettings settings{.stepCount = input.stepCount,
                               .originalStepCount = input.originalStepCount,
                               .noise = network().noise,
                               .setAlphaToOne = network().setAlphaToOne,
                               .stepsOffset = network().stepsOffset,
                               .predictionType = network().predictionType,
                               .timestepSpacing = network().timestepSpacing};
    if (startsFromImage(input))
        settings.strength = m_kind.strength ? m_kind.strength : input.strength;
    return compute::makeScheduler(input.scheduler, settings);
}

StableDiffusionPipeline::Prompt StableDiffusionPipeline::encodePrompt(const std::string &prompt,
                                                                      const std::string &negativePrompt)
{
    const bool overrides = m_overrideTextEncoder && !m_kind.editsImage;
    TextEncoder &first = overrides ? *m_overrideTextEncoder : *m_models.textEncoder;
    TextEncoder *second = m_overrideTextEncoder2 ? m_overrideTextEncoder2.get() : m_models.textEncoder2.get();
    const auto encode = [&](const std::string &text) {
        TextEncoder::Encoding encoding = first.encode(text);
        if (!second)
            return encoding;
        TextEncoder::Encoding more = second->encode(text);
        return TextEncoder::Encoding{std::move(more.pooled),
                                     concatenate({&encoding.hidden, &more.hidden}, 2)};
    };

    const TextEncoder::Encoding wanted = encode(prompt);
    const TextEncoder::Encoding unwanted = rows() > 1 ? encode(negativePrompt) : TextEncoder::Encoding();
    release(first.model());
    if (second)
        release(second->model());

    const auto join = [&](Tensor TextEncoder::Encoding::*part) {
        if (m_kind.editsImage)
            return concatenate({&(wanted.*part), &(unwanted.*part), &(unwanted.*part)}, 0);
        return rows() > 1 ? concatenate({&(unwanted.*part), &(wanted.*part)}, 0) : wanted.*part;
    };
    Prompt result{transposed(join(&TextEncoder::Encoding::hidden)), join(&TextEncoder::Encoding::pooled)};
    if (result.hiddenStates.shape[1] != network().hiddenSize)
        throw StableDiffusionError(StableDiffusionError::Kind::incompatibleTextEncoder);
    return result;
}

Shape StableDiffusionPipeline::latentShape(const SampleInput &input) const
{
    const Shape &usual = network().latentSampleShape;
    if (!input.size || !m_kind.followsSize)
        return {1, 4, usual[2], usual[3]};
    return {1, 4, input.size->height / 64 * 8, input.size->width / 64 * 8};
}

StableDiffusionPipeline::Start StableDiffusionPipeline::prepareLatents(const SampleInput &input,
                                                                       const Scheduler &scheduler,
                                                                       RandomGenerator &generator)
{
    const Shape shape = latentShape(input);
    Start start;
    if (input.initImage && input.strength && !m_kind.editsImage)
        start.image = encoder().encode(resizedToFill(*input.initImage, pixelSize(shape)), m_kind.latentScale,
                                       generator);
    Tensor noise = generator.normal(shape);
    start.latents = startsFromImage(input) ? scheduler.addNoise(*start.image, noise)
                                           : weightedSum({{scheduler.initNoiseSigma(), noise}});
    if (start.image)
        start.noise = std::move(noise);
    return start;
}

StableDiffusionPipeline::Surroundings StableDiffusionPipeline::prepareSurroundings(const SampleInput &input,
                                                                                   RandomGenerator &generator)
{
    const Shape shape = latentShape(input);
    if (m_kind.editsImage) {
        if (!input.initImage || !input.imageGuidanceScale)
            throw StableDiffusionError(StableDiffusionError::Kind::inputMissing);
        const Tensor image =
            encoder().encode(resizedToFill(*input.initImage, pixelSize(shape)), 1, generator);
        const Tensor nothing = zeros(image.shape);
        return {.channels = concatenate({&image, &image, &nothing}, 0)};
    }

    const bool inpaints = network().function == Unet::Function::inpaint;
    if (!input.initImage || !input.inpaintMask) {
        if (inpaints)
            throw StableDiffusionError(StableDiffusionError::Kind::missingInputs);
        return {};
    }
    Encoder &pictures = encoder();
    const Size cells{static_cast<int>(shape[3]), static_cast<int>(shape[2])};
    Tensor mask = toMask(resizedToFill(*input.inpaintMask, cells));
    if (!inpaints)
        return {.mask = std::move(mask)};

    Tensor image = toTensor(resizedToFill(*input.initImage, pixelSize(shape)), Planes::rgb, -1, 1);
    const Tensor hidden = toMask(resizedToFill(*input.inpaintMask, pixelSize(shape)));
    for (size_t i = 0; i < image.values.size(); ++i)
        if (hidden.values[i % hidden.values.size()] >= 0.5F)
            image.values[i] = 0;
    const Tensor rest = pictures.encodeLatent(image, m_kind.latentScale, generator);
    return {.channels = repeated(concatenate({&mask, &rest}, 1), rows())};
}

// Sines and cosines of the guidance scale, for networks that were distilled with it.
std::optional<Tensor> StableDiffusionPipeline::guidanceScaleEmbedding(float guidance) const
{
    if (!network().timeCondProjDim)
        return std::nullopt;
    const int64_t half = *network().timeCondProjDim / 2;
    Tensor result = zeros({1, *network().timeCondProjDim, 1, 1});
    for (int64_t i = 0; i < half; ++i) {
        const double frequency =
            std::exp(static_cast<double>(i) * -std::log(10000.0) / static_cast<double>(half - 1));
        const double angle = static_cast<double>(guidance * 1000) * frequency;
        result.values[static_cast<size_t>(i)] = static_cast<float>(std::sin(angle));
        result.values[static_cast<size_t>(half + i)] = static_cast<float>(std::cos(angle));
    }
    return result;
}

} // namespace tindrel::compute
