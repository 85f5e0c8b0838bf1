/*
 * Runs Unet on tiny models whose arithmetic can be followed by hand, with samples of ones and a
 * timestep of 7.5. The tests write their models into the fixture's folder; opening them as a Unet
 * already reads the description, so bad models fail there, before any prediction. What is checked
 * is the description, the predicted numbers, or the error.
 */
#include "compute/pipeline/unet.h"

#include "compute/error.h"
#include "compute/pipeline/tiny_models.h"

namespace tindrel::compute
{

namespace
{

class UnetTest : public ModelFolderTest
{
protected:
    // Least and greatest size of each axis: rows and channels are fixed, the height goes from 8 to
    // 16 and the width from 8 to 12.
    const ProgramWriter::Range flexible{{2, 2}, {4, 4}, {8, 16}, {8, 12}};

    struct Inputs {
        Value sample;
        Value timestep;
    };
    static Inputs writeInputs(ProgramWriter &program, const ProgramWriter::Range &range = {},
                              int64_t rows = 2, int64_t channels = 4)
    {
        // No test computes with the hidden states, but describe asks every model for them.
        program.input("encoder_hidden_states", {rows, 2, 1, 6});
        return {program.input("sample", {rows, channels, 8, 8}, "fp32", range),
                program.input("timestep", {rows})};
    }

    static Unet open(const std::vector<std::filesystem::path> &chunks)
    {
        return Unet(std::vector<Model>(chunks.begin(), chunks.end()));
    }

