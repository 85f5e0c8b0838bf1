/*
 * Tests a language model from its folder to its answer, on a small model that the fixture writes
 * to disk for each of its tests and removes afterwards. The tests generate with fixed seeds, spoil
 * the files to see which error comes, and read the scaling of positions from rewritten
 * configurations. The sampler is tested alone, on four scores.
 */
#include "compute/language/language_model.h"

#include "compute/error.h"
#include "compute/language/memory_use.h"
#include "sample-model/decoder_writer.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace tindrel;
using namespace tindrel::compute;

namespace
{

struct LanguageModelTest : testing::Test {
    LanguageModelTest()
    {
        writeDecoder(folder, {}, 1);
        std::ofstream(folder / "tokenizer.json")
            << R"({"model": {"type": "BPE", "vocab": {"a": 0, "b": 1}, "merges": []}})";
    }
    ~LanguageModelTest() override { std::filesystem::remove_all(folder); }

    // A check that passes gives an empty text. An exception other than ModelError goes through and
    // fails the test.
    std::string errorOfCheck() const
    {
        try {
            LanguageModel::check(folder);
        } catch (const ModelError &error) {
            return error.what();
        }
        return {};
    }

    std::filesystem::path folder = std::filesystem::temp_directory_path() / "language_model_test";
};

TEST_F(LanguageModelTest, AnswersUntilItIsStopped)
{
    // Taken before the model exists and compared again after the inner block has ended its life,
    // so that memory it doesn't give back shows.
    const MemoryUse before = MemoryUse::now();
    {
        LanguageModel model(folder);
        // With a count of 150, the handler still says yes to 149 tokens and no to 150, so the
        // answer has exactly that many.
        const auto stopAfter = [](size_t count) {
            return [count](std::span<const int> tokens) { return tokens.size() < count; };
        };
        const GenerateParameters parameters{.temperature = 0.9F, .repetitionPenalty = 1.1F};
        const auto first = model.generate({0, 1}, parameters, 7, {}, stopAfter(150));
        EXPECT_EQ(first.tokens.size(), 150);
        EXPECT_GT(first.tokensPerSecond(), 0);
        EXPECT_EQ(model.generate({0, 1}, parameters, 7, {}, stopAfter(150)).tokens, first.tokens);
        EXPECT_NE(model.generate({0, 1}, parameters, 8, {}, stopAfter(150)).tokens, first.tokens);
        EXPECT_EQ(model.generate({0, 1}, parameters, 7, {}, stopAfter(1)).tokensPerSecond(), 0);
        EXPECT_GT(MemoryUse::now().activeMemory, before.activeMemory);
        EXPECT_GT(MemoryUse::now().cacheMemory, before.cacheMemory);
    }
    EXPECT_EQ(MemoryUse::now().activeMemory, before.activeMemory);
    EXPECT_EQ(MemoryUse::now().cacheMemory, before.cacheMemory);
}

TEST_F(LanguageModelTest, SaysWhatIsMissing)
{
    EXPECT_EQ(errorOfCheck(), "");
    // One layer of weights against a description with two: layer 1, counted from 0, is missing.
    writeDecoder(folder, {.layers = 1}, 1);
    std::ofstream(folder / "config.json")
        << R"({"num_hidden_layers": 2, "hidden_size": 128, "intermediate_size": 192, "num_attention_heads": 4,
               "vocab_size": 100})";
    EXPECT_THAT(errorOfCheck(), testing::HasSubstr("\"model.layers.1.input_layernorm.weight\" are missing"));
    std::filesystem::resize_file(folder / "model.safetensors", 1000);
    EXPECT_THAT(errorOfCheck(), testing::HasSubstr("model.safetensors"));
}

TEST_F(LanguageModelTest, FollowsBothNamesOfLongerTexts)
{
    const auto scaleOf = [&](const std::string &scaling) {
        std::ofstream(folder / "config.json")
            << R"({"num_hidden_layers": 2, "hidden_size": 128, "intermediate_size": 192, "num_attention_heads": 4,
                   "vocab_size": 100, "rope_scaling": )"
            << scaling << "}";
        return DecoderConfiguration::fromFile(folder / "config.json").turnScale;
    };
    EXPECT_EQ(scaleOf("null"), 1);
    EXPECT_EQ(scaleOf(R"({"rope_type": "default"})"), 1);
    // A factor of 4 becomes 1 / 4, under either name and written with or without a fraction.
    EXPECT_EQ(scaleOf(R"({"type": "linear", "factor": 4.0})"), 0.25);
    EXPECT_EQ(scaleOf(R"({"rope_type": "linear", "factor": 4})"), 0.25);
    for (const char *unknown :
         {R"({"rope_type": "llama3", "factor": 8.0})", R"({"type": "yarn", "factor": 2})",
          R"({"rope_type": "linear", "factor": 0})"})
        EXPECT_THROW(scaleOf(unknown), ModelError) << unknown;
}

TEST(TokenSampler, ChoosesAmongTheLikeliest)
{
    const std::vector<float> scores{0, 3, 2.9F, -5};
    TokenSampler certain({.temperature = 0}, 1);
    EXPECT_EQ(certain.choose(scores, {}), 1);
    // Token 1 has been used: 3 / 1.1 is about 2.73, less than the 2.9 of token 2.
    TokenSampler penalized({.temperature = 0, .repetitionPenalty = 1.1F}, 1);
    EXPECT_EQ(penalized.choose(scores, std::vector{1}), 2);
    // e^3 is 20.1 and e^2.9 is 18.2, of 39.3 in all. Token 1 alone has 0.51, so token 2 is needed
    // to reach 0.6. Between the two, token 1 gets 20.1 / 38.3, or about 525 of 1000.
    TokenSampler few({.temperature = 1, .topP = 0.6F}, 1);
    int counts[4] = {};
    for (int i = 0; i < 1000; i++)
        counts[few.choose(scores, {})]++;
    EXPECT_EQ(counts[0] + counts[3], 0);
    EXPECT_NEAR(counts[1], 525, 60);
}

} // namespace
