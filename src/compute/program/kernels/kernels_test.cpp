/*
 * Checks each set of kernels that runnableKernels() returns against plain reference loops. A test
 * makes its input from seeded random numbers or from bit patterns, calls the kernels through the
 * table that it gets as its parameter, and then works out the same results one number at a time.
 * Norms and attention are compared within 1e-5, with the sums that are sensitive to rounding done
 * in double; the widening of halves has to match exactly.
 */
#include "compute/program/kernels/kernels.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace tindrel::compute;

namespace
{

// The seed fixes the sequence, so each variant is tested with the same numbers and a failure can
// be repeated.
std::vector<float> someNumbers(int64_t count, unsigned seed)
{
    std::mt19937 random(seed);
    std::normal_distribution<float> normal;
    std::vector<float> result(size_t(count), 0.0F);
    std::ranges::generate(result, [&] { return normal(random); });
    return result;
}

// A failed ASSERT leaves only this helper, so it reports the first difference and the calling test
// goes on. The length comes from `expected`; `result` must be at least as long.
void expectNear(const std::vector<float> &result, const std::vector<float> &expected, float tolerance)
{
    for (size_t i = 0; i < expected.size(); i++)
        ASSERT_NEAR(result[i], expected[i], tolerance) << "at " << i;
}

// The kernels for other processors than this one give the same results, also for sizes that fill no register.
class KernelsTest : public testing::TestWithParam<const Kernels *>
{
protected:
    const Kernels &kernels = *GetParam();
};

TEST_P(KernelsTest, Norms)
{
    // 83 channels are 10 vectors of 8 or 5 of 16, with 3 left over. Rows start 90 apart, so the 7
    // numbers between them must not reach the results.
    constexpr int64_t rows = 5, channels = 83, step = 90;
    const std::vector<float> x = someNumbers(rows * step, 1), factors = someNumbers(channels, 2);
    const std::vector<float> offsets = someNumbers(channels, 3);

    // The sums start at 1 here and in the reference, so a kernel that overwrites them instead of
    // adding to them fails.
    std::vector<float> sums(channels, 1.0F), squares(channels), scaled(rows * channels),
        normed(rows * channels);
    kernels.sumChannels(x.data(), rows, step, channels, offsets.data(), sums.data(), squares.data());
    kernels.scaleChannels(x.data(), rows, step, channels, factors.data(), offsets.data(), true, scaled.data(),
                          channels, false);
    kernels.normalizeRows(x.data(), rows, step, channels, 1e-5F, factors.data(), offsets.data(),
                          normed.data(), channels, false);

    std::vector<float> expectedSums(channels, 1.0F), expectedSquares(channels), expectedScaled,
        expectedNormed;
    for (int64_t row = 0; row < rows; row++) {
        const float *numbers = x.data() + row * step;
        double mean = 0, variance = 0;
        for (int64_t i = 0; i < channels; i++)
            mean += double(numbers[i]) / channels;
        for (int64_t i = 0; i < channels; i++)
            variance += std::pow(double(numbers[i]) - mean, 2) / channels;
        for (size_t i = 0; i < channels; i++) {
            const float distance = numbers[i] - offsets[i];
            expectedSums[i] += distance;
            expectedSquares[i] += distance * distance;
            const float value = numbers[i] * factors[i] + offsets[i];
            expectedScaled.push_back(value / (1 + std::exp(-value)));
            // The variance is divided by the number of channels, not by one less, and 1e-5 is
            // added before the root.
            expectedNormed.push_back(
                float((double(numbers[i]) - mean) / std::sqrt(variance + 1e-5)) * factors[i] + offsets[i]);
        }
    }
    expectNear(sums, expectedSums, 1e-5F);
    expectNear(squares, expectedSquares, 1e-5F);
    expectNear(scaled, expectedScaled, 1e-5F);
    expectNear(normed, expectedNormed, 1e-5F);
}

TEST_P(KernelsTest, Attention)
{
    constexpr int64_t queries = 37, keys = 150, channels = 19, valueChannels = 45;
    constexpr float scale = 0.7F;
    std::vector<float> q = someNumbers(queries * channels, 1), k = someNumbers(keys * channels, 2);
    std::vector<float> v = someNumbers(keys * valueChannels, 3), result(queries * valueChannels), expected;
    const Tokens keyTokens{k.data(), keys, channels, 1}, valueTokens{v.data(), keys, valueChannels, 1};
    const Tokens queryTokens{q.data(), queries, channels, 1},
        resultTokens{result.data(), queries, valueChannels, 1};
    // There is room for two blocks, so the 150 keys need a keyBlock of at least 75.
    std::vector<float> packedKeys(2 * keyBlock * paddedHeadSize(channels));
    std::vector<float> packedValues(2 * keyBlock * paddedHeadSize(valueChannels));
    for (int64_t first = 0; first < keys; first += keyBlock) {
        kernels.attention.packKeys(keyTokens, first, channels,
                                   packedKeys.data() + first * paddedHeadSize(channels));
        kernels.attention.packValues(valueTokens, first, valueChannels,
                                     packedValues.data() + first * paddedHeadSize(valueChannels));
    }
    for (int64_t first = 0; first < queries; first += queryBlock)
        kernels.attention.attend(queryTokens, first, channels, packedKeys.data(), packedValues.data(), keys,
                                 valueChannels, scale, resultTokens, false);

    for (int64_t query = 0; query < queries; query++) {
        std::vector<double> weights(keys), sums(valueChannels);
        double total = 0;
        for (int64_t key = 0; key < keys; key++) {
            double score = 0;
            for (int64_t i = 0; i < channels; i++)
                score += double(q[size_t(query * channels + i)] * k[size_t(key * channels + i)]);
            // The weight is stored and added to the total at once. No largest score is subtracted
            // first, because a double has range enough for the exponentials of these scores.
            total += weights[size_t(key)] = std::exp(score * double(scale));
        }
        for (int64_t i = 0; i < valueChannels; i++) {
            for (int64_t key = 0; key < keys; key++)
                sums[size_t(i)] += weights[size_t(key)] / total * double(v[size_t(key * valueChannels + i)]);
            expected.push_back(float(sums[size_t(i)]));
        }
    }
    expectNear(result, expected, 1e-5F);
}

TEST_P(KernelsTest, Halves)
{
    std::vector<_Float16> halves;
    // 0x7c00 is infinity, so this walks through zero, subnormal and normal halves, all finite and
    // not negative. Steps of 3 give 10582 of them, which leaves 6 over for vectors of 8 or 16.
    for (uint32_t bits = 0; bits < 0x7c00; bits += 3)
        halves.push_back(std::bit_cast<_Float16>(uint16_t(bits)));
    std::vector<float> result(halves.size());
    kernels.widenHalves(halves.data(), int64_t(halves.size()), result.data());
    // A float can hold any half exactly, so no tolerance is needed.
    EXPECT_EQ(result, std::vector<float>(halves.begin(), halves.end()));
}

INSTANTIATE_TEST_SUITE_P(, KernelsTest, testing::ValuesIn(runnableKernels().begin(), runnableKernels().end()),
                         [](const auto &info) { return "Variant" + std::to_string(info.index); });

} // namespace
