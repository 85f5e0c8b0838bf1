/*
 * Checks that parameters are found under their published names, whichever names the file itself
 * uses, and that their numbers arrive in the order the network expects. Tests write a small file
 * of counting numbers at the fixture's path, ask for a parameter through a program builder and
 * evaluate the constant that this adds. As the numbers count upwards, the result shows both which
 * tensor was read and whether its axes were moved. Refusals are checked by the text of the
 * ModelError.
 */
#include "compute/weights/parameter_file.h"

#include "compute/error.h"
#include "compute/program/constants.h"
#include "sample-model/safetensors_writer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <numeric>

namespace tindrel::compute
{

namespace
{

using testing::ElementsAre;
using testing::HasSubstr;

// The path is the same for all tests, and the file is removed after each of them, so no test reads
// what another has written.
class ParameterFiles : public testing::Test
{
protected:
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / "tindrel_parameters.safetensors";
    void TearDown() override { std::filesystem::remove(path); }

    // Tensors with the numbers 0, 1, 2 …, or from `first` on.
    static TensorToWrite counting(const std::string &name, const Shape &shape, float first = 0)
    {
        // The shape {2, 3} gives the numbers 0 to 5, with the last axis running fastest. F16 holds
        // whole numbers up to 2048 exactly, so the tests can compare without a tolerance.
        const int64_t count = elementCount(shape);
        std::vector<float> numbers(static_cast<size_t>(count));
        std::iota(numbers.begin(), numbers.end(), first);
        return TensorToWrite::reals(name, shape, numbers, "F16");
    }

    // Opens the file anew on each call, so a test may write a second file and read from that one.
    // The program is empty until the parameter is asked for, which makes its constant the first
    // statement.
    std::vector<float> read(const std::string &name, const Shape &shape) const
    {
        ParameterFile file(path);
        ProgramBuilder program;
        file.parametersOf(program)(name, shape);
        const Array array = Constants("").evaluate(program.program().statements.front());
        EXPECT_EQ(array.shape, shape);
        // The numbers are copied into the vector because the array ends with this call.
        return {array.reals(), array.reals() + array.count()};
    }

    // Gives the message of the ModelError, or "none" when the parameter could be read. Other
    // exceptions pass through and fail the test.
    std::string failure(const std::string &name, const Shape &shape) const
    {
        try {
            read(name, shape);
        } catch (const ModelError &error) {
            return error.what();
        }
        return "none";
    }
};

} // namespace

TEST_F(ParameterFiles, HaveThePublishedNames)
{
    writeSafetensors(path,
                     {counting("down_blocks.0.attentions.0.proj_in.weight", {2, 3}),
                      counting("down_blocks.0.attentions.0.transformer_blocks.0.ff.net.0.proj.bias", {4}),
                      counting("mid_block.resnets.0.conv1.weight", {1, 2, 2, 2})});
    // Stored with two axes but asked for with four: both shapes have six numbers, and the trailing
    // ones don't change their order.
    EXPECT_THAT(read("down_blocks.0.attentions.0.proj_in.weight", {2, 3, 1, 1}),
                ElementsAre(0, 1, 2, 3, 4, 5));
    EXPECT_THAT(read("down_blocks.0.attentions.0.transformer_blocks.0.ff.net.0.proj.bias", {4}),
                ElementsAre(0, 1, 2, 3));
    EXPECT_THAT(read("mid_block.resnets.0.conv1.weight", {1, 2, 2, 2}), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7));
}

