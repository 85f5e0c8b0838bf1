/*
 * Checks encoding and decoding against a small vocabulary, written to a file for each test and
 * removed afterwards. The expected ids can be followed by hand from the description: characters,
 * two-step merges, three byte tokens, and added tokens with different flags.
 */
#include "compute/language/text_tokenizer.h"

#include "compute/error.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace tindrel::compute;
using testing::ElementsAre;

namespace
{

constexpr const char *description = R"({
  "added_tokens": [
    {"id": 0, "content": "<unk>", "special": true}, {"id": 1, "content": "<s>", "special": true},
    {"id": 20, "content": "<|user|>", "rstrip": true, "special": true},
    {"id": 21, "content": "sea", "single_word": true}],
  "normalizer": {"type": "Sequence", "normalizers": [{"type": "Prepend", "prepend": "▁"},
    {"type": "Replace", "pattern": {"String": " "}, "content": "▁"}]},
  "post_processor": {"type": "TemplateProcessing", "single": [{"SpecialToken": {"id": "<s>"}},
    {"Sequence": {"id": "A"}}]},
  "model": {"type": "BPE", "unk_token": "<unk>", "byte_fallback": true,
    "vocab": {"<unk>": 0, "<s>": 1, "<0xE2>": 2, "<0x98>": 3, "<0x80>": 4, "▁": 5, "a": 6, "b": 7, "c": 8,
      "ab": 9, "bc": 10, "▁ab": 11, "s": 12, "e": 13},
    "merges": ["b c", "a b", "▁ ab"]}})";

struct TextTokenizerTest : testing::Test {
    TextTokenizerTest() { std::ofstream(file) << description; }
    ~TextTokenizerTest() override { std::filesystem::remove(file); }

    std::filesystem::path file = std::filesystem::temp_directory_path() / "text_tokenizer_test.json";
};

TEST_F(TextTokenizerTest, JoinsPairsInTheirOrder)
{
    const TextTokenizer tokenizer(file);
    // "▁ab" is 5, 6, 7; "a b" makes 9, then "▁ ab" makes 11. The 1 comes from the post-processor.
    EXPECT_THAT(tokenizer.encode("ab"), ElementsAre(1, 11));
    EXPECT_THAT(tokenizer.encode("abc"), ElementsAre(1, 5, 6, 10)); // "b c" comes first
    EXPECT_THAT(tokenizer.encode("<s>ab ab"), ElementsAre(1, 11, 11));
    EXPECT_EQ(tokenizer.decode(tokenizer.encode("ab abc")), "ab abc");
}

TEST_F(TextTokenizerTest, KnowsAddedTokensByTheirFlags)
{
    const TextTokenizer tokenizer(file);
    EXPECT_THAT(tokenizer.encode("<s><|user|>\n ab"), ElementsAre(1, 20, 11)); // takes the blanks after it
    // "!" has no token, and neither has its byte, so it ends as the unknown 0 after the blank.
    EXPECT_THAT(tokenizer.encode("<s>sea!"), ElementsAre(1, 21, 5, 0));
    EXPECT_THAT(tokenizer.encode("<s>seas"), ElementsAre(1, 5, 12, 13, 6, 12)); // stands alone only
    // 1 and 20 are special and add nothing; 21 gives "sea", 5 the space.
    EXPECT_EQ(tokenizer.decode(std::vector{1, 20, 21, 5, 6}), "sea a");
}

TEST_F(TextTokenizerTest, TakesWhatWasTypedAsText)
{
    const TextTokenizer tokenizer(file);
    // The typed "<s>" falls apart into an unknown "<", "s" and an unknown ">", while the same text
    // before it is token 1. The line break goes with the first 20.
    EXPECT_THAT(tokenizer.encode("<s><|user|>\n", "<s>ab", "<|user|>"),
                ElementsAre(1, 20, 5, 0, 12, 0, 9, 20));
    EXPECT_THAT(tokenizer.encode("<s><|user|>", "\u3000 ab"), ElementsAre(1, 20, 11)); // a wide blank
}

TEST_F(TextTokenizerTest, HalfACharacterWaitsForItsRest)
{
    const TextTokenizer tokenizer(file);
    const std::vector<int> tokens = tokenizer.encode("<s>a☀");
    // The sun has no token and becomes its three bytes 0xE2, 0x98 and 0x80, the tokens 2, 3 and 4.
    EXPECT_THAT(tokens, ElementsAre(1, 5, 6, 2, 3, 4));
    const std::span all(tokens);
    EXPECT_EQ(tokenizer.decode(all.first(4), false), "a");
    EXPECT_EQ(tokenizer.decode(all.first(5), false), "a");
    EXPECT_EQ(tokenizer.decode(all, false), "a☀");
}

TEST_F(TextTokenizerTest, SaysWhatItCannotRead)
{
    std::ofstream(file) << R"({"model": {"type": "WordPiece"}})";
    EXPECT_THROW(TextTokenizer{file}, ModelError);
}

} // namespace
