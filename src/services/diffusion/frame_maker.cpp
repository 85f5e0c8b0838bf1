/*
 * Turns a run's keyframes into video frames, one for each call, by blending prompts, seeds and
 * starting pictures according to where the frame lies among the prompts. The constructor encodes
 * the prompts and prepares the input of frame 0; each finished frame then prepares the input of
 * the one after it, so frames can only be made in order. The request carries the starting picture
 * and the seed from call to call. Run and pipeline are held by reference and must outlive the
 * maker.
 */
#include "services/diffusion/frame_maker.h"

#include "compute/tensor_math.h"
#include "services/diffusion/pictures.h"
#include "store/images/lines.h"
#include "store/images/shape.h"
#include "store/images/tone.h"

#include <QPainter>
#include <algorithm>
#include <cmath>
#include <numeric>

namespace tindrel
{

using compute::StableDiffusionPipeline;
using compute::Tensor;

PromptPosition promptPosition(int frame, int frameCount, int promptCount)
{
    // Measured in prompts: of 4 frames with 2 prompts, frame 1 is at 0.5 and frame 3 at 1.5, half
    // way from prompt 1 back to 0. A lone prompt is both ends.
    const double place = double(frame) * promptCount / frameCount;
    const int from = std::min(int(place), promptCount - 1);
    return {from, (from + 1) % promptCount, float(place - from)};
}

static void slerp(std::span<const float> from, std::span<const float> to, float share,
                  std::span<float> result)
{
    const auto product = [](std::span<const float> a, std::span<const float> b) {
        return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
    };
    // Close to 0 or 180 degrees, sin(angle) nears 0 and the divisions below would blow up, so such
    // vectors are mixed in a straight line.
    constexpr double nearlyParallel = 0.9995;
    const double lengths = std::sqrt(product(from, from) * product(to, to));
    // A vector of zeros has no direction; the 1 sends it to the straight mix instead of dividing
    // by 0.
    const double cosine = lengths > 0 ? product(from, to) / lengths : 1;
    double fromShare = 1 - share;
    double toShare = share;
    if (std::abs(cosine) < nearlyParallel) {
        const double angle = std::acos(cosine);
        // At right angles and a share of 0.5 both weights are 0.707, which keeps the length of
        // equally long vectors; weights of 0.5 would shrink it.
        fromShare = std::sin(fromShare * angle) / std::sin(angle);
        toShare = std::sin(toShare * angle) / std::sin(angle);
    }
    for (size_t i = 0; i < result.size(); ++i)
        result[i] = float(fromShare * from[i] + toShare * to[i]);
}

Tensor slerp(const Tensor &from, const Tensor &to, float share)
{
    compute::requireSameShape(from, to);
    Tensor result = compute::zeros(from.shape);
    // Only the first dimension separates rows; all the others together form one vector.
    const size_t length = result.values.size() / size_t(result.shape.at(0));
    for (size_t start = 0; start < result.values.size(); start += length) {
        const auto row = [&](auto &tensor) { return std::span(tensor.values).subspan(start, length); };
        slerp(row(from), row(to), share, row(result));
    }
    return result;
}

KeyframeSettings wayTo(const QList<KeyframeSettings> &keyframes, int frame)
{
    // Frame 0 shows the start unmoved. Its keyframe counts from frame 1 on, which so has two moves
    // behind it, those of keyframes 0 and 1.
    if (frame == 0)
        return {};
    return std::accumulate(
        keyframes.begin(), keyframes.begin() + frame, keyframes[frame],
        [](const KeyframeSettings &way, const KeyframeSettings &earlier) { return way.after(earlier); });
}

FrameMaker::FrameMaker(StableDiffusionPipeline &pipeline, const VideoRun &run)
    : m_pipeline(pipeline)
    , m_run(run)
    , m_request(sampleInput(pipeline, run, run.parameters.prompts.first().fullPromptSet(),
                            run.parameters.prompts.first().seed))
    , m_startImage(fitted(run.startImage, pictureSize(pipeline, run.model), run))
{
    m_request.strength = run.parameters.imageStrength.value_or(0.5F);
    if (!run.controlImage.isNull()) {
        const QImage colors = fitted(run.controlImage, pictureSize(pipeline, run.model), run);
        // The order matters, as moveTo() hands these to the conditioning inputs by index; only the
        // first can be outlines.
        m_controlImages = {run.takesOutlines ? images::edges(colors) : colors, colors};
    }
    for (const PromptSet &texts : run.parameters.promptSets())
        m_prompts.push_back(
            pipeline.encodePrompt(texts.prompt.toStdString(), texts.negativePrompt.toStdString()));
    // Needs the control images from above, and lets request() describe frame 0 before next() is
    // called.
    moveTo(0, m_startImage);
}

FrameMaker::~FrameMaker()
{
    if (m_pipeline.reduceMemory)
        m_pipeline.unloadResources();
}

QImage FrameMaker::startOf(int frame, const QImage &previous) const
{
    if (!m_run.madeStartImages.isEmpty())
        return betweenPictures(frame);
    // The whole way is applied to the original at once, so losses from scaling don't add up over
    // the frames.
    if (m_run.keepInitialImage || frame == 0)
        return wayTo(m_run.keyframes, frame).apply(m_startImage);
    if (m_run.film && frame < m_run.film->count())
        return fitted(m_run.film->frame(frame), m_startImage.size(), m_run);
    // The previous frame already contains the earlier moves, so only this keyframe's own is added.
    // A film that has run out leads here too.
    return m_run.keyframes[frame].apply(previous);
}

// Each picture moves from the frame on in which it begins to show.
QImage FrameMaker::betweenPictures(int frame) const
{
    const int frameCount = int(m_run.keyframes.size());
    const int promptCount = int(m_run.madeStartImages.size());
    const PromptPosition position = promptPosition(frame, frameCount, promptCount);
    const auto moved = [&](int picture, int sincePrompt) {
        // Rounded up to the first frame at or past that prompt: with 4 frames and 3 prompts,
        // prompt 1 begins at (4 + 2) / 3 = 2, since frame 1 is only at 0.75.
        const int first = (sincePrompt * frameCount + promptCount - 1) / promptCount;
        return wayTo(m_run.keyframes.mid(first), frame - first).apply(m_run.madeStartImages[picture]);
    };
    // This picture came in while the prompt before it led, so its way counts from there; counted
    // from its own prompt, it would jump back when it takes the lead.
    QImage result = moved(position.from, std::max(position.from - 1, 0));
    QPainter painter(&result);
    painter.setOpacity(position.share);
    painter.drawImage(0, 0, moved(position.to, position.from));
    return result;
}

void FrameMaker::moveTo(int frame, const QImage &previous)
{
    // With neither kind of picture given, the previous frame isn't used as a start either.
    if (!m_startImage.isNull() || !m_run.madeStartImages.isEmpty())
        m_request.initImage = toModel(startOf(frame, previous));
    const KeyframeSettings way = wayTo(m_run.keyframes, frame);
    const auto &inputs = m_pipeline.conditioningInput();
    for (qsizetype i = 0; i < m_controlImages.size() && size_t(i) < inputs.size(); ++i)
        inputs[size_t(i)]->setImage(toModel(way.apply(m_controlImages[i])));
}

std::optional<QImage> FrameMaker::next(const compute::ProgressHandler &progress)
{
    // There must be a keyframe left, so call this no more often than there are keyframes.
    const bool countsSeedUp = m_run.keyframes[m_frame].incrementSeed;
    const PromptPosition position =
        promptPosition(m_frame, int(m_run.keyframes.size()), int(m_prompts.size()));
    // A keyframe that counts up goes on from the seed that the last frame left; the others return
    // to their prompt's.
    if (!countsSeedUp)
        m_request.seed = seedOf(position.from);

    StableDiffusionPipeline::Run run{.input = m_pipeline.prepareInput(m_request)};
    const std::unique_ptr<compute::Scheduler> scheduler = m_pipeline.makeScheduler(run.input);
    // One generator serves latents, surroundings and denoising in turn, so another order could
    // change the picture that a seed gives.
    compute::TorchRandomGenerator generator(run.input.seed);
    run.prompt = promptAt(position);
    run.start = m_pipeline.prepareLatents(run.input, *scheduler, generator);
    if (!countsSeedUp && seedOf(position.to) != m_request.seed) {
        // A generator of its own, so that the second noise doesn't advance the main one.
        compute::TorchRandomGenerator other(seedOf(position.to));
        const auto next = m_pipeline.prepareLatents(run.input, *scheduler, other);
        run.start.latents = slerp(run.start.latents, next.latents, position.share);
    }
    run.surroundings = m_pipeline.prepareSurroundings(run.input, generator);
    const std::optional<Tensor> latents = m_pipeline.denoise(run, *scheduler, generator, progress);
    // Frame number and seed haven't been advanced yet, so another call tries the same frame again.
    if (!latents)
        return std::nullopt;

    QImage frame = decoded(*latents);
    if (countsSeedUp)
        ++m_request.seed;
    if (++m_frame < m_run.keyframes.size())
        moveTo(m_frame, frame);
    return frame;
}

// As bright as the picture that the frame started from, if that was given.
QImage FrameMaker::decoded(const Tensor &latents)
{
    const std::optional<compute::Image> image = m_pipeline.decodeToImage(latents);
    if (!image)
        throw Error("Could not decode to image");
    const QImage frame = fromModel(*image);
    if (!m_request.initImage || !m_run.madeStartImages.isEmpty())
        return frame;
    return images::brightnessMatched(frame, fromModel(*m_request.initImage));
}

quint32 FrameMaker::seedOf(int prompt) const
{
    return quint32(m_run.parameters.prompts[prompt].seed);
}

StableDiffusionPipeline::Prompt FrameMaker::promptAt(const PromptPosition &position) const
{
    const auto &from = m_prompts[size_t(position.from)];
    const auto &to = m_prompts[size_t(position.to)];
    return {slerp(from.hiddenStates, to.hiddenStates, position.share),
            slerp(from.pooled, to.pooled, position.share)};
}

} // namespace tindrel
