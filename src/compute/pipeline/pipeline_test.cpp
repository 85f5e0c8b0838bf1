#include "compute/pipeline/load_pipeline.h"

#include "compute/error.h"
#include "compute/pipeline/tiny_models.h"
#include "compute/program/huge_memory.h"
#include "compute/program/little_memory.h"

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <gmock/gmock.h>

namespace tindrel::compute
{

namespace
{

using testing::FloatNear;
using testing::Pointwise;

class PipelineTest : public ModelFolderTest
{
protected:
    static constexpr Size size{64, 64};

    struct UnetInputs {
        Value sample;
        Value prompt; // the number of each row's first word, [rows, 1, 1, 1]
    };
    using UnetWriter = std::function<Value(ProgramWriter &, const UnetInputs &)>;

    // Predicts the number of each row's first word as the noise everywhere.
    static Value namePrompt(ProgramWriter &program, const UnetInputs &inputs)
    {
        const Value nothing = program.binary("mul", program.slice(inputs.sample, 1, 0, 4), 0.0F);
        return program.binary("add", nothing, inputs.prompt);
    }

    void writeUnet(int64_t rows, int64_t channels, const UnetWriter &write, int64_t width = 2,
                   const std::string &userField = "") const
    {
        writeModel("Unet", [&](ProgramWriter &program) {
            const Value sample = program.input("sample", {rows, channels, 8, 8});
            program.input("timestep", {rows});
            const Value states = program.input("encoder_hidden_states", {rows, width, 1, 6});
            const Value prompt = program.slice(program.slice(states, 1, 0, 1), 3, 1, 2);
            program.output("noise", write(program, {sample, prompt}));
            if (!userField.empty())
                program.userField(userField, "true");
        });
    }

    // A latent cell is the mean colour of 8 × 8 pixels, and a fourth channel of zeros.
    void writeAutoencoder() const
    {
        writeModel("VAEEncoder", [](ProgramWriter &program) {
            const Value image = program.input("z", {1, 3, 64, 64});
            const Value means = program.operation("avg_pool",
                                                  {{"x", image},
                                                   {"kernel_sizes", std::vector<int32_t>{8, 8}},
                                                   {"strides", std::vector<int32_t>{8, 8}},
                                                   {"pad_type", std::string("valid")},
                                                   {"exclude_padding_from_average", false},
                                                   {"ceil_mode", false}},
                                                  {1, 3, 8, 8});
            program.output(
                "latents",
                program.concat({means, program.binary("mul", program.slice(means, 1, 0, 1), 0.0F)}, 1));
            program.userField("scaling_factor", "1");
        });
        writeModel("VAEDecoder", [](ProgramWriter &program) {
            const Value latents = program.input("z", {1, 4, 8, 8});
            program.output("image", program.operation("upsample_nearest_neighbor",
                                                      {{"x", program.slice(latents, 1, 0, 3)},
                                                       {"scale_factor_height", 8.0F},
                                                       {"scale_factor_width", 8.0F}},
                                                      {1, 3, 64, 64}));
            program.userField("scaling_factor", "1");
        });
    }

    void writeMainModel(const UnetWriter &write = namePrompt) const
    {
        writeTextEncoder();
        writeAutoencoder();
        writeUnet(2, 4, write);
    }

    // Its network predicts the residual that control modules give.
    void writeSteeredModel() const
    {
        writeTextEncoder();
        writeAutoencoder();
        writeUnet(2, 4, [](ProgramWriter &program, const UnetInputs &inputs) {
            const Value residual = program.input("mid_block_res_sample", {2, 4, 8, 8});
            program.input("adapter_res_samples_00", {2, 4, 8, 8});
            const Value nothing = program.binary("mul", namePrompt(program, inputs), 0.0F);
            return program.binary("add", nothing, residual);
        });
    }

    std::filesystem::path writeControl(const std::string &name, const std::string &imageInput,
                                       float residual) const
    {
        return writeModel(name, [&](ProgramWriter &program) {
            if (imageInput == "controlnet_cond")
                program.input("timestep", {2});
            program.input(imageInput, {1, 3, 64, 64});
            const std::vector<float> values(512, residual);
            program.output("mid_block_res_sample", program.weight(values, {2, 4, 8, 8}));
        });
    }

