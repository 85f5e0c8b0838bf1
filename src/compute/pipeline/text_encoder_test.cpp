/*
 * Runs the encoder on tiny models written to a folder, whose states repeat the token ids, so the
 * expected numbers show which token stands where. The tests cover the layout of the output,
 * weighting, cutting to six tokens and the search for tokenizer files.
 */
#include "compute/pipeline/text_encoder.h"

#include "compute/error.h"
#include "compute/pipeline/tiny_models.h"

#include <gmock/gmock.h>

namespace tindrel::compute
{

namespace
{

using testing::ElementsAre;
using TextEncoderTest = ModelFolderTest;

} // namespace

TEST_F(TextEncoderTest, GivesAStateForEachToken)
{
    TextEncoder encoder(writeTextEncoder());
    const TextEncoder::Encoding encoding = encoder.encode("b c");
    EXPECT_EQ(encoding.pooled, (Tensor{{1, 2}, {2, 2}}));
    // Six tokens with two values each: a 0 in front, then b as 2 and c as 3, then zeros up to the
    // full length.
    EXPECT_EQ(encoding.hidden, (Tensor{{1, 6, 2}, {0, 0, 2, 2, 3, 3, 0, 0, 0, 0, 0, 0}}));
}

TEST_F(TextEncoderTest, WeighsWordsAndKeepsTheMean)
{
    TextEncoder encoder(writeTextEncoder("TextEncoder", 1));
    // The sum of 1 and 3 stays 4: (1 + 2 · 3) · 4/7.
    EXPECT_THAT(encoder.encode("a (c:2)").hidden.values,
                ElementsAre(0, testing::FloatEq(4 / 7.0F), testing::FloatEq(24 / 7.0F), 0, 0, 0));
    EXPECT_THAT(encoder.encode("(x:2)").hidden.values, testing::Each(0)); // no mean to keep
}

TEST_F(TextEncoderTest, LeavesTokensWithoutWeightsAsTheyAre)
{
    TextEncoder encoder(writeTextEncoder("TextEncoder", 1));
    const std::vector<int> ids = encoder.tokenizer().tokenize("a c", encoder.maxInputLength()).ids;
    // Both paths must agree, because a missing list of weights and a list of ones each leave the
    // states untouched.
    EXPECT_EQ(encoder.encodeTokens(ids).hidden, encoder.encode("a c").hidden);
}

TEST_F(TextEncoderTest, CutsLongPrompts)
{
    TextEncoder encoder(writeTextEncoder("TextEncoder", 1));
    // std::clog writes to the standard error stream, so the capture has to start before encode()
    // prints.
    testing::internal::CaptureStderr();
    // The token in front takes one of six places, so the last c is lost; keepsEndToken is off, so
    // b stays at the end.
    EXPECT_THAT(encoder.encode("a b c a b c").hidden.values, ElementsAre(0, 1, 2, 3, 1, 2));
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Needed to truncate input 'a b c a b c' to 'a b c a b '\n");
}

TEST_F(TextEncoderTest, FindsItsTokenizerInsideTheModelOrBesideIt)
{
    const std::filesystem::path model = writeTextEncoder("TextEncoder", 1);
    // Once moved, the files can be found only inside the model.
    std::filesystem::rename(folder / "merges.txt", model / "merges.txt");
    std::filesystem::rename(folder / "vocab.json", model / "vocab.json");
    std::ofstream(model / "added_vocab.json") << R"({"<Sea>": 9})";
    EXPECT_THAT(TextEncoder(model).encode("a <Sea>").hidden.values, ElementsAre(0, 1, 9, 0, 0, 0));

    // vocab.json is still in the model, so merges.txt is looked for there too, and its absence
    // makes the constructor throw.
    std::filesystem::remove(model / "merges.txt");
    EXPECT_THROW(TextEncoder{model}, ModelError);
}

} // namespace tindrel::compute
