/*
 * Tests the emphasis parser, the merge table and the tokenizer, mostly by comparing token texts.
 * Merge tables and vocabularies are written to a file in a temporary folder and read back, so
 * reading them is tested as well. The tokens helper builds a tokenizer from a merge table and
 * removes the frame, which leaves each test with the tokens of its own words.
 */
#include "compute/tokenizer/bpe_tokenizer.h"

#include "compute/error.h"
#include "compute/tokenizer/weighted_text.h"

#include <fstream>
#include <gmock/gmock.h>

namespace tindrel::compute
{

namespace
{

using testing::ElementsAre;

// Gives each test an empty folder that is removed afterwards. Calls of write share one file name,
// so a file must be read before the next call replaces it.
class BPETokenizerTest : public testing::Test
{
protected:
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "bpe_tokenizer_test";

    void SetUp() override { std::filesystem::create_directories(folder); }
    void TearDown() override { std::filesystem::remove_all(folder); }

    std::filesystem::path write(const std::string &text) const
    {
        // The temporary stream closes at the end of the statement, so the text is on disk before
        // the path is returned.
        std::ofstream(folder / "file") << text;
        return folder / "file";
    }

    // The tokens between the frame.
    std::vector<std::string> tokens(const std::string &prompt, const std::string &merges,
                                    Vocabulary added = {}) const
    {
        // The vocabulary is empty because only the texts are compared, not the ids.
        const BPETokenizer tokenizer(BytePairs::fromFile(write(merges)), {}, std::move(added));
        std::vector<std::string> texts = tokenizer.tokenize(prompt).texts;
        EXPECT_EQ(texts.front(), "<|startoftext|>");
        EXPECT_EQ(texts.back(), "<|endoftext|>");
        // No minimum count was asked for, so there is no padding and the end token is last.
        return {texts.begin() + 1, texts.end() - 1};
    }
};

} // namespace

TEST(WeightedText, ReadsEmphasis)
{
    struct Case {
        std::string prompt;
        std::vector<WeightedText> texts;
    };
    // Weights are compared exactly, so the expected ones are products of the same floats that the
    // parser multiplies. "1.2.3" has the form of a weight but is no number and counts as 1, while
    // "x" hasn't, so its colon stays text and the bracket counts as usual.
    const std::vector<Case> cases{
        {"", {{"", 1}}},
        {"a (b) c", {{"a ", 1}, {"b", 1.1F}, {" c", 1}}},
        {"((b))", {{"b", 1.1F * 1.1F}}},
        {"[b]", {{"b", 0.9090909F}}},
        {"(b:1.5)", {{"b", 1.5F}}},
        {"(a [b]:2)", {{"a ", 2}, {"b", 0.9090909F * 2}}},
        {"(b:1.2.3)", {{"b", 1}}},
        {"(b:x)", {{"b:x", 1.1F}}},
        {"(b", {{"b", 1.1F}}},
        {"b)", {{"b)", 1}}},
        {"b:1.5)", {{"b:1.5)", 1}}},
        {R"(\(b\) \x)", {{"(b) x", 1}}},
    };
    for (const Case &test : cases)
        EXPECT_EQ(parseWeightedText(test.prompt), test.texts) << test.prompt;
}

TEST_F(BPETokenizerTest, JoinsPairsInTheirOrder)
{
    // In "abc", "b c</w>" stands before "a b" and joins first, which leaves "a" without a partner.
    // In "abca" the c doesn't end the word, so "a b" joins and "ab c</w>" doesn't apply.
    const std::string merges = "#version\nb c</w>\na b\nab c</w>\nl l\n";
    EXPECT_THAT(tokens("abc", merges), ElementsAre("a", "bc</w>"));
    EXPECT_THAT(tokens("abca", merges), ElementsAre("ab", "c", "a</w>"));
    EXPECT_THAT(tokens("lllx", merges), ElementsAre("ll", "l", "x</w>"));
    EXPECT_THAT(tokens("a b", merges), ElementsAre("a</w>", "b</w>"));
}

TEST_F(BPETokenizerTest, SplitsPromptsIntoWords)
{
    EXPECT_THAT(tokens(" It's  42!? ", "i t</w>\n' s</w>\n! ?</w>\n"),
                ElementsAre("it</w>", "'s</w>", "4</w>", "2</w>", "!?</w>"));
    // White space alone holds no words, so only the frame is left.
    EXPECT_THAT(tokens(" \n ", ""), ElementsAre());
}

// Expected by hand: É is lower-cased to é, whose bytes C3 A9 are written Ã and ©.
TEST_F(BPETokenizerTest, KeepsTheBytesOfAccentedWords)
{
    EXPECT_THAT(tokens("É", "Ã ©</w>\n"), ElementsAre("Ã©</w>"));
    EXPECT_EQ(tokens("cafe\u0301", ""), tokens("café", "")); // a letter and its mark
    // Ж is lower-cased to ж, whose bytes D0 B6 stay apart as the merge table is empty.
    EXPECT_THAT(tokens("Ж", ""), ElementsAre("Ð", "¶</w>"));
}

TEST_F(BPETokenizerTest, LeavesAddedTokensAsTheyStand)
{
    // "<Sea*>_10" isn't brought along, as followers have one digit. "<sea*>" differs in case, so
    // it is split like ordinary text, with "*>" as one word of two symbols.
    const Vocabulary added{{"<Sea*>", 7}, {"<Sea*>_1", 8}, {"<Sea*>_2", 9}, {"<Sea*>_10", 10}};
    EXPECT_THAT(tokens("A <Sea*> <sea*>", "s e\n", added),
                ElementsAre("a</w>", "<Sea*>", "<Sea*>_1", "<Sea*>_2", "<</w>", "se", "a</w>", "*", "></w>"));
}

TEST_F(BPETokenizerTest, PadsShortPromptsAndKnowsItsTokens)
{
    // "b</w>" is in neither vocabulary and gets 2, the id of the end token. The five tokens are
    // then padded to seven with "!", whose id is 0.
    const Vocabulary vocabulary{{"<|startoftext|>", 1}, {"<|endoftext|>", 2}, {"a</w>", 3}, {"!", 0}};
    const BPETokenizer tokenizer({}, vocabulary, {{"<sea>", 4}});
    const BPETokenizer::Tokens tokens = tokenizer.tokenize("(a) <sea> b", 7);
    EXPECT_THAT(tokens.ids, ElementsAre(1, 3, 4, 2, 2, 0, 0));
    EXPECT_THAT(tokens.weights, ElementsAre(1, 1.1F, 1, 1, 1, 1, 1));
    EXPECT_EQ(tokenizer.knownTokenID("<sea>"), 4);
    EXPECT_EQ(tokenizer.knownTokenID("b</w>"), std::nullopt);
    EXPECT_EQ(tokenizer.tokenForID(4), "<sea>");
    EXPECT_EQ(tokenizer.tokenForID(5), std::nullopt);
    EXPECT_EQ(BPETokenizer::decode({"<|startoftext|>", "a</w>", "b", "c</w>", "<|endoftext|>"}), "a bc ");
}

TEST_F(BPETokenizerTest, NamesWhatIsWrongWithItsFiles)
{
    try {
        BytePairs::fromFile(write("#version\na b\n\na b c\n"));
        FAIL();
    } catch (const ModelError &error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("Line 4 of"));
    }
    EXPECT_THROW(BytePairs::fromFile(folder / "missing"), ModelError);
    // No JSON at all, an array, an id that is a string, and a number too large for an int.
    for (const char *text : {"", "[1]", R"({"a": "b"})", R"({"a": 1e99})"})
        EXPECT_THROW(readVocabulary(write(text)), ModelError) << text;
}

} // namespace tindrel::compute