    static Image plain(uint8_t red, uint8_t green, uint8_t blue)
    {
        Image image{size, {}};
        for (int i = 0; i < size.width * size.height; ++i)
            image.pixels.insert(image.pixels.end(), {red, green, blue, 255});
        return image;
    }

    // White on the left half.
    static Image halfMask()
    {
        Image mask = plain(0, 0, 0);
        for (size_t i = 0; i < mask.pixels.size(); ++i)
            if (i / 4 % 64 < 32)
                mask.pixels[i] = 255;
        return mask;
    }

    static StableDiffusionPipeline::Run prepare(StableDiffusionPipeline &pipeline, const SampleInput &request,
                                                const Scheduler &scheduler, RandomGenerator &generator)
    {
        StableDiffusionPipeline::Run run{.input = pipeline.prepareInput(request)};
        run.prompt = pipeline.encodePrompt(request.prompt, request.negativePrompt);
        run.start = pipeline.prepareLatents(run.input, scheduler, generator);
        run.surroundings = pipeline.prepareSurroundings(run.input, generator);
        return run;
    }

    // Expects the run to go as if the network, with guidance, had predicted just this noise at every step.
    static void expectNoise(StableDiffusionPipeline &pipeline, const SampleInput &request,
                            const Tensor &noise)
    {
        TorchRandomGenerator generator(request.seed);
        const auto scheduler = pipeline.makeScheduler(request), reference = pipeline.makeScheduler(request);
        const auto run = prepare(pipeline, request, *scheduler, generator);
        const auto latents = pipeline.denoise(run, *scheduler, generator);

        Tensor expected = run.start.latents;
        for (size_t i = 0; i < reference->timeSteps().size(); ++i)
            expected = reference->step(noise, expected, generator);
        EXPECT_THAT(latents->values, Pointwise(FloatNear(1e-3), expected.values));
    }

