#pragma once

#include "compute/pipeline/conditioning.h"
#include "compute/pipeline/image_decoder.h"
#include "compute/pipeline/image_encoder.h"
#include "compute/pipeline/safety_checker.h"
#include "compute/pipeline/sample_input.h"
#include "compute/pipeline/stable_diffusion_error.h"
#include "compute/pipeline/text_encoder.h"
#include "compute/pipeline/unet.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace tindrel::compute
{

class StableDiffusionPipeline;
struct PipelineKind;

// What a run reports after each step.
struct DiffusionProgress {
    const StableDiffusionPipeline &pipeline;
    const SampleInput &input; // as the run uses it: size rounded, images fitted
    int step;                 // the step just finished, from 0
    int stepCount;            // the last step's number
    const Tensor &currentLatentSample;
};

// Returns whether to go on.
using ProgressHandler = std::function<bool(const DiffusionProgress &)>;

// Turns a prompt into a picture with the models of one folder:
//
//     auto pipeline = loadPipeline("/models/sea");
//     std::optional<Image> image = pipeline->generate({.prompt = "waves at night", .seed = 7});
//
// Models load when they are first needed and stay loaded. One run at a time; call it from a thread that may
// wait.
class StableDiffusionPipeline
{
public:
    struct Models {
        std::unique_ptr<TextEncoder> textEncoder;
        std::unique_ptr<TextEncoder> textEncoder2; // XL only
        std::unique_ptr<Encoder> encoder;          // may be missing: then no picture can be started from
        std::unique_ptr<Unet> unet;
        std::unique_ptr<Decoder> decoder;
        std::unique_ptr<SafetyChecker> safetyChecker; // may be missing
    };

    StableDiffusionPipeline(std::filesystem::path folder, const PipelineKind &kind, Models models);
    ~StableDiffusionPipeline();

    const std::filesystem::path &folder() const { return m_folder; }
    Size sampleSize() const { return m_models.unet->description().sampleSize; }
    Size minimumSize() const { return m_models.unet->description().minimumSize; }
    Size maximumSize() const { return m_models.unet->description().maximumSize; }
    bool supportsAdapter() const;
    bool supportsControlNet() const;
    bool canUseInitImage() const { return m_models.encoder != nullptr; }
    bool canSafetyCheck() const { return m_models.safetyChecker != nullptr; }

    bool disableSafety = false;
    bool reduceMemory = false; // drop each model as soon as a run no longer needs it

    // Control modules steer every run until they are removed. Set image and strength on the input returned.
    ConditioningInput &addConditioningModule(std::unique_ptr<ConditioningModule> module);
    void removeConditioningModules() { m_conditioning.clear(); }
    std::vector<std::unique_ptr<ConditioningInput>> &conditioningInput() { return m_conditioning; }

    // Text encoders to use in place of the folder's own; null for the folder's own.
    void overrideTextEncoder(std::unique_ptr<TextEncoder> encoder);
    void overrideTextEncoder2(std::unique_ptr<TextEncoder> encoder);

    // Loads and drops every model once, to find out early whether they work.
    void prewarm();
    void unload();

    // No picture when the handler stopped the run or the safety checker refused the result.
    std::optional<Image> generate(const SampleInput &input, const ProgressHandler &progress = {});

    // A run in its parts, for callers that change something between them, such as the frames of a video.
    struct Prompt {
        Tensor hiddenStates; // [rows, width, 1, tokens]
        Tensor pooled;       // [rows, width], for XL networks
    };
    struct Start {
        Tensor latents;
        std::optional<Tensor> noise; // both only when the run starts from a picture
        std::optional<Tensor> image;
    };
    struct Mask {
        Tensor mask;
        Tensor maskedImage;
    };
    SampleInput prepareInput(SampleInput input) const;
    Prompt encodePrompt(const std::string &prompt, const std::string &negativePrompt);
    std::unique_ptr<Scheduler> makeScheduler(const SampleInput &input) const;
    Start prepareLatents(const SampleInput &input, const Scheduler &scheduler, RandomGenerator &generator);
    std::optional<Mask> prepareMask(const SampleInput &input, RandomGenerator &generator);
    // The final latents; none when the handler stopped the run.
    std::optional<Tensor> denoise(const SampleInput &input, const Prompt &prompt, Start start,
                                  const std::optional<Mask> &mask, Scheduler &scheduler,
                                  RandomGenerator &generator, const ProgressHandler &progress = {});
    std::optional<Image> decodeToImage(const Tensor &latents);

    // An approximate picture of latents, quick enough for every step.
    Image previewImage(const Tensor &latents) const;

private:
    std::filesystem::path m_folder;
    const PipelineKind &m_kind;
    Models m_models;
    std::unique_ptr<TextEncoder> m_overrideTextEncoder;
    std::unique_ptr<TextEncoder> m_overrideTextEncoder2;
    std::vector<std::unique_ptr<ConditioningInput>> m_conditioning;
};

} // namespace tindrel::compute
