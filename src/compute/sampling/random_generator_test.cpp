/*
 * Checks the generators against known words and normal numbers, and finds out how many words a
 * bulk draw uses by comparing the next word of two equally seeded generators.
 */
#include "compute/sampling/random_generator.h"

#include <gtest/gtest.h>

namespace tindrel::compute
{

namespace
{

void expectBegins(const std::vector<float> &values, const std::vector<float> &expected)
{
    // Stops here on a short result, so that the loop can't read past its end.
    ASSERT_GE(values.size(), expected.size());
    for (size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(values[i], expected[i], 1e-5) << "at " << i;
}

} // namespace

TEST(RandomGenerator, DrawsThePublishedWords)
{
    TorchRandomGenerator generator(5489);
    EXPECT_EQ(generator.nextUInt32(), 3499211612U);
    EXPECT_EQ(generator.nextUInt32(), 581869302U);
    EXPECT_EQ(generator.nextUInt32(), 3890346734U);
    // The same two words in both orders: Torch takes the first as the high half, NumPy as the low
    // half.
    EXPECT_EQ(TorchRandomGenerator(5489).nextUInt64(), 3499211612ULL << 32 | 581869302U);
    EXPECT_EQ(NumPyRandomGenerator(5489).nextUInt64(), 581869302ULL << 32 | 3499211612U);
}

// Expected values are Torch's and NumPy's own.
TEST(RandomGenerator, DrawsWhatTorchDraws)
{
    expectBegins(TorchRandomGenerator(0).normal({6}).values,
                 {1.540996F, -0.2934289F, -2.1787894F, 0.5684313F, -1.0845224F, -1.3985955F});
    // These 16384 numbers go through the block drawing, the six above through single pairs.
    expectBegins(TorchRandomGenerator(42).normal({1, 4, 64, 64}).values,
                 {1.9269153F, 1.4872841F, 0.9007172F, -2.1055214F});
}

TEST(RandomGenerator, DrawsTheLastBlockAgainWhereARestFillsNone)
{
    // 17 numbers cost one word each, then two words for each of the 16 drawn again.
    for (const auto &[count, words] : {std::pair(16, 16), std::pair(17, 17 + 32), std::pair(32, 32)}) {
        TorchRandomGenerator drawn(7), counted(7);
        drawn.gaussians(size_t(count));
        for (int i = 0; i < words; ++i)
            counted.nextUInt32();
        EXPECT_EQ(drawn.nextUInt32(), counted.nextUInt32()) << count;
    }
}

TEST(RandomGenerator, DrawsWhatNumPyDraws)
{
    expectBegins(NumPyRandomGenerator(0).normal({5}).values,
                 {1.7640523F, 0.4001572F, 0.978738F, 2.2408932F, 1.867558F});
    EXPECT_NEAR(NumPyRandomGenerator(0).nextNormal(10, 2), 10 + 2 * 1.7640523, 1e-6);
}

TEST(RandomGenerator, GivesEachElementItsOwnMeanAndDeviation)
{
    // The same seed gives both tensors the same underlying numbers, so a deviation of 0 must leave
    // the bare mean.
    const Tensor plain = TorchRandomGenerator(7).normal({2});
    const Tensor drawn = TorchRandomGenerator(7).normal(Tensor{{2}, {10, -10}}, Tensor{{2}, {0, 2}});
    EXPECT_FLOAT_EQ(drawn.values[0], 10);
    EXPECT_FLOAT_EQ(drawn.values[1], -10 + 2 * plain.values[1]);
}

} // namespace tindrel::compute
