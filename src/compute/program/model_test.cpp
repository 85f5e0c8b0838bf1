#include "compute/model.h"

#include "compute/mapped_file.h"
#include "compute/program/huge_memory.h"
#include "compute/program/little_memory.h"
#include "compute/program/small_program.h"
#include "sample-model/program_writer.h"

#include <gmock/gmock.h>
#include <numeric>
#include <sys/stat.h>

using namespace tindrel;
using namespace tindrel::compute;
using testing::HasSubstr;

namespace
{

constexpr const char *oneInput = "tensor<fp32, [2, 2]> x";

std::string errorOf(const std::function<void()> &action)
{
    try {
        action();
    } catch (const ModelError &error) {
        return error.what();
    }
    return "no error";
}

TEST(ModelTest, ReadsBothSpellingsOfConstants)
{
    const SmallProgram program(oneInput, R"(
        tensor<fp32, []> two = const()[name = tensor<string, []>("two"), val = tensor<fp32, []>(0x1p+1)];
        fp32 one = const()[name = string("one"), val = fp32(1)];
        tensor<fp32, [2, 2]> product = mul(x = x, y = two)[name = tensor<string, []>("product")];
        tensor<fp32, [2, 2]> result = add(x = product, y = one)[name = tensor<string, []>("result")];)");
    EXPECT_EQ(program.run({{"x", {{2, 2}, {1, 2, 3, 4}}}, {"unknown", {{1}, {1}}}}),
              (Tensor{{2, 2}, {3, 5, 7, 9}}));
}

TEST(ModelTest, ExpandsCompressedConstants)
{
    const std::pair<const char *, std::vector<float>> examples[] = {
        {"constexpr_lut_to_dense(indices = tensor<uint1, [2, 2]>([0, 1, 1, 0]), lut = tensor<fp16, [2, 1, 2, "
         "1]>([1, 2, 3, 4]))",
         {1, 2, 4, 3}},
        {"constexpr_affine_dequantize()[axis = int32(1), quantized_data = tensor<uint8, [2, 2]>([10, 20, 30, "
         "40]), "
         "scale = tensor<fp16, [2]>([0x1p-1, 2]), zero_point = uint8(10)]",
         {0, 20, 10, 60}},
        {"constexpr_blockwise_shift_scale(data = tensor<int4, [2, 2]>([-8, 7, 1, 2]), scale = tensor<fp16, "
         "[2, 1]>([1, 10]))",
         {-8, 7, 10, 20}},
        {"constexpr_sparse_to_dense(mask = tensor<uint1, [2, 2]>([1, 0, 0, 1]), nonzero_data = tensor<fp16, "
         "[2]>([5, 6]))",
         {5, 0, 0, 6}},
    };
    for (const auto &[constant, values] : examples) {
        SCOPED_TRACE(constant);
        const SmallProgram program(oneInput, std::string("tensor<fp32, [2, 2]> weight = ") + constant +
                                                 ";\ntensor<fp32, [2, 2]> result = add(x = x, y = weight);");
        EXPECT_EQ(program.run({{"x", {{2, 2}, {0, 0, 0, 0}}}}), (Tensor{{2, 2}, values}));
    }
}

// Six bits for each index, one after another.
TEST(ModelTest, ExpandsPackedPalettes)
{
    const SmallProgram place("", "");
    std::vector<uint8_t> indices(3 * 65);
    std::vector<float> table(64), expected;
    std::iota(table.begin(), table.end(), -20.0F);
    for (size_t i = 0; i < indices.size(); i++) {
        indices[i] = uint8_t(i * 7 % 64);
        expected.push_back(table[indices[i]]);
    }
    ProgramWriter writer(place.folder());
    const auto x = writer.input("x", {1, 3}, "fp16");
    writer.output("y", writer.matmul(x, writer.palette(indices, table, {3, 65})));
    writer.finish();
    expected.resize(65); // the first row
    EXPECT_EQ(place.run({{"x", {{1, 3}, {1, 0, 0}}}}), (Tensor{{1, 65}, expected}));
}

TEST(ModelTest, FollowsTheSizeOfFlexibleInputs)
{
    const SmallProgram program("tensor<fp32, [1, 2, ?, ?]> x", R"(
        tensor<int32, [4]> size = shape(x = x);
        tensor<int32, [2]> part = slice_by_index(begin = tensor<int32, [1]>([0]), end = tensor<int32, [1]>([2]), x = size);
        tensor<int32, [3]> wanted = concat(axis = int32(0), interleave = bool(false), values = (part, tensor<int32, [1]>([-1])));
        tensor<fp32, [1, 2, ?]> result = reshape(shape = wanted, x = x);)");
    Model model(program.folder());
    for (const int64_t size : {3, 5, 3}) {
        const Tensor x{{1, 2, size, 2}, std::vector<float>(size_t(4 * size), 1.5F)};
        EXPECT_EQ(model.predict({{"x", x}}).at("result"), (Tensor{{1, 2, 2 * size}, x.values}));
    }
}

TEST(ModelTest, FitsTheGuidanceEmbedding)
{
    const SmallProgram program("tensor<fp32, [2, 2, 1, 1]> timestep_cond",
                               "tensor<fp32, [2, 2, 1, 1]> result = identity(x = timestep_cond);");
    EXPECT_EQ(program.run({{"timestep_cond", {{1, 2}, {1, 2}}}}), (Tensor{{2, 2, 1, 1}, {1, 2, 1, 2}}));
}

TEST(ModelTest, LoadsWhenItIsNeeded)
{
    const SmallProgram program(oneInput, "tensor<fp32, [2, 2]> result = identity(x = x);");
    Model model(program.folder());
    EXPECT_EQ(model.inputs().front().shape, (Shape{2, 2}));
    EXPECT_FALSE(model.isLoaded());
    model.predict({{"x", {{2, 2}, {1, 2, 3, 4}}}});
    EXPECT_TRUE(model.isLoaded());
    model.unload();
    EXPECT_FALSE(model.isLoaded());
}

// Some convolutions have no fast implementation, and can't add while they write.
TEST(ModelTest, AddsToEveryConvolution)
{
    const SmallProgram program("tensor<fp32, [1, 1, 2, 2]> x, tensor<fp32, [1, 1, 4, 4]> a", R"(
        tensor<fp32, [1, 1, 4, 4]> c = conv(x = x, weight = tensor<fp32, [1, 1, 1, 1]>([0]),
            pad_type = string("custom"), pad = tensor<int32, [4]>([1, 1, 1, 1]));
        tensor<fp32, [1, 1, 4, 4]> result = add(x = c, y = a);)");
    Tensor a{{1, 1, 4, 4}, std::vector<float>(16)};
    std::iota(a.values.begin(), a.values.end(), 1.0F);
    EXPECT_EQ(program.run({{"x", {{1, 1, 2, 2}, {1, 2, 3, 4}}}, {"a", a}}).values, a.values);
}

// Before anything runs, with the file, the place in it, and what is wrong.
TEST(ModelTest, SaysWhatIsWrongWithAProgram)
{
    const std::pair<const char *, const char *> examples[] = {
        {"tensor<fp32, [2, 2]> result = conjure(x = x);", "not supported: conjure"},
        {"tensor<fp32, [2, 2]> result = add(x = x, y = z);",
         "line 4, add \"result\": there is no value \"z\""},
        {"tensor<fp32, [2, 2]> result = add(x = x, y = tensor<fp32, [3]>([1, 2, 3]));", "sizes 2 and 3"},
        {"tensor<fp32, [2, 3]> result = relu(x = x);", "[2 × 2], but the program says [2 × 3]"},
        {"tensor<fp32, [2, 2]> result = softmax(axis = int32(2), x = x);", "line 4, softmax"},
        {"tensor<fp32, [2, 2]> result = relu(x = x)", "line 5: \";\" is missing"},
        {"tensor<fp32, [2]> w = const()[val = tensor<fp32, [2]>([1])];\ntensor<fp32, [2, 2]> result = add(x "
         "= "
         "x, y = w);",
         "another number of values"},
        {"tensor<fp32, [2]> w = const()[val = tensor<fp32, [2]>(BLOBFILE(path = "
         "string(\"@model_path/../secret\"), offset = uint64(64)))];\n"
         "tensor<fp32, [2, 2]> result = add(x = x, y = w);",
         "outside the model's folder"},
        {"tensor<fp32, [2, 2]> result = add(x = x);", "the argument \"y\" is missing"},
        {"tensor<fp32, [2, 2]> result = mul(x = x, y = string(\"a\"));", "\"y\" should be a number"},
        {"tensor<int32, [2, 2]> result = matmul(x = x, y = x);", "should hold fractions"},
        {"tensor<fp32, [2, 0]> result = linear(weight = tensor<fp32, [0, 2]>([]), x = x);",
         "[2 × 0] would be empty"},
        {"tensor<fp32, [2]> row = reduce_sum(axes = tensor<int32, [1]>([0]), x = x);\n"
         "tensor<fp32, [2]> result = resize_bilinear(target_size_height = int32(1), target_size_width = "
         "int32(2), x = row);",
         "2 dimensions at least"},
    };
    for (const auto &[statements, message] : examples) {
        SCOPED_TRACE(statements);
        const SmallProgram program(oneInput, statements);
        const std::string error = errorOf([&] { Model(program.folder()).load(); });
        EXPECT_THAT(error, HasSubstr(message));
        EXPECT_THAT(error, HasSubstr((program.folder() / "model.mil").string()));
    }
}

TEST(ModelTest, KnowsWhatItTakesBeforeItReadsAnything)
{
    const SmallProgram program(oneInput, R"(
        tensor<fp32, [2, 100000000]> many = tile(reps = tensor<int32, [2]>([1, 50000000]), x = x);
        tensor<fp32, [2, 100000000]> result = relu(x = many);)");
    Model model(program.folder());
    EXPECT_GE(model.memoryToLoad(), 1'600'000'000U);

    const LittleMemory left(500'000'000);
    EXPECT_THAT(errorOf([&] { model.load(); }),
                testing::MatchesRegex("There is too little memory: 1\\.[12] GB more are needed\\..*"));
    EXPECT_FALSE(model.isLoaded());
}

// As "ulimit -v" leaves it.
TEST(ModelTest, AddressesThatAreShortAreNoFaultOfTheModel)
{
    const SmallProgram program(oneInput,
                               "tensor<fp32, [4]> result = reshape(shape = tensor<int32, [1]>([4]), x = x);");
    const std::filesystem::path weights = program.folder() / "weights" / "weight.bin";
    std::ofstream(weights) << "";
    std::filesystem::resize_file(weights, size_t(1) << 33);
    Model model(program.folder());
    const LittleMemory left(size_t(3) << 30, RLIMIT_AS); // enough for the tensor library
    EXPECT_THROW(model.load(), TooLittleMemory);
    EXPECT_THROW(MappedFile{weights}, TooLittleMemory);
}

// Large weights of 16 bits stay so, and are widened where they are used.
TEST(ModelTest, WeightsOf16BitsTakeHalfTheMemoryAndGiveTheSame)
{
    constexpr int64_t width = 500; // which the blocks of their layouts don't divide
    const Shape shape{1, width, 4, 4};
    const auto numbers = [](int64_t count) { // with few digits, so that both types hold them
        std::vector<float> result(static_cast<size_t>(count));
        for (size_t i = 0; i < result.size(); i++)
            result[i] = float(i * i % 61) / 64 - 0.5F;
        return result;
    };
    const SmallProgram place("", "");
    const auto modelOf = [&](const std::string &type) {
        ProgramWriter program(place.folder() / (type + ".mlmodelc"));
        auto x = program.input("x", shape);
        for (int layer = 0; layer < 4; layer++)
            x = program.convolution(x, program.weight(numbers(width * width * 9), {width, width, 3, 3}, type),
                                    1);
        program.output("y", x);
        program.finish();
        return Model(place.folder() / (type + ".mlmodelc"), {.reducedPrecision = false});
    };
    Model narrow = modelOf("fp16"), wide = modelOf("fp32");
    const size_t weights = 4 * 9 * width * width * sizeof(float);
    EXPECT_LT(narrow.memoryToLoad(), weights / 10 * 8); // half of it, and one layer that is widened
    EXPECT_GT(wide.memoryToLoad(), weights);
    const NamedTensors input{{"x", {shape, numbers(width * 16)}}};
    EXPECT_EQ(narrow.predict(input), wide.predict(input));
}

TEST(ModelTest, SaysWhatIsWrongWithAFolder)
{
    const SmallProgram place("", "");
    const auto &folder = place.folder();
    ProgramWriter writer(folder);
    const auto x = writer.input("x", {1, 4});
    writer.output("y", writer.matmul(x, writer.weight(std::vector<float>(64, 1), {4, 16})));
    writer.finish();
    EXPECT_THAT(errorOf([&] { place.run({}); }), HasSubstr("the input \"x\" is missing"));
    EXPECT_THAT(errorOf([&] { place.run({{"x", {{4}, {1, 2, 3, 4}}}}); }),
                HasSubstr("[4], but the model takes [1 × 4]"));

    const auto weights = folder / "weights" / "weight.bin";
    std::filesystem::resize_file(weights, 200);
    const std::string cut = errorOf([&] { Model(folder).load(); });
    EXPECT_THAT(cut, HasSubstr(weights.string()));
    EXPECT_THAT(cut, HasSubstr("fetch the model again"));
    std::filesystem::remove(weights);
    EXPECT_THAT(errorOf([&] { Model(folder).load(); }), HasSubstr("Download the model again"));
    mkfifo(weights.c_str(), 0600); // nobody ever writes to it
    EXPECT_THAT(errorOf([&] { Model(folder).load(); }), HasSubstr("cannot be read"));

    std::ofstream(folder / "metadata.json")
        << R"([{"inputSchema": [{"name": "x", "shape": "[1, 9223372036854775808]"}]}])";
    EXPECT_THAT(errorOf([&] { Model{folder}; }), HasSubstr("metadata.json: the size of \"x\" is too large"));
    std::filesystem::remove(folder / "metadata.json");

    std::filesystem::rename(folder / "model.mil", folder / "model.espresso.net");
    EXPECT_THAT(errorOf([&] { Model(folder).load(); }), HasSubstr("older kind of network"));
    EXPECT_THAT(errorOf([&] { Model(folder / "nothing"); }), HasSubstr("no such model folder"));
}

} // namespace
