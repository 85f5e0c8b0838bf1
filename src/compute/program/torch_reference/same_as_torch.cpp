#include "compute/program/loaded_program.h"
#include "compute/program/small_program.h"
#include "compute/program/torch_reference/torch_functions.h"
#include "compute/program/torch_reference/torch_unet.h"
#include "compute/tensor_math.h"
#include "sample-model/program_writer.h"
#include "unet-model/unet_writer.h"

#include <cmath>
#include <random>
#include <set>

using namespace tindrel;
using namespace tindrel::compute;
using torch::Numbers;
using Written = ProgramWriter::Value;

namespace
{

// Writes a program for some inputs and compares what it computes with what Torch computes.
class SameAsTorch : public testing::Test
{
protected:
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() /
        (std::string("same_as_torch_") + testing::UnitTest::GetInstance()->current_test_info()->name() +
         ".mlmodelc");

    void TearDown() override { std::filesystem::remove_all(folder); }

    // Returns the operations that were left after similar ones were joined.
    std::set<std::string>
    check(const std::map<std::string, Numbers> &inputs, const Numbers &expected,
          const std::function<Written(ProgramWriter &, std::map<std::string, Written> &)> &write,
          const std::string &type = "fp32", float tolerance = 2e-5F)
    {
        ProgramWriter program(folder);
        std::map<std::string, Written> values;
        NamedTensors tensors;
        std::vector<Sizes> shapes;
        for (const auto &[name, numbers] : inputs) {
            values[name] = program.input(name, numbers.shape, type);
            tensors[name] = {numbers.shape, numbers.values};
            shapes.push_back(numbers.shape);
        }
        program.output("result", write(program, values));
        program.finish();
        const ModelOptions options{.reducedPrecision = type == "fp16"};
        expectNear(Model(folder, options).predict(tensors).at("result"), {expected.shape, expected.values},
                   tolerance);
        LoadedProgram loaded(compiledModel(folder), options);
        std::set<std::string> operations;
        for (const auto &step : loaded.planFor(shapes).steps())
            operations.insert(step->operation);
        return operations;
    }
};

std::vector<int32_t> toInts(const std::vector<int64_t> &numbers)
{
    return {numbers.begin(), numbers.end()};
}

struct Convolutions : SameAsTorch {
    struct Case {
        std::vector<int64_t> x, weight;
        torch::Convolution how;
    };

