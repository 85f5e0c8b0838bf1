#pragma once

#include "compute/pipeline/conditioning.h"
#include "compute/pipeline/image_decoder.h"
#include "compute/pipeline/image_encoder.h"
#include "compute/pipeline/pipeline_kind.h"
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
//     const auto pipeline = loadPipeline("/models/sea");
//     const std::optional<Image> image = pipeline->generate({.prompt = "waves at night", .seed = 7});
//
// Models load when they are first needed and stay loaded. One run at a time, on a thread that may wait.
class StableDiffusionPipeline
{
public:
    struct Models {
        std::unique_ptr<TextEncoder> textEncoder;
        std::unique_ptr<TextEncoder> textEncoder2; // XL: its states join those of the first
        std::unique_ptr<Encoder> encoder;          // without it no run can start from a picture
        std::unique_ptr<Unet> unet;
        std::unique_ptr<Decoder> decoder;
        std::unique_ptr<SafetyChecker> safetyChecker; // may be missing
    };

    StableDiffusionPipeline(std::filesystem::path folder, const PipelineKind &kind, Models models);

    const std::filesystem::path &folder() const { return m_folder; }
    const PipelineKind &kind() const { return m_kind; }
    Size sampleSize() const { return network().sampleSize; }
    Size minimumSize() const { return network().minimumSize; }
    Size maximumSize() const { return network().maximumSize; }
    bool supportsAdapter() const { return network().supportsAdapter; }
    bool supportsControlNet() const { return m_kind.takesControl && network().supportsControlNet; }
    bool canUseInitImage() const { return m_models.encoder != nullptr; }
    bool canSafetyCheck() const { return m_models.safetyChecker != nullptr; }

    bool disableSafety = false;
    bool reduceMemory = false; // drop each model as soon as a run no longer needs it

    // Control modules steer every run until they are removed. Set image and scale on the input returned.
    ConditioningInput &addConditioningModule(std::unique_ptr<ConditioningModule> module);
    void removeConditioningModules() { m_conditioning.clear(); }
    const std::vector<std::unique_ptr<ConditioningInput>> &conditioningInput() const
    {
        return m_conditioning;
    }

    // Text encoders to use in place of the folder's own; null for the folder's own.
    void setOverrideTextEncoder(std::unique_ptr<TextEncoder> encoder);
    void setOverrideTextEncoder2(std::unique_ptr<TextEncoder> encoder);

    // What the models that aren't loaded yet will take together, in bytes.
    size_t memoryToLoad();
    // Saves memory where the machine lacks it for all models that a run needs. Throws TooLittleMemory, before any
    // weights are read, when it lacks it even for the largest alone.
    void fitIntoMemory(bool startsFromImage = false);
    void saveMemory(); // from now on; what is loaded goes, and comes again when it is needed
    // Brings into memory what a run needs, so that the first one takes no longer than the next. While memory
    // is short, each model comes when its turn does.
    void loadResources(bool startsFromImage);

    // Loads and drops every model once, to learn early whether they work.
    void prewarmResources();
    void unloadResources();

    // No picture when the handler stopped the run or the safety checker refused the result.
    std::optional<Image> generate(const SampleInput &request, const ProgressHandler &progress = {});

    // The parts of a run, for callers that change something between them, such as the frames of a video.
    struct Prompt {
        Tensor hiddenStates; // [rows, width, 1, tokens]
        Tensor pooled;       // [rows, width], which XL networks want too
    };
    struct Start {
        Tensor latents;
        // When the run starts from a picture: the noise that was added, and the picture's latents.
        std::optional<Tensor> noise;
        std::optional<Tensor> image;
    };
    struct Surroundings {
        // What inpainting and editing networks see beside the latents: [rows, channels, height, width].
        std::optional<Tensor> channels;
        // For other networks: how much of the picture they may change, [1, 1, height, width].
        std::optional<Tensor> mask;
    };
    struct Run {
        SampleInput input;
        Prompt prompt;
        Start start;
        Surroundings surroundings;
    };
    SampleInput prepareInput(SampleInput input) const;
    std::unique_ptr<Scheduler> makeScheduler(const SampleInput &input) const;
    Prompt encodePrompt(const std::string &prompt, const std::string &negativePrompt);
    Start prepareLatents(const SampleInput &input, const Scheduler &scheduler, RandomGenerator &generator);
    Surroundings prepareSurroundings(const SampleInput &input, RandomGenerator &generator);
    // The final latents; none when the handler stopped the run. The network stays in memory for more of them,
    // also while that is short: whoever calls this ends with unloadResources().
    std::optional<Tensor> denoise(const Run &run, Scheduler &scheduler, RandomGenerator &generator,
                                  const ProgressHandler &progress = {});
    std::optional<Image> decodeToImage(const Tensor &latents);

    // An approximate picture of latents, quick enough for every step.
    Image previewImage(const Tensor &latents) const;

private:
    // What the networks are told alike in every step.
    struct Conditions {
        std::optional<Tensor> guidanceScale;
        std::optional<Tensor> timeIds;
        NamedTensors adapterStates;
    };

    const Unet::Description &network() const { return m_models.unet->description(); }
    Encoder &encoder();
    std::vector<Model *> models();
    std::vector<Model *> modelsFor(bool startsFromImage); // those that a run needs
    // Before a model is used: where it no longer fits beside those in memory, these go, and memory is saved from
    // now on. A film's networks otherwise stay for its next frame.
    void makeRoomFor(Model &model);
    void release(Model &model) const;
    void openLastModels();
    bool willCheckSafety() const;

    size_t rows() const;
    Shape latentShape(const SampleInput &input) const;
    bool startsFromImage(const SampleInput &input) const;
    std::optional<Tensor> guidanceScaleEmbedding(float guidance) const;
    Conditions conditionsOf(const Run &run);
    ConditioningInputs control() const;
    Tensor predictNoise(const Run &run, const Conditions &conditions, const Tensor &sample, double time);
    Tensor guided(const Tensor &prediction, const SampleInput &input) const;

    std::filesystem::path m_folder;
    const PipelineKind &m_kind;
    Models m_models;
    std::unique_ptr<TextEncoder> m_overrideTextEncoder;
    std::unique_ptr<TextEncoder> m_overrideTextEncoder2;
    std::vector<std::unique_ptr<ConditioningInput>> m_conditioning;
    bool m_areLastModelsSound = false;
};

} // namespace tindrel::compute