TEST_F(ParameterFiles, HaveTheNamesAndKernelsOfOtherRuntimes)
{
    // The reads below show how the names correspond: "mid_blocks.0" is "mid_block.resnets.0", and
    // "mid_blocks.1" is "mid_block.attentions.0". The different starting numbers tell the tensors
    // apart.
    const std::string block = "mid_blocks.1.transformer_blocks.3.";
    writeSafetensors(
        path, {counting("mid_blocks.0.conv1.weight", {1, 2, 2, 2}),
               counting(block + "linear1.weight", {1, 2}), counting(block + "linear2.weight", {1, 2}, 5),
               counting(block + "linear3.bias", {2}), counting(block + "attn1.query_proj.weight", {1, 1}, 7),
               counting(block + "attn2.out_proj.bias", {1}, 8),
               counting("up_blocks.1.resnets.0.convShortcut.weight", {1, 2}),
               counting("up_blocks.1.upsample.bias", {1}, 9), counting("post_quant_proj.bias", {1}, 10)});
    // The file holds this kernel as [outputs, height, width, inputs], so the two inputs alternate:
    // 0, 2, 4, 6 belong to the first and 1, 3, 5, 7 to the second. The network wants each input as
    // a whole.
    EXPECT_THAT(read("mid_block.resnets.0.conv1.weight", {1, 2, 2, 2}), ElementsAre(0, 2, 4, 6, 1, 3, 5, 7));
    const std::string published = "mid_block.attentions.0.transformer_blocks.3.";
    // One published tensor is made of two stored ones: linear1 with 0, 1 and linear2 with 5, 6
    // follow each other along the first axis.
    EXPECT_THAT(read(published + "ff.net.0.proj.weight", {2, 2, 1, 1}), ElementsAre(0, 1, 5, 6));
    EXPECT_THAT(read(published + "ff.net.2.bias", {2}), ElementsAre(0, 1));
    EXPECT_THAT(read(published + "attn1.to_q.weight", {1, 1, 1, 1}), ElementsAre(7));
    EXPECT_THAT(read(published + "attn2.to_out.0.bias", {1}), ElementsAre(8));
    EXPECT_THAT(read("up_blocks.1.resnets.0.conv_shortcut.weight", {1, 2, 1, 1}), ElementsAre(0, 1));
    EXPECT_THAT(read("up_blocks.1.upsamplers.0.conv.bias", {1}), ElementsAre(9));
    EXPECT_THAT(read("post_quant_conv.bias", {1}), ElementsAre(10));

    // The names of a text model, which lack the "text_model." prefix in the file. Writing to the
    // same path replaces the first file.
    writeSafetensors(path, {counting("layers.2.attention.key_proj.bias", {1}, 1),
                            counting("layers.2.linear1.bias", {1}, 2),
                            counting("token_embedding.weight", {1, 1}, 3),
                            counting("final_layer_norm.bias", {1}, 4)});
    EXPECT_THAT(read("text_model.encoder.layers.2.self_attn.k_proj.bias", {1}), ElementsAre(1));
    EXPECT_THAT(read("text_model.encoder.layers.2.mlp.fc1.bias", {1}), ElementsAre(2));
    EXPECT_THAT(read("text_model.embeddings.token_embedding.weight", {1, 1}), ElementsAre(3));
    EXPECT_THAT(read("text_model.final_layer_norm.bias", {1}), ElementsAre(4));
}

TEST_F(ParameterFiles, MustHoldWhatTheNetworkNeeds)
{
    writeSafetensors(path, {counting("conv_in.weight", {2, 3, 3, 3}), counting("extra", {1})});
    EXPECT_THAT(failure("conv_in.bias", {2}), HasSubstr("no tensor \"conv_in.bias\""));
    // The name exists, but 54 numbers are stored and the shape asks for 72.
    EXPECT_THAT(failure("conv_in.weight", {2, 4, 3, 3}), HasSubstr("\"conv_in.weight\" has the shape"));
    // A separate file object, as the ones opened by failure() keep their own account of what was
    // asked for. Once "conv_in.weight" is taken, only "extra" is left.
    ParameterFile file(path);
    ProgramBuilder program;
    file.parametersOf(program)("conv_in.weight", {2, 3, 3, 3});
    EXPECT_THAT(file.unused(), ElementsAre("extra"));
}

} // namespace tindrel::compute