    static Shape latentShape() { return {1, 4, 8, 8}; }
    const SampleInput input{.prompt = "b",
                            .negativePrompt = "a",
                            .seed = 5,
                            .stepCount = 4,
                            .guidanceScale = 7,
                            .scheduler = Schedulers::ddim};
};

} // namespace

TEST_F(PipelineTest, LeadsAwayFromTheNegativePrompt)
{
    writeMainModel();
    expectNoise(*loadPipeline(folder), input, filled(latentShape(), 1 + 7 * (2 - 1)));

    SampleInput named = input; // a network that a request names isn't one that steers it
    named.controlNetInputs = {{plain(255, 0, 0), 1, "Canny"}};
    EXPECT_NE(named, input);
    expectNoise(*loadPipeline(folder), named, filled(latentShape(), 8));

    // Without a row for it, the negative prompt has no say.
    writeUnet(1, 4, namePrompt);
    expectNoise(*loadPipeline(folder), input, filled(latentShape(), 2));
}

TEST_F(PipelineTest, WeighsInstructionAndPictureApart)
{
    // Each row says its prompt's number plus the red of the picture it sees.
    writeTextEncoder();
    writeAutoencoder();
    writeUnet(3, 8, [](ProgramWriter &program, const UnetInputs &inputs) {
        return program.binary("add", namePrompt(program, inputs), program.slice(inputs.sample, 1, 4, 5));
    });
    SampleInput edit = input;
    edit.startFrom(plain(255, 0, 0));
    edit.imageGuidanceScale = 1.5F;
    edit.strength = 0.5F; // of no account here
    expectNoise(*loadPipeline(folder), edit, filled(latentShape(), 1 + 1.5F * 1 + 7 * (2 - 1)));

    edit.imageGuidanceScale.reset();
    EXPECT_THROW(loadPipeline(folder)->generate(edit), StableDiffusionError);
}

TEST_F(PipelineTest, TellsXLNetworksAboutThePicture)
{
    // Each row says the first word's number for the second text encoder, plus the last of the time ids.
    const auto sayConditions = [](int64_t idCount) {
        return [idCount](ProgramWriter &program, const UnetInputs &inputs) {
            const Value pooled = program.slice(program.input("text_embeds", {2, 3}), 1, 0, 1);
            const Value id = program.slice(program.input("time_ids", {2, idCount}), 1, idCount - 1, idCount);
            const Value sum = program.reshape(program.binary("add", pooled, id), {2, 1, 1, 1});
            const Value nothing =
                program.binary("mul", program.binary("add", inputs.sample, inputs.prompt), 0.0F);
            return program.binary("add", nothing, sum);
        };
    };
    writeAutoencoder();
    writeTextEncoder("TextEncoder", 2);
    writeTextEncoder("TextEncoder2", 3);
    writeUnet(2, 4, sayConditions(6), 5);
    expectNoise(*loadPipeline(folder), input, filled(latentShape(), 64 + 1 + 7 * (2 - 1)));

    // The refiner has the second text encoder only.
    writeUnet(2, 4, sayConditions(5), 3, "requires_aesthetics_score");
    expectNoise(*loadPipeline(folder), input, filled(latentShape(), 3.5F + 7 * (8 - 3.5F)));
}

// XL networks read what the whole text means at its end.
TEST_F(PipelineTest, KeepsTheEndOfALongPromptForXLNetworks)
{
    const auto isFramed = [&] { // the same token with the same weight at both ends
        std::ofstream(folder / "vocab.json") << R"({"a</w>": 1, "<|startoftext|>": 9, "<|endoftext|>": 9})";
        const Tensor states = loadPipeline(folder)->encodePrompt("(a a a a a a:2)", "").hiddenStates;
        return states.values.back() == states.values[states.values.size() - 6];
    };
    writeMainModel();
    EXPECT_FALSE(isFramed());
    writeTextEncoder("TextEncoder2", 3);
    writeUnet(2, 4, namePrompt, 5);
    EXPECT_TRUE(isFramed());
    writeUnet(2, 4, namePrompt, 3, "requires_aesthetics_score");
    EXPECT_TRUE(isFramed());
}

TEST_F(PipelineTest, KeepsWhatTheMaskDoesNotShow)
{
    writeMainModel();
    const auto pipeline = loadPipeline(folder);
    SampleInput paint = input;
    paint.startFrom(plain(200, 100, 50));
    paint.inpaintMask = halfMask();
    for (const Schedulers scheduler : {Schedulers::ddim, Schedulers::eulerDiscrete, Schedulers::dpm2})
        for (const float strength : {0.5F, 1.0F}) {
            paint.scheduler = scheduler;
            paint.strength = strength;
            const Image image = pipeline->generate(paint).value();
            const auto red = [&](size_t x) { return image.pixels[(20 * 64 + x) * 4]; };
            EXPECT_NEAR(red(40), 200, 1);
            EXPECT_NEAR(red(60), 200, 1);
            EXPECT_GT(std::abs(red(10) - 200) + std::abs(red(20) - 200), 10);
        }
}

// Or the network would lead what it paints astray.
TEST_F(PipelineTest, ShowsTheNetworkWhatTheMaskKeepsAsNoisyAsTheRest)
{
    writeMainModel();
    const auto pipeline = loadPipeline(folder);
    SampleInput paint = input;
    paint.startFrom(plain(200, 100, 50));
    paint.inpaintMask = halfMask();
    paint.strength = 0.75F;
    TorchRandomGenerator generator(paint.seed);
    const auto scheduler = pipeline->makeScheduler(paint), reference = pipeline->makeScheduler(paint);
    const auto run = prepare(*pipeline, paint, *scheduler, generator);
    pipeline->denoise(run, *scheduler, generator, [&](const DiffusionProgress &progress) {
        const Tensor seen = reference->addNoise(*run.start.image, *run.start.noise, size_t(progress.step));
        reference->step(filled(latentShape(), 8), seen, generator);
        for (size_t i = 7; i < seen.values.size(); i += 8) // the right edge
            EXPECT_NEAR(progress.currentLatentSample.values[i], reference->cleanEstimate().values[i], 1e-3);
        return true;
    });
}

TEST_F(PipelineTest, ShowsInpaintingNetworksTheMaskAndTheRest)
{
    // Says 1 where the mask is white, and 10 for the red of what is left of the picture.
    writeTextEncoder();
    writeAutoencoder();
    writeUnet(2, 9, [](ProgramWriter &program, const UnetInputs &inputs) {
        const Value mask = program.slice(inputs.sample, 1, 4, 5);
        const Value red = program.binary("mul", program.slice(inputs.sample, 1, 5, 6), 10.0F);
        const Value nothing = program.binary("mul", namePrompt(program, inputs), 0.0F);
        return program.binary("add", nothing, program.binary("add", mask, red));
    });
    const auto pipeline = loadPipeline(folder);
    EXPECT_THROW(pipeline->generate(input), StableDiffusionError);

    SampleInput paint = input;
    paint.startFrom(plain(255, 0, 0));
    paint.inpaintMask = halfMask();
    const Tensor mask = toMask(resizedToFill(halfMask(), {8, 8}));
    Tensor noise = zeros(latentShape());
    for (size_t i = 0; i < noise.values.size(); ++i)
        noise.values[i] = mask.values[i % 64] + (i % 8 < 4 ? 0.0F : 10.0F);
    expectNoise(*pipeline, paint, noise);
}

TEST_F(PipelineTest, LetsControlNetsOverruleAdapters)
{
    writeSteeredModel();
    const auto pipeline = loadPipeline(folder);
    expectNoise(*pipeline, input, zeros(latentShape()));
    const auto add = [&](std::unique_ptr<ConditioningModule> module) {
        pipeline->addConditioningModule(std::move(module)).setImage(plain(9, 9, 9));
    };
    add(std::make_unique<ControlNet>(writeControl("Depth", "controlnet_cond", 3)));
    expectNoise(*pipeline, input, filled(latentShape(), 3));
    add(std::make_unique<T2IAdapter>(writeControl("Sketch", "input", 5)));
    expectNoise(*pipeline, input, filled(latentShape(), 3));
    pipeline->removeConditioningModules();
    expectNoise(*pipeline, input, zeros(latentShape()));
}

TEST_F(PipelineTest, NeverOpensWhatHasNoStrength)
{
    writeSteeredModel();
    const auto pipeline = loadPipeline(folder);
    auto &unused =
        pipeline->addConditioningModule(std::make_unique<T2IAdapter>(writeControl("Colors", "input", 5)));
    unused.setImage(plain(9, 9, 9));
    unused.conditioningScale = 0;
    std::ofstream(folder / "Colors.mlmodelc" / "model.mil") << "program(1.0) {";
    pipeline->fitIntoMemory();
    pipeline->loadResources(false);
    expectNoise(*pipeline, input, zeros(latentShape()));
}

TEST_F(PipelineTest, StartsPartWayOnlyFromAPicture)
{
    writeMainModel();
    const auto pipeline = loadPipeline(folder);
    const auto stepsOf = [&](StableDiffusionPipeline &pipeline, const SampleInput &input) {
        return pipeline.makeScheduler(input)->timeSteps().size();
    };
    SampleInput request = input;
    request.strength = 0.5F;
    EXPECT_EQ(stepsOf(*pipeline, request), 4);
    request.startFrom(plain(1, 2, 3));
    EXPECT_EQ(stepsOf(*pipeline, request), 2);

    writeTextEncoder("TextEncoder2");
    writeUnet(2, 4, namePrompt, 2, "requires_aesthetics_score");
    const auto refiner = loadPipeline(folder);
    request.stepCount = 100;
    EXPECT_EQ(stepsOf(*refiner, request), 68);
    request.initImage.reset();
    EXPECT_EQ(stepsOf(*refiner, request), 100);
}

TEST_F(PipelineTest, ReportsEachStepAndStopsWhenAsked)
{
    writeMainModel();
    const auto pipeline = loadPipeline(folder);
    std::vector<int> steps;
    const auto stopAfter = [&](int last) {
        steps.clear();
        return pipeline->generate(input, [&](const DiffusionProgress &progress) {
            EXPECT_EQ(progress.stepCount, 3);
            EXPECT_EQ(progress.currentLatentSample.shape, latentShape());
            steps.push_back(progress.step);
            return progress.step < last;
        });
    };
    EXPECT_TRUE(stopAfter(99).has_value());
    EXPECT_THAT(steps, testing::ElementsAre(0, 1, 2, 3));
    EXPECT_FALSE(stopAfter(1).has_value());
    EXPECT_THAT(steps, testing::ElementsAre(0, 1));
}

TEST_F(PipelineTest, HoldsBackWhatTheSafetyCheckerRefuses)
{
    // Refuses all pictures.
    writeMainModel();
    writeModel("SafetyChecker", [](ProgramWriter &program) {
        const Value image = program.input("clip_input", {1, 3, 4, 4});
        const Value square =
            program.reduce("reduce_max", program.reshape(program.unary("square", image), {48}), 0);
        program.output("has_nsfw_concepts", program.binary("greater", square, 0.0F));
    });
    const auto pipeline = loadPipeline(folder);
    EXPECT_TRUE(pipeline->canSafetyCheck());
    EXPECT_FALSE(pipeline->generate(input).has_value());
    pipeline->disableSafety = true;
    EXPECT_TRUE(pipeline->generate(input).has_value());
}

TEST_F(PipelineTest, RefusesWhatItCannotServe)
{
    writeMainModel();
    const auto pipeline = loadPipeline(folder);
    const auto failure = [&](const std::function<void(SampleInput &)> &change) -> std::string {
        SampleInput request = input;
        change(request);
        try {
            pipeline->generate(request);
            return "";
        } catch (const std::exception &error) {
            return error.what();
        }
    };
    EXPECT_EQ(failure([](SampleInput &request) { request.size = Size{128, 64}; }),
              "Incompatible output size");
    EXPECT_EQ(failure([](SampleInput &request) { request.stepCount = 0; }),
              "The number of steps must lie between 1 and 998, not at 0");
    EXPECT_EQ(failure([](SampleInput &request) { request.size = size; }), "");

    writeTextEncoder("TextEncoder", 3);
    EXPECT_THROW(loadPipeline(folder)->generate(input), StableDiffusionError);
    std::filesystem::remove_all(folder / "Unet.mlmodelc");
    EXPECT_THROW(loadPipeline(folder), ModelError);
}

TEST_F(PipelineTest, NeedsAnEncoderOnlyForPictures)
{
    writeMainModel();
    std::filesystem::remove_all(folder / "VAEEncoder.mlmodelc");
    const auto pipeline = loadPipeline(folder);
    EXPECT_FALSE(pipeline->canUseInitImage());
    EXPECT_TRUE(pipeline->generate(input).has_value());
    SampleInput request = input;
    request.startFrom(plain(1, 2, 3));
    request.strength = 0.5F;
    EXPECT_THROW(pipeline->generate(request), StableDiffusionError);
}

TEST_F(PipelineTest, TellsOfABrokenDecoderBeforeTheFirstStep)
{
    writeMainModel();
    const auto pipeline = loadPipeline(folder);
    std::ofstream(folder / "VAEDecoder.mlmodelc" / "model.mil") << "program(1.0) {";
    int steps = 0;
    const auto count = [&](const DiffusionProgress &) { return ++steps > 0; };
    EXPECT_THROW(pipeline->generate(input, count), ModelError);
    EXPECT_EQ(steps, 0);
}

TEST_F(PipelineTest, TellsOfADecoderOfAnotherSizeBeforeTheFirstStep)
{
    writeMainModel();
    writeModel("VAEDecoder", [](ProgramWriter &program) {
        program.output("image", program.slice(program.input("z", {1, 4, 16, 16}), 1, 0, 3));
    });
    int steps = 0;
    const auto count = [&](const DiffusionProgress &) { return ++steps > 0; };
    EXPECT_THROW(loadPipeline(folder)->generate(input, count), ModelError);
    EXPECT_EQ(steps, 0);
}

// Two models take a gigabyte each. None is loaded here.
TEST_F(PipelineTest, SavesMemoryWhereItsModelsDoNotFitTogether)
{
    writeMainModel();
    for (const char *name : {"VAEEncoder", "VAEDecoder"})
        writeModel(name, [](ProgramWriter &program) {
            const Value z = program.input("z", {1, 4, 8, 8});
            const Value many = program.operation(
                "tile", {{"reps", std::vector<int32_t>{1, 1, 1000, 1000}}, {"x", z}}, {1, 4, 8000, 8000});
            program.output("image", program.slice(program.slice(many, 2, 0, 8), 3, 0, 8));
        });
    const auto pipeline = loadPipeline(folder);
    EXPECT_GT(pipeline->memoryToLoad(), 2'000'000'000U);
    {
        const LittleMemory left(1'500'000'000);
        pipeline->fitIntoMemory();
        EXPECT_FALSE(pipeline->reduceMemory);
        pipeline->fitIntoMemory(true);
        EXPECT_TRUE(pipeline->reduceMemory);
    }
    const LittleMemory left(550'000'000);
    EXPECT_THROW(pipeline->fitIntoMemory(), TooLittleMemory);
}

TEST_F(PipelineTest, DropsModelsWhenMemoryIsShort)
{
    writeMainModel();
    const auto pipeline = loadPipeline(folder);
    const Image image = pipeline->generate(input).value();
    pipeline->reduceMemory = true;
    EXPECT_EQ(pipeline->generate(input), image);
    pipeline->prewarmResources();
    pipeline->unloadResources();
    EXPECT_EQ(pipeline->generate(input), image);
}

TEST_F(PipelineTest, KeepsTheNetworkBetweenTheFramesOfAVideo)
{
    writeMainModel();
    const auto pipeline = loadPipeline(folder);
    pipeline->reduceMemory = true;
    const Tensor noise = filled(latentShape(), 8);
    expectNoise(*pipeline, input, noise);
    std::ofstream(folder / "Unet.mlmodelc" / "model.mil") << "program(1.0) {";
    expectNoise(*pipeline, input, noise);
    pipeline->unloadResources();
    EXPECT_THROW(expectNoise(*pipeline, input, noise), ModelError);
}

// The encoder takes 200 MB, and the network 400.
TEST_F(PipelineTest, RendersAVideoWhereOnlyOneOfItsNetworksFits)
{
    const auto byWayOfMany = [](ProgramWriter &program, const Value &latents) {
        Value many = latents;
        for (int i = 0; i < 4; ++i)
            many = program.concat(std::vector(21, many), 1);
        return program.slice(many, 1, 0, 4);
    };
    writeMainModel([&](ProgramWriter &program, const UnetInputs &inputs) {
        return byWayOfMany(program, namePrompt(program, inputs));
    });
    writeModel("VAEEncoder", [&](ProgramWriter &program) {
        const Value image = program.input("z", {1, 3, 64, 64});
        const Value corner = program.slice(program.slice(image, 2, 0, 8), 3, 0, 8);
        program.output("latents",
                       byWayOfMany(program, program.concat({corner, program.slice(corner, 1, 0, 1)}, 1)));
    });
    SampleInput fromPicture = input;
    fromPicture.initImage = plain(200, 100, 0);
    fromPicture.strength = 0.5F;
    const auto pipeline = loadPipeline(folder);
    pipeline->reduceMemory = true;
    pipeline->memoryToLoad(); // opens the tensor library, whose own memory isn't meant
    const LittleMemory left(550'000'000);
    for (int frame = 0; frame < 2; ++frame)
        expectNoise(*pipeline, fromPicture, filled(latentShape(), 8));
}

TEST_F(PipelineTest, ListsModelFoldersAsPeopleCount)
{
    writeMainModel();
    for (const char *name : {"Sea 10", "Sea 2"}) {
        std::filesystem::create_directory(folder / name);
        for (const auto &entry : std::filesystem::directory_iterator(folder))
            if (!entry.path().filename().string().starts_with("Sea"))
                std::filesystem::copy(entry, folder / name / entry.path().filename(),
                                      std::filesystem::copy_options::recursive);
    }
    std::vector<std::string> names;
    for (const auto &pipeline : loadPipelines(folder))
        names.push_back(pipeline->folder().filename());
    EXPECT_THAT(names, testing::ElementsAre("Sea 2", "Sea 10"));
}

// A picture's latents come from its seed, also when the picture itself is remembered.
TEST_F(PipelineTest, DrawsAPicturesLatentsAnewForEachSeed)
{
    Encoder encoder(writeModel("VAEEncoder", [](ProgramWriter &program) {
        const Value image = program.input("z", {1, 3, 8, 8});
        const Value spot = program.slice(program.slice(program.slice(image, 1, 0, 1), 2, 0, 1), 3, 0, 1);
        program.output("latents", program.concat(std::vector<Value>(8, spot), 1));
    }));
    const Image image = resizedToFill(plain(255, 255, 255), {8, 8});
    const auto encode = [&](uint32_t seed) {
        TorchRandomGenerator generator(seed);
        return encoder.encode(image, 2, generator);
    };
    const Tensor first = encode(1);
    EXPECT_NE(encode(2), first);
    EXPECT_EQ(encode(1), first);
    TorchRandomGenerator generator(1);
    EXPECT_FLOAT_EQ(first.values[0], 2 * (1 + std::exp(0.5F) * generator.normal({4}).values[0]));

    EXPECT_THROW(encoder.encode(plain(1, 1, 1), 2, generator), StableDiffusionError);
}

} // namespace tindrel::compute
