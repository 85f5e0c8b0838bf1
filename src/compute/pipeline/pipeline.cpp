/*
 * Makes a picture from a request and decides which models stay in memory meanwhile. generate
 * prepares the input, encodes the prompt, draws the starting latents and hands them to denoise,
 * which asks the diffusion network for a prediction at each time step and lets the scheduler apply
 * it; decodeToImage finishes. The methods share reduceMemory: while it is set, models are unloaded
 * after their last use in a run. Methods here turn it on when memory is short, but don't turn it
 * off again.
 */
#include "compute/pipeline/pipeline.h"

#include "compute/program/huge_memory.h"
#include "compute/tensor_math.h"

#include <algorithm>
#include <utility>

namespace tindrel::compute
{

namespace
{

// Where the mask is 1 the sample stays, where it is 0 the reference shows.
void blend(Tensor &sample, const Tensor &reference, const Tensor &mask)
{
    requireSameShape(sample, reference);
    for (size_t i = 0; i < sample.values.size(); ++i) {
        // A mask with fewer planes than the sample is used again for each of them: with 4096 mask
        // values and 4 planes of 64 x 64, sample value 4096 takes mask value 0. The mask needs at
        // least one value.
        const float share = mask.values[i % mask.values.size()];
        sample.values[i] = share * sample.values[i] + (1 - share) * reference.values[i];
    }
}

} // namespace

StableDiffusionPipeline::StableDiffusionPipeline(std::filesystem::path folder, const PipelineKind &kind,
                                                 Models models)
    : m_folder(std::move(folder))
    , m_kind(kind)
    , m_models(std::move(models))
{
}

ConditioningInput &StableDiffusionPipeline::addConditioningModule(std::unique_ptr<ConditioningModule> module)
{
    // Both checks come before the module is stored, so a refused one leaves the pipeline as it
    // was.
    if (dynamic_cast<T2IAdapter *>(module.get()) && !supportsAdapter())
        throw StableDiffusionError(StableDiffusionError::Kind::incompatibleAdapter);
    if (dynamic_cast<ControlNet *>(module.get()) && !supportsControlNet())
        throw StableDiffusionError(StableDiffusionError::Kind::incompatibleControlNet);
    // The reference stays good when more modules are added, because the list holds pointers to the
    // inputs.
    return *m_conditioning.emplace_back(std::make_unique<ConditioningInput>(std::move(module)));
}

void StableDiffusionPipeline::setOverrideTextEncoder(std::unique_ptr<TextEncoder> encoder)
{
    m_overrideTextEncoder = std::move(encoder);
    // Null goes back to the pipeline's own encoder. With an override that encoder isn't used, so
    // it gives up its memory.
    if (m_overrideTextEncoder)
        m_models.textEncoder->model().unload();
}

void StableDiffusionPipeline::setOverrideTextEncoder2(std::unique_ptr<TextEncoder> encoder)
{
    if (!m_models.textEncoder2)
        throw StableDiffusionError(StableDiffusionError::Kind::incompatibleTextEncoder);
    m_overrideTextEncoder2 = std::move(encoder);
    if (m_overrideTextEncoder2)
        m_models.textEncoder2->model().unload();
}

std::vector<Model *> StableDiffusionPipeline::models()
{
    std::vector<Model *> result;
    const auto add = [&](const auto &part) {
        if (part)
            result.push_back(&part->model());
    };
    // An override takes the place of the encoder it replaces. The replaced one is then missing
    // from this list, and unloadResources has to reach it separately.
    add(m_overrideTextEncoder ? m_overrideTextEncoder : m_models.textEncoder);
    add(m_overrideTextEncoder2 ? m_overrideTextEncoder2 : m_models.textEncoder2);
    add(m_models.encoder);
    for (Model &chunk : m_models.unet->chunks())
        result.push_back(&chunk);
    add(m_models.decoder);
    add(m_models.safetyChecker);
    for (const auto &input : m_conditioning)
        result.push_back(&input->module().model());
    return result;
}

std::vector<Model *> StableDiffusionPipeline::modelsFor(bool startsFromImage)
{
    std::vector<Model *> result = models();
    // The list starts out complete and loses what this run won't touch, so a new part counts as
    // needed until it is struck out here.
    if (m_models.encoder && !startsFromImage)
        std::erase(result, &m_models.encoder->model());
    if (m_models.safetyChecker && !willCheckSafety())
        std::erase(result, &m_models.safetyChecker->model());
    for (const auto &input : m_conditioning)
        if (!input->isActive())
            std::erase(result, &input->module().model());
    return result;
}

static size_t together(const std::vector<Model *> &models)
{
    size_t size = 0;
    for (Model *model : models)
        size += model->memoryToLoad();
    return size;
}

size_t StableDiffusionPipeline::memoryToLoad()
{
    return together(models());
}

void StableDiffusionPipeline::fitIntoMemory(bool startsFromImage)
{
    const std::vector<Model *> needed = modelsFor(startsFromImage);
    // Suppose the models need 3, 1 and 1 GB and 4 GB are available. Together they need 5, so it
    // goes on; the largest fits alone, so saveMemory makes the run keep one model at a time and
    // requireMemory asks for 3.
    if (!reduceMemory && together(needed) <= availableMemory())
        return;
    // A function rather than a number, because saveMemory unloads models and the need has to be
    // measured again afterwards.
    const auto largest = [&needed] {
        size_t size = 0;
        for (Model *model : needed)
            size = std::max(size, model->memoryToLoad());
        return size;
    };
    if (!reduceMemory || largest() > availableMemory())
        saveMemory();
    requireMemory(largest());
}

void StableDiffusionPipeline::saveMemory()
{
    reduceMemory = true;
    unloadResources();
}

void StableDiffusionPipeline::makeRoomFor(Model &model)
{
    if (model.memoryToLoad() <= availableMemory())
        return;
    reduceMemory = true;
    // Unloads all models in use, not just enough of them. With reduceMemory on, they are then
    // released after use instead of piling up again.
    for (Model *other : models())
        other->unload();
}

void StableDiffusionPipeline::loadResources(bool startsFromImage)
{
    // With reduceMemory models load when they are used; loading them together here would defeat
    // it.
    if (reduceMemory)
        return;
    for (Model *model : modelsFor(startsFromImage))
        model->load();
}

void StableDiffusionPipeline::prewarmResources()
{
    // One model at a time, so the models don't add up in memory. Afterwards none of them is
    // loaded, even if it was before.
    for (Model *model : models()) {
        model->load();
        model->unload();
    }
}

void StableDiffusionPipeline::unloadResources()
{
    for (Model *model : models())
        model->unload();
    // models() leaves out an encoder that has an override. This loop reaches both and also drops
    // what they remember.
    for (const auto &part :
         {&m_models.textEncoder, &m_models.textEncoder2, &m_overrideTextEncoder, &m_overrideTextEncoder2})
        if (*part) {
            (*part)->model().unload();
            (*part)->forget();
        }
    if (m_models.encoder)
        m_models.encoder->forget();
}

// Called with each model after its last use in a run.
void StableDiffusionPipeline::release(Model &model) const
{
    if (reduceMemory)
        model.unload();
}

std::optional<Image> StableDiffusionPipeline::generate(const SampleInput &request,
                                                       const ProgressHandler &progress)
{
    Run run{.input = prepareInput(request)};
    const std::unique_ptr<Scheduler> scheduler = makeScheduler(run.input);
    run.prompt = encodePrompt(run.input.prompt, run.input.negativePrompt);
    // One generator serves the start, the surroundings and the steps, in this order. Another order
    // would give another picture for the same seed.
    TorchRandomGenerator generator(run.input.seed);
    run.start = prepareLatents(run.input, *scheduler, generator);
    run.surroundings = prepareSurroundings(run.input, generator);
    if (m_models.encoder)
        release(m_models.encoder->model());
    const std::optional<Tensor> latents = denoise(run, *scheduler, generator, progress);
    for (Model &chunk : m_models.unet->chunks())
        release(chunk);
    // No picture comes back in two cases: the progress handler stopped the run, or the safety
    // checker refused the result.
    return latents ? decodeToImage(*latents) : std::nullopt;
}

bool StableDiffusionPipeline::willCheckSafety() const
{
    return m_kind.checksSafety && !disableSafety && m_models.safetyChecker;
}

// Whatever is broken shows before the first step, not when a picture would be lost.
void StableDiffusionPipeline::openLastModels()
{
    // With reduceMemory the models are loaded only to be released again, so a check that has
    // passed isn't repeated. Otherwise loading also has them ready for the end of the run.
    if (reduceMemory && m_areLastModelsSound)
        return;
    makeRoomFor(m_models.decoder->model());
    m_models.decoder->model().load();
    release(m_models.decoder->model());
    if (willCheckSafety()) {
        m_models.safetyChecker->model().load();
        release(m_models.safetyChecker->model());
    }
    m_areLastModelsSound = true;
}

std::optional<Tensor> StableDiffusionPipeline::denoise(const Run &run, Scheduler &scheduler,
                                                       RandomGenerator &generator,
                                                       const ProgressHandler &progress)
{
    m_models.decoder->requireFit(run.start.latents.shape);
    openLastModels();
    const Conditions conditions = conditionsOf(run);
    for (Model &chunk : m_models.unet->chunks())
        makeRoomFor(chunk);
    const std::vector<double> &timeSteps = scheduler.timeSteps();
    // Without time steps this is -1, the loop doesn't run and the start comes back unchanged.
    const int last = static_cast<int>(timeSteps.size()) - 1;
    const auto &[start, noise, image] = run.start;
    Tensor latents = start;
    for (int i = 0; i <= last; ++i) {
        const auto position = static_cast<size_t>(i);
        const Tensor prediction =
            predictNoise(run, conditions, scheduler.scaleModelInput(latents), timeSteps[position]);
        latents = scheduler.step(guided(prediction, run.input), latents, generator);
        // After step i the sample has the noise level of step i + 1, so the image is noised to
        // that level before it is blended in. With 20 steps, i = 18 uses position 19; i = 19 has
        // no next level and takes the image itself.
        if (run.surroundings.mask && noise && image)
            blend(latents, i == last ? *image : scheduler.addNoise(*image, *noise, position + 1),
                  *run.surroundings.mask);
        if (progress && !progress({*this, run.input, i, last, scheduler.cleanEstimate()}))
            return std::nullopt;
    }
    return latents;
}

StableDiffusionPipeline::Conditions StableDiffusionPipeline::conditionsOf(const Run &run)
{
    Conditions conditions{.guidanceScale = guidanceScaleEmbedding(run.input.guidanceScale - 1)};
    if (m_kind.timeIds)
        conditions.timeIds = m_kind.timeIds(sampleSize(), rows());
    for (const auto &input : control())
        if (input->isActive())
            makeRoomFor(input->module().model());
    // Adapters run once here, and each step uses their states again. ControlNets depend on the
    // changing sample and so run in predictNoise.
    conditions.adapterStates =
        runAdapters(control(), pixelSize(run.start.latents.shape), m_models.unet->batchSize(), reduceMemory);
    return conditions;
}

ConditioningInputs StableDiffusionPipeline::control() const
{
    // A kind that takes no control gives an empty list, so callers loop over nothing instead of
    // asking for the kind.
    return m_kind.takesControl ? ConditioningInputs(m_conditioning) : ConditioningInputs();
}

Tensor StableDiffusionPipeline::predictNoise(const Run &run, const Conditions &conditions,
                                             const Tensor &sample, double time)
{
    const auto &timeIds = conditions.timeIds;
    // Each row of guidance needs its own copy of the sample: with two rows, [1, 4, 64, 64] becomes
    // [2, 4, 64, 64]. guided later takes the rows of the prediction apart again.
    StepInput step{.sample = repeated(sample, rows()),
                   .timestep = time,
                   .hiddenStates = run.prompt.hiddenStates,
                   .textEmbeddings = timeIds ? &run.prompt.pooled : nullptr,
                   .timeIds = timeIds ? &*timeIds : nullptr};
    // Control modules see the latents only; where both give a residual, the ControlNet's counts.
    NamedTensors residuals = runControlNets(control(), step, reduceMemory);
    residuals.insert(conditions.adapterStates.begin(), conditions.adapterStates.end());
    // Has to follow runControlNets, which would otherwise get the widened sample. Five more
    // channels turn [2, 4, 64, 64] into [2, 9, 64, 64].
    if (const auto &channels = run.surroundings.channels)
        step.sample = concatenate({&step.sample, &*channels}, 1);
    m_models.unet->reduceMemory = reduceMemory;
    return m_models.unet->predictNoise(std::move(step), conditions.guidanceScale, std::move(residuals));
}

// The prediction, led away from what the negative prompt asks for.
Tensor StableDiffusionPipeline::guided(const Tensor &prediction, const SampleInput &input) const
{
    const float scale = input.guidanceScale;
    if (m_kind.editsImage) {
        // The three weights add up to 1. With an image scale of 1.5 and a scale of 7.5 they are
        // -0.5, -6 and 7.5: from `neither` it goes 1.5 times the way to `imageOnly`, plus 7.5
        // times the way from there to `both`.
        const float imageScale = input.imageGuidanceScale.value_or(1);
        const Tensor both = row(prediction, 0);
        const Tensor imageOnly = row(prediction, 1);
        const Tensor neither = row(prediction, 2);
        return weightedSum({{1 - imageScale, neither}, {imageScale - scale, imageOnly}, {scale, both}});
    }
    if (rows() == 1)
        return prediction;
    // Row 0 belongs to the negative prompt and row 1 to the prompt. At a scale of 7.5, values of
    // 0.2 and 0.4 give -6.5 * 0.2 + 7.5 * 0.4 = 1.7, well past the prompt's own prediction.
    return weightedSum({{1 - scale, row(prediction, 0)}, {scale, row(prediction, 1)}});
}

std::optional<Image> StableDiffusionPipeline::decodeToImage(const Tensor &latents)
{
    makeRoomFor(m_models.decoder->model());
    Image image = m_models.decoder->decode(latents, m_kind.latentScale);
    release(m_models.decoder->model());
    if (!willCheckSafety())
        return image;
    const bool isSafe = m_models.safetyChecker->isSafe(image);
    release(m_models.safetyChecker->model());
    return isSafe ? std::optional(std::move(image)) : std::nullopt;
}

Image StableDiffusionPipeline::previewImage(const Tensor &latents) const
{
    constexpr float saturation = 1.4F;
    constexpr float contrast = 1.1F;
    // Colours are estimated as a linear mix of four latent planes, which spares a run of the
    // decoder. Only the first picture of a batch is read, and it needs at least four planes.
    Tensor preview = zeros({1, 3, latents.shape.at(2), latents.shape.at(3)});
    const size_t plane = preview.values.size() / 3;
    for (size_t i = 0; i < plane; ++i) {
        std::array<float, 3> colour{};
        for (size_t channel = 0; channel < 3; ++channel) {
            // Starting at 1 and halving at the end maps sums from -1 to 1 onto 0 to 1, so a sum of
            // 0 gives 0.5.
            float value = 1;
            for (size_t latent = 0; latent < 4; ++latent)
                value += latents.values[latent * plane + i] * m_kind.rgbFactors[latent][channel];
            colour[channel] = std::clamp(value / 2, 0.0F, 1.0F);
        }
        // The weights add up to 1, so a grey pixel has its own value as brightness and stays grey.
        // At a brightness of 0.5, a channel of 0.7 becomes 0.78 through saturation and then 0.808
        // through contrast.
        const float brightness = 0.2126F * colour[0] + 0.7152F * colour[1] + 0.0722F * colour[2];
        for (size_t channel = 0; channel < 3; ++channel) {
            const float saturated = brightness + saturation * (colour[channel] - brightness);
            preview.values[channel * plane + i] = 0.5F + contrast * (saturated - 0.5F);
        }
    }
    return toImage(preview, 0, 1);
}

} // namespace tindrel::compute