    static Tensor predict(Unet &unet, const Shape &shape, NamedTensors residuals = {})
    {
        // StepInput holds a reference to the states, so they live here until the call is over.
        const Tensor states = zeros({2, 2, 1, 6});
        return unet.predictNoise({.sample = filled(shape, 1), .timestep = 7.5, .hiddenStates = states}, {},
                                 std::move(residuals));
    }
};

} // namespace

TEST_F(UnetTest, TellsHowItsAttentionWasWritten)
{
    const auto attentionOf = [&](bool isSplit) {
        // The two programs differ in one operation: a single einsum has to be enough to count as
        // split attention.
        const Model model(writeModel("Unet", [&](ProgramWriter &program) {
            const Value sample = writeInputs(program).sample;
            const ProgramWriter::Arguments product{{"equation", std::string("nchw,nchw->nchw")},
                                                   {"values", std::vector{sample, sample}}};
            program.output("noise", isSplit ? program.operation("einsum", product, sample.shape)
                                            : program.unary("relu", sample));
        }));
        return model.attentionImplementation();
    };
    EXPECT_EQ(attentionOf(true), AttentionImplementation::splitEinsum);
    EXPECT_EQ(attentionOf(false), AttentionImplementation::original);
}

TEST_F(UnetTest, GivesZerosOfThePicturesSizeForWhatNobodyGives)
{
    // The noise is sample + residual + embedding, so what isn't given must arrive as zeros of a
    // fitting shape, or the sum changes or fails.
    Unet unet = open({writeModel("Unet", [&](ProgramWriter &program) {
        const Value sample = writeInputs(program, flexible).sample;
        const Value residual =
            program.input("mid_block_res_sample", {2, 4, 8, 8}, "fp32", {{2, 2}, {4, 4}, {1, 99}, {1, 99}});
        const Value embedding = program.input("timestep_cond", {2, 4, 1, 1});
        program.output("noise", program.binary("add", program.binary("add", sample, residual), embedding));
    })});
    const Unet::Description &description = unet.description();
    EXPECT_EQ(description.sampleSize, (Size{64, 64}));
    EXPECT_EQ(description.maximumSize, (Size{96, 128}));
    EXPECT_TRUE(description.supportsControlNet);
    EXPECT_FALSE(description.supportsAdapter);
    EXPECT_EQ(description.timeCondProjDim, 4);

    // At 16 by 12 the residual's zeros must grow from 8 by 8, while the embedding stays 1 by 1.
    // The ones alone give 1; a residual of twos gives 1 + 2 + 0 = 3.
    for (const Shape &shape : {Shape{2, 4, 8, 8}, Shape{2, 4, 16, 12}}) {
        EXPECT_EQ(predict(unet, shape), filled(shape, 1));
        EXPECT_EQ(predict(unet, shape, {{"mid_block_res_sample", filled(shape, 2)}}), filled(shape, 3));
    }
}

TEST_F(UnetTest, RunsItsChunksOneAfterTheOther)
{
    const auto first = writeModel("UnetChunk1", [](ProgramWriter &program) {
        program.output("half", program.binary("mul", writeInputs(program).sample, 2.0F));
    });
    const auto second = writeModel("UnetChunk2", [](ProgramWriter &program) {
        const Value half = program.input("half", {2, 4, 8, 8});
        // The first chunk doesn't put out the timestep; it gets here because inputs are handed on.
        // The sum is then 1 * 2 + 7.5 = 9.5.
        const Value timestep = program.reshape(program.input("timestep", {2}), {2, 1, 1, 1});
        program.output("noise", program.binary("add", half, timestep));
    });
    Unet unet = open({first, second});
    for (const bool reduceMemory : {false, true}) {
        unet.reduceMemory = reduceMemory;
        EXPECT_EQ(predict(unet, {2, 4, 8, 8}), filled({2, 4, 8, 8}, 9.5F));
        // The pass without unloading runs first and leaves both chunks loaded, so the second one
        // shows that they really get unloaded.
        for (const Model &chunk : unet.chunks())
            EXPECT_EQ(chunk.isLoaded(), !reduceMemory);
    }

    // The second chunk of another model finds nothing to go on with.
    const auto stranger = writeModel("Stranger", [](ProgramWriter &program) {
        program.output("noise", program.input("quarter", {2, 4, 8, 8}));
    });
    // Zeros are filled in for the first chunk's inputs only, so the unknown "quarter" is an error
    // and not a silent zero.
    Unet mixed = open({first, stranger});
    EXPECT_THROW(predict(mixed, {2, 4, 8, 8}), ModelError);
}

TEST_F(UnetTest, KnowsItsFunctionFromItsFiles)
{
    using Function = Unet::Function;
    struct Case {
        int64_t rows;
        int64_t channels;
        std::string info;
        Function function;
        bool needsBeauty = false;
    };
    // The shapes decide only where the info is unusable: empty, broken or without an identifier.
    // Nine channels with needsBeauty show that the refiner is looked for before inpainting, and
    // "upscaler" that an unlisted name isn't replaced by a guess from the shapes.
    const std::vector<Case> cases{
        {2, 4, "", Function::standard},
        {3, 8, "", Function::instructions},
        {2, 9, "", Function::inpaint},
        {2, 9, "", Function::refiner, true},
        {2, 4, R"({"identifier": "x", "function": "inpaint"})", Function::inpaint},
        {2, 4, R"({"identifier": "x", "function": "upscaler"})", Function::unknown},
        {3, 8, R"({"function": "standard"})", Function::instructions},
        {3, 8, "{", Function::instructions},
    };
    for (const Case &test : cases) {
        const auto model = writeModel("Unet", [&](ProgramWriter &program) {
            program.output("noise", writeInputs(program, {}, test.rows, test.channels).sample);
            if (test.needsBeauty)
                program.userField("requires_aesthetics_score", "true");
        });
        // The file lies beside the model, in its parent folder, and each case overwrites the one
        // before.
        std::ofstream(folder / "ruredezo.json") << test.info;
        EXPECT_EQ(open({model}).description().function, test.function) << test.rows << " " << test.info;
    }
}

TEST_F(UnetTest, KnowsHowItWasTrained)
{
    const auto model = writeModel("Unet", [&](ProgramWriter &program) {
        program.output("noise", writeInputs(program).sample);
        // None of these values is the default of its field in Description, so one that is passed
        // over shows.
        program.userField("prediction_type", "v_prediction");
        program.userField("timestep_spacing", "trailing");
        program.userField("steps_offset", "+2");
        program.userField("set_alpha_to_one", "true");
    });
    // Copied, since the Unet it comes from is gone at the end of the statement.
    const Unet::Description description = open({model}).description();
    EXPECT_EQ(description.predictionType, PredictionType::vPrediction);
    EXPECT_EQ(description.timestepSpacing, TimestepSpacing::trailing);
    EXPECT_EQ(description.stepsOffset, 2);
    EXPECT_TRUE(description.setAlphaToOne);
}

TEST_F(UnetTest, RefusesOtherNetworks)
{
    EXPECT_THROW(open({writeTextEncoder()}), ModelError);

    const auto model = writeModel(
        "Unet", [&](ProgramWriter &program) { program.output("noise", writeInputs(program).sample); });
    // Replaces the metadata by one with a height of 0, while the other inputs fit. The usual
    // height is a divisor in fillMissingInputs, so it has to be refused on opening.
    std::ofstream(model / "metadata.json")
        << R"([{"inputSchema": [{"name": "sample", "shape": "[2, 4, 0, 8]"},
        {"name": "timestep", "shape": "[2]"}, {"name": "encoder_hidden_states", "shape": "[2, 2, 1, 6]"}]}])";
    EXPECT_THROW(open({model}), ModelError);
}

} // namespace tindrel::compute
