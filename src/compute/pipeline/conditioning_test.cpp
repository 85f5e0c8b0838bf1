/*
 * Tests the merging, scaling and unloading of control networks with tiny models written on the
 * spot. Their arithmetic is simple enough to work out by hand, so an expected value shows which
 * row, colour plane and scale were used. The fixture provides the image, the hidden states and the
 * control network; the adapter is written in its own test.
 */
#include "compute/pipeline/conditioning.h"

#include "compute/pipeline/tiny_models.h"

namespace tindrel::compute
{

namespace
{

class ConditioningTest : public ModelFolderTest
{
protected:
    const Tensor states = filled({1, 2, 1, 6}, 1);
    // Twice as wide as the networks' 8 by 8 input, so it has to be resized. Its colour is uniform,
    // so the resizing doesn't change the values.
    const Image green{{16, 8}, greenPixels(16 * 8)};

    static std::vector<uint8_t> greenPixels(size_t count)
    {
        std::vector<uint8_t> pixels;
        // Red, green, blue and alpha differ except for green and alpha, so a mix-up of the planes
        // read here would show: green becomes 1, blue 0.2 and red 0.
        for (size_t i = 0; i < count; ++i)
            pixels.insert(pixels.end(), {0, 255, 51, 255});
        return pixels;
    }

    // Its residual is the sum of the sample, the time, and the control image's green, in two rows that count
    // up.
    std::unique_ptr<ConditioningModule> makeControlNet(const std::string &name) const
    {
        return std::make_unique<ControlNet>(writeModel(name, [](ProgramWriter &program) {
            const Value sample = program.input("sample", {2, 4, 1, 1});
            const Value timestep = program.reshape(program.input("timestep", {2}), {2, 1, 1, 1});
            // Declared because the pipeline passes it, though the sum doesn't use it.
            program.input("encoder_hidden_states", {2, 2, 1, 6});
            const Value image = program.input("controlnet_cond", {2, 3, 8, 8});
            // Cuts out the green plane, then its first row and column, which leaves one number for
            // each of the two rows.
            const Value spot = program.slice(program.slice(program.slice(image, 1, 1, 2), 2, 0, 1), 3, 0, 1);
            const Value sum = program.binary("add", program.binary("add", sample, timestep), spot);
            // Sets the two answers 100 apart, so taking the wrong one can't go unnoticed.
            const std::vector<float> rows{0, 100};
            program.output("mid_block_res_sample",
                           program.binary("add", sum, program.weight(rows, {2, 1, 1, 1})));
            program.userField("method", "depth");
        }));
    }
};

} // namespace

TEST_F(ConditioningTest, AddsUpTheResidualsOfControlNets)
{
    std::vector<std::unique_ptr<ConditioningInput>> inputs;
    for (const char *name : {"First", "Second", "Off", "WithoutImage"})
        inputs.push_back(std::make_unique<ConditioningInput>(makeControlNet(name)));
    EXPECT_EQ(inputs[0]->module().method(), ConditioningMethod::depth);
    EXPECT_EQ(inputs[0]->module().sampleSize(), (Size{8, 8}));
    // The fourth input gets no image and the third a scale of 0 below: the two ways of being
    // inactive.
    for (const size_t i : {0, 1, 2})
        inputs[i]->setImage(green);
    inputs[1]->conditioningScale = 0.5F;
    inputs[2]->conditioningScale = 0;

    // One row is doubled for a network that takes two, and its second answer counts: 2 + 7 + 1 + 100.
    const StepInput oneRow{.sample = filled({1, 4, 1, 1}, 2), .timestep = 7, .hiddenStates = states};
    // The first network gives 110 and the second, at half scale, 55, which makes 165. An inactive
    // one that ran would add to this.
    const NamedTensors expected{{"mid_block_res_sample", filled({1, 4, 1, 1}, 110 * 1.5F)}};
    EXPECT_EQ(runControlNets(inputs, oneRow, false), expected);
    // Predicting loads a module, and without reduceMemory it stays loaded; one that is off is
    // never loaded at all.
    EXPECT_TRUE(inputs[0]->module().model().isLoaded());
    EXPECT_FALSE(inputs[2]->module().model().isLoaded());

    inputs[2]->module().model().load(); // as if it had been switched off since
    EXPECT_EQ(runControlNets(inputs, oneRow, true), expected);
    for (const auto &input : inputs)
        EXPECT_FALSE(input->module().model().isLoaded());
    // There are inputs, but none holds an adapter, so nothing is merged.
    EXPECT_TRUE(runAdapters(inputs, {8, 8}, 2, false).empty());
}

TEST_F(ConditioningTest, RepeatsTheStatesOfAdaptersForEachRow)
{
    std::vector<std::unique_ptr<ConditioningInput>> inputs;
    inputs.push_back(std::make_unique<ConditioningInput>(
        std::make_unique<T2IAdapter>(writeModel("Sketch", [](ProgramWriter &program) {
            // The network hands its input back, so the residual is the control image itself.
            program.output("adapter_res_samples_00", program.input("input", {1, 1, 8, 8}));
        }))));
    inputs[0]->setImage(green);
    inputs[0]->conditioningScale = 2;
    // Networks that take one plane get the blue one, here 51 of 255.
    const NamedTensors states = runAdapters(inputs, {8, 8}, 2, false);
    ASSERT_EQ(states.at("adapter_res_samples_00").shape, (Shape{2, 1, 8, 8}));
    // 51 / 255 is 0.2, doubled by the scale to 0.4. Both rows must have it, as the copies are made
    // from the scaled residual.
    for (const float value : states.at("adapter_res_samples_00").values)
        EXPECT_NEAR(value, 0.4F, 1e-6);
}

TEST_F(ConditioningTest, RefusesOtherNetworks)
{
    // A text encoder has no control image among its inputs, so the shared constructor throws for
    // either kind.
    const auto model = writeTextEncoder();
    EXPECT_THROW(ControlNet{model}, StableDiffusionError);
    EXPECT_THROW(T2IAdapter{model}, StableDiffusionError);
}

} // namespace tindrel::compute