    void check(const Case &c, const std::string &type = "fp32")
    {
        const Numbers x = torch::normals(c.x, 1), weight = torch::normals(c.weight, 2);
        const Numbers bias = torch::normals({c.weight[0]}, 3);
        const Numbers expected = torch::convolve(x, weight, bias, c.how);
        std::vector<int32_t> padding;
        for (int64_t pad : c.how.padding)
            padding.insert(padding.end(), 2, int32_t(pad));
        const auto products = double(elementCount(c.weight) / c.weight[0]); // in each sum
        SameAsTorch::check(
            {{"x", x}}, expected,
            [&](ProgramWriter &program, auto &values) {
                return program.operation("conv",
                                         {{"bias", program.weight(bias.values, bias.shape)},
                                          {"dilations", toInts(c.how.dilations)},
                                          {"groups", int32_t(c.how.groups)},
                                          {"pad", padding},
                                          {"pad_type", std::string("custom")},
                                          {"strides", toInts(c.how.strides)},
                                          {"weight", program.weight(weight.values, weight.shape)},
                                          {"x", values.at("x")}},
                                         expected.shape);
            },
            type, float(std::sqrt(products) * (type == "fp16" ? 0.03 : 1e-5)));
    }
};

TEST_F(Convolutions, OfAllDimensions)
{
    for (const Case &c : {Case{{2, 16, 9, 7}, {32, 16, 3, 3}, {{1, 1}, {1, 1}, {1, 1}}},
                          Case{{1, 16, 9, 7}, {8, 16, 3, 3}, {{2, 2}, {1, 1}, {1, 1}}},
                          Case{{1, 6, 9, 8}, {9, 2, 3, 2}, {{1, 2}, {0, 1}, {2, 1}, 3}},
                          Case{{2, 8, 5, 5}, {8, 1, 5, 5}, {{1, 1}, {2, 2}, {1, 1}, 8}},
                          Case{{2, 20, 1, 33}, {70, 20, 1, 1}, {{1, 1}, {0, 0}, {1, 1}}},
                          Case{{2, 5, 17}, {7, 5, 4}, {{3}, {2}, {1}}},
                          Case{{1, 3, 4, 5, 6}, {5, 3, 2, 3, 3}, {{1, 1, 1}, {0, 1, 1}, {1, 1, 1}}}})
        check(c);
}

// For each form the products' library chooses a layout of its own, in which the weights are packed.
TEST_F(Convolutions, OfAnyForm)
{
    std::mt19937 random(1);
    const auto oneOf = [&](std::initializer_list<int64_t> values) {
        return values.begin()[random() % values.size()];
    };
    for (int i = 0; i < 100; i++) {
        const int64_t groups = oneOf({1, 1, 1, 2, 3, 16}), from = oneOf({1, 3, 16, 40, 64});
        const int64_t to = oneOf({1, 4, 32, 48, 96, 144, 160, 192, 240, 320, 384});
        const int64_t kernel = oneOf({1, 3, 4}), size = kernel + int64_t(random() % 16);
        const Case form{{oneOf({1, 2}), groups * from, size, size},
                        {groups * to, from, kernel, kernel},
                        {{oneOf({1, 2, 4}), 1}, {kernel / 2, kernel / 2}, {1, 1}, groups}};
        SCOPED_TRACE(describe(form.x) + " by " + describe(form.weight));
        check(form, oneOf({0, 1}) ? "fp16" : "fp32");
    }
}

Written mean(ProgramWriter &program, const Written &x, const std::vector<int32_t> &axes)
{
    ProgramWriter::Shape shape = x.shape;
    for (int32_t axis : axes)
        shape[size_t(axis)] = 1;
    return program.operation("reduce_mean", {{"axes", axes}, {"keep_dims", true}, {"x", x}}, shape, x.type);
}

TEST_F(SameAsTorch, GroupNormsWithWhatLiesAroundThem)
{
    const Numbers x = torch::normals({2, 24, 5, 7}, 1), row = torch::normals({2, 24, 1, 1}, 2);
    const Numbers gamma = torch::normals({24}, 3), beta = torch::normals({24}, 4);
    const Numbers expected = torch::silu(torch::groupNorm(torch::add(x, row), 8, gamma, beta, 1e-3));
    const auto operations =
        check({{"row", row}, {"x", x}}, expected, [&](ProgramWriter &program, auto &values) {
            const Written sum = program.binary("add", values.at("row"), values.at("x"));
            const Written grouped = program.reshape(sum, {2, 8, 3, 5, 7});
            const Written centred = program.binary("sub", grouped, mean(program, grouped, {2, 3, 4}));
            const Written variance = mean(program, program.unary("square", centred), {2, 3, 4});
            const Written deviation = program.unary("sqrt", program.binary("add", variance, 1e-3F));
            const Written normed = program.reshape(program.binary("real_div", centred, deviation), sum.shape);
            const Written scaled = program.binary("mul", normed, program.weight(gamma.values, {1, 24, 1, 1}));
            const Written shifted = program.binary("add", scaled, program.weight(beta.values, {24, 1, 1}));
            return program.binary("mul", shifted, program.unary("sigmoid", shifted));
        });
    EXPECT_EQ(operations, (std::set<std::string>{"group_norm"}));
}

TEST_F(SameAsTorch, LayerNormsOverChannels)
{
    const Numbers x = torch::normals({2, 21, 1, 9}, 1);
    const Numbers gamma = torch::normals({21}, 2), beta = torch::normals({21}, 3);
    const Numbers rows = torch::layerNorm(torch::transpose(x, {0, 2, 3, 1}), gamma, beta, 1e-5);
    const auto operations =
        check({{"x", x}}, torch::transpose(rows, {0, 3, 1, 2}), [&](ProgramWriter &program, auto &values) {
            const Written &input = values.at("x");
            const Written centred = program.binary("sub", input, mean(program, input, {1}));
            const Written variance = mean(program, program.binary("mul", centred, centred), {1});
            const Written factor =
                program.operation("rsqrt", {{"epsilon", 1e-5F}, {"x", variance}}, variance.shape);
            const Written scaled = program.binary("mul", program.weight(gamma.values, {1, 21, 1, 1}),
                                                  program.binary("mul", centred, factor));
            return program.binary("add", scaled, program.weight(beta.values, {1, 21, 1, 1}));
        });
    EXPECT_EQ(operations, (std::set<std::string>{"row_norm"}));
}

// States are [batch, channels, 1, tokens], as [batch, heads, tokens, size] for Torch.
Numbers headsOf(const Numbers &states, int64_t heads)
{
    const int64_t size = states.shape[1] / heads;
    return torch::transpose({{states.shape[0], heads, size, states.shape[3]}, states.values}, {0, 1, 3, 2});
}

class AttentionSameAsTorch : public SameAsTorch, public testing::WithParamInterface<const char *>
{
};

TEST_P(AttentionSameAsTorch, WholeOrHeadByHead)
{
    const std::string type = GetParam();
    constexpr int64_t heads = 3;
    constexpr float scale = 0.3F;
    struct Case {
        int64_t size, queries, keys;
    };
    for (const Case &c : {Case{20, 70, 300}, Case{40, 33, 77}, Case{7, 5, 1}}) {
        const Numbers q = torch::normals({2, heads * c.size, 1, c.queries}, 1);
        const Numbers k = torch::normals({2, heads * c.size, 1, c.keys}, 2);
        const Numbers v = torch::normals({2, heads * c.size, 1, c.keys}, 3);
        const Numbers result = torch::attend(headsOf(q, heads), headsOf(k, heads), headsOf(v, heads), scale);
        const Numbers expected{q.shape, torch::transpose(result, {0, 1, 3, 2}).values};
        const std::map<std::string, Numbers> inputs{{"k", k}, {"q", q}, {"v", v}};
        const float tolerance = type == "fp32" ? 2e-5F : 0.03F;

        const auto whole = check(
            inputs, expected,
            [&](ProgramWriter &program, auto &values) {
                const auto split = [&](const Written &x) {
                    return program.reshape(x, {2, heads, c.size, x.shape[3]});
                };
                const auto product = [&](const Written &x, const Written &y, bool isTurned,
                                         const ProgramWriter::Shape &shape) {
                    return program.operation(
                        "matmul", {{"transpose_x", isTurned}, {"transpose_y", !isTurned}, {"x", x}, {"y", y}},
                        shape, type);
                };
                const Written scores = product(split(values.at("q")), split(values.at("k")), true,
                                               {2, heads, c.queries, c.keys});
                const Written weights =
                    program.operation("softmax", {{"axis", 3}, {"x", program.binary("mul", scores, scale)}},
                                      scores.shape, type);
                return program.reshape(
                    product(split(values.at("v")), weights, false, {2, heads, c.size, c.queries}), q.shape);
            },
            type, tolerance);
        EXPECT_TRUE(whole.contains("attention"));

        const auto byHead = check(
            inputs, expected,
            [&](ProgramWriter &program, auto &values) {
                const auto einsum = [&](const Written &x, const Written &y,
                                        const ProgramWriter::Shape &shape) {
                    return program.operation(
                        "einsum",
                        {{"equation", std::string("nchw,nwhu->nchu")}, {"values", std::vector{x, y}}}, shape,
                        type);
                };
                const Written turned = program.transpose(values.at("k"), {0, 3, 2, 1});
                std::vector<Written> results;
                for (int64_t first = 0; first < heads * c.size; first += c.size) {
                    const int64_t last = first + c.size;
                    const Written scores =
                        einsum(program.slice(turned, 3, first, last),
                               program.slice(values.at("q"), 1, first, last), {2, c.keys, 1, c.queries});
                    const Written weights = program.operation(
                        "softmax", {{"axis", 1}, {"x", program.binary("mul", scores, scale)}}, scores.shape,
                        type);
                    results.push_back(einsum(program.slice(values.at("v"), 1, first, last), weights,
                                             {2, c.size, 1, c.queries}));
                }
                return program.concat(results, 1);
            },
            type, tolerance);
        EXPECT_TRUE(byHead.contains("attention") && !byHead.contains("concat"));
    }
}

INSTANTIATE_TEST_SUITE_P(, AttentionSameAsTorch, testing::Values("fp32", "fp16"));

// a × gelu(b) + x, where a and b are halves of one layer
TEST_F(SameAsTorch, GatedLayers)
{
    const Numbers x = torch::normals({2, 16, 1, 9}, 1), weight = torch::normals({32, 16, 1, 1}, 2),
                  bias = torch::normals({32}, 3);
    const Numbers both = torch::convolve(x, weight, bias, {{1, 1}, {0, 0}, {1, 1}});
    const Numbers gate = torch::gelu(torch::slice(both, 1, 16, 32));
    const Numbers expected = torch::add(torch::multiply(torch::slice(both, 1, 0, 16), gate), x);
    const auto operations = check(
        {{"x", x}}, expected,
        [&](ProgramWriter &program, auto &values) {
            const Written layer = program.operation("conv",
                                                    {{"bias", program.weight(bias.values, {32})},
                                                     {"weight", program.weight(weight.values, weight.shape)},
                                                     {"x", values.at("x")}},
                                                    both.shape);
            const std::vector<Written> halves = program.operation(
                "split", {{"axis", 1}, {"num_splits", 2}, {"x", layer}}, std::vector{x.shape, x.shape});
            const Written gate =
                program.operation("gelu", {{"mode", std::string("EXACT")}, {"x", halves[1]}}, x.shape);
            return program.binary("add", program.binary("mul", halves[0], gate), values.at("x"));
        },
        "fp32", 1e-4F);
    EXPECT_EQ(operations, (std::set<std::string>{"linear"}));
}

TEST_F(SameAsTorch, ConvolutionsWithWhatFollows)
{
    const Numbers x = torch::normals({2, 16, 5, 6}, 1), weight = torch::normals({16, 16, 3, 3}, 2);
    const Numbers bias = torch::normals({16}, 3);
    const Numbers convolved = torch::convolve(x, weight, bias, {{1, 1}, {1, 1}, {1, 1}});
    const auto write = [&](ProgramWriter &program, auto &values) {
        const Written convolution =
            program.operation("conv",
                              {{"bias", program.weight(bias.values, {16})},
                               {"pad", std::vector<int32_t>{1, 1, 1, 1}},
                               {"pad_type", std::string("custom")},
                               {"weight", program.weight(weight.values, weight.shape)},
                               {"x", values.at("x")}},
                              x.shape);
        const Written same = program.binary("real_div", program.unary("silu", convolution), 1.0F);
        return program.binary("add", values.at("x"), same);
    };
    const auto operations = check({{"x", x}}, torch::add(torch::silu(convolved), x), write, "fp32", 1e-4F);
    EXPECT_EQ(operations, (std::set<std::string>{"conv"}));
}

// In bfloat16 the slice is copied first, so it lies differently then.
TEST_F(SameAsTorch, LayersOnPartsOfAValue)
{
    const Numbers x = torch::normals({1, 48, 1, 7}, 1), weight = torch::normals({8, 16, 1, 1}, 2);
    const Numbers bias = torch::normals({8}, 3), part = torch::slice(x, 1, 16, 32);
    const Numbers expected = torch::convolve(part, weight, bias, {{1, 1}, {0, 0}, {1, 1}});
    for (const auto &[type, tolerance] : {std::pair("fp32", 1e-4F), std::pair("fp16", 0.1F)})
        check(
            {{"x", x}}, expected,
            [&](ProgramWriter &program, auto &values) {
                return program.operation("conv",
                                         {{"bias", program.weight(bias.values, {8})},
                                          {"weight", program.weight(weight.values, weight.shape)},
                                          {"x", program.slice(values.at("x"), 1, 16, 32)}},
                                         expected.shape, type);
            },
            type, tolerance);
}

// Everything together: a small network in the structure and spelling of the archives.
TEST_F(SameAsTorch, WholeNetworks)
{
    UnetForm form{.channels = 32, .contextSize = 48, .height = 16, .width = 24, .type = "fp32"};
    const Numbers sample = torch::normals({2, 4, 16, 24}, 1), timesteps{{2}, {999, 20}};
    const Numbers context = torch::normals({2, 77, 48}, 2);
    const Numbers expected = torch::Unet(32).run(sample, timesteps, context);
    const Numbers turned = torch::transpose(context, {0, 2, 1});
    for (const bool hasSplitHeads : {false, true}) {
        form.hasSplitHeads = hasSplitHeads;
        writeUnet(folder, form);
        const NamedTensors result =
            Model(folder).predict({{"sample", {sample.shape, sample.values}},
                                   {"timestep", {timesteps.shape, timesteps.values}},
                                   {"encoder_hidden_states", {{2, 48, 1, 77}, turned.values}}});
        expectNear(result.at("noise_pred"), {expected.shape, expected.values}, 1e-4F);
    }
}

} // namespace
