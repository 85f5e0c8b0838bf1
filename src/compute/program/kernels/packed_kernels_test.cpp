/*
 * Compares the kernels of each variant in runnableKernels() with plain loops in double precision,
 * once for products with packed weights and once for recalling remembered tokens. The fixture
 * fills x and weights from a seeded generator, then writes known scales and biases over the random
 * bytes. For the products, expected() adds up a row through weightAt(), which unpacks one weight
 * at a time. The recall test works out its weighted mean itself and takes only x from the fixture.
 */
#include "compute/program/kernels/packed_kernels.h"

#include "compute/program/kernels/kernels.h"

#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <random>
#include <vector>

using namespace tindrel::compute;

namespace
{

constexpr int64_t columns = 2 * 1024 + 128; // more than are unpacked at once
constexpr int64_t rows = 2 * packedRows;
constexpr int64_t count = 15; // rows of input

struct PackedKernelsTest : testing::Test {
    PackedKernelsTest()
    {
        std::normal_distribution<float> normal;
        for (float &value : x)
            value = normal(random);
        for (uint8_t &byte : weights)
            byte = uint8_t(random());
        // Must follow the loop over all bytes, since random bits read as 16-bit floats could be
        // infinite or no number. In the first row of a band, the digits 0 to 15 now mean weights
        // from -0.07 to 0.08, with 7 as zero; the second row has twice that span, and so on.
        for (size_t group = 0; group < weights.size(); group += packedGroupBytes)
            for (size_t row = 0; row < packedRows; row++) {
                putHalf(group + packedScalesAt + 2 * row, 0.01F * float(row + 1));
                putHalf(group + packedBiasesAt + 2 * row, -0.07F * float(row + 1));
            }
    }

    void putHalf(size_t place, float number)
    {
        const auto half = _Float16(number);
        std::memcpy(weights.data() + place, &half, sizeof half);
    }

    float half(size_t place) const
    {
        _Float16 result;
        std::memcpy(&result, weights.data() + place, sizeof result);
        return float(result);
    }

    // The groups of one band of packedRows rows lie side by side, then comes the next band. In a
    // group, a word of 4 bytes holds 8 neighbouring columns of one row, and the words of all the
    // band's rows come before the next 8 columns. Column 5 is in its row's first word: 5 % 8 / 2 =
    // 2 picks the third byte, and as 5 is odd, its upper four bits.
    float weightAt(size_t row, size_t column) const
    {
        const size_t group =
            (row / packedRows * (columns / packedGroup) + column / packedGroup) * packedGroupBytes;
        const size_t place = row % packedRows, word = column % packedGroup / 8 * packedRows + place;
        const uint8_t pair = weights[group + 4 * word + column % 8 / 2];
        return half(group + packedScalesAt + 2 * place) * float(column % 2 ? pair >> 4 : pair & 15) +
               half(group + packedBiasesAt + 2 * place);
    }

    double expected(size_t input, size_t row) const
    {
        double sum = 0;
        for (size_t column = 0; column < columns; column++)
            sum += double(weightAt(row, column)) * double(x[input * columns + column]);
        return sum;
    }

    std::mt19937 random{1};
    std::vector<float> x = std::vector<float>(count * columns);
    std::vector<uint8_t> weights = std::vector<uint8_t>(2 * columns / packedGroup * packedGroupBytes);
};

// On every kind of processor that this machine can stand in for.
TEST_F(PackedKernelsTest, MultiplyAsTheWeightsSay)
{
    for (const Kernels *variant : runnableKernels()) {
        const PackedKernels *kernels = variant->packed;
        std::vector<uint32_t> pairs(x.size() / 2);
        std::vector<float> sums(x.size() / packedGroup), y(count * rows), one(packedRows);
        for (int64_t i = 0; i < count; i++)
            kernels->prepare(x.data() + i * columns, columns, pairs.data() + i * columns / 2,
                             sums.data() + i * columns / packedGroup);
        const PackedInput input{x.data(), pairs.data(), sums.data(), columns};
        std::vector<std::byte> notes(packedNotes);
        kernels->multiplyMany(weights.data(), input, count, y.data(), rows, notes.data());
        kernels->multiply(weights.data(), input, one.data());
        for (size_t row = 0; row < rows; row++) {
            // Digits spread evenly over 0 to 15 deviate by about 4.6, times the scale nearly 0.05,
            // and a sum of random signs grows with the root of its length. For the first row that
            // is 0.05 * 46.6 = 2.3, so a result may be off by 0.047.
            const double size = 0.05 * double(row % packedRows + 1) * std::sqrt(double(columns));
            for (size_t i = 0; i < count; i += 7)
                EXPECT_NEAR(double(y[i * rows + row]), expected(i, row), 0.02 * size) << i << ", " << row;
            if (row < packedRows)
                EXPECT_NEAR(double(one[row]), expected(0, row), 0.02 * size) << row;
        }
    }
}

TEST_F(PackedKernelsTest, RecallWhatTheWindowReaches)
{
    // The window starts five tokens before the end of the first piece and stops three short of the
    // end of the second, so it spans both and covers neither whole.
    constexpr int64_t channels = 20, tokens = 2 * memoryPiece - 3, first = memoryPiece - 5;
    constexpr size_t half = channels * memoryPiece * 2;
    for (const Kernels *variant : runnableKernels()) {
        const PackedKernels *kernels = variant->packed;
        std::vector<std::byte> memory(4 * half);
        const std::byte *const pieces[] = {memory.data(), memory.data() + 2 * half};
        // Tokens before the window are stored as well, so reading too far back changes the mean.
        for (int64_t token = 0; token < tokens; token++) {
            std::byte *piece = memory.data() + token / memoryPiece * int64_t(2 * half);
            kernels->remember(x.data() + token * channels, x.data() + 7 + token * channels, channels, piece,
                              piece + half, token % memoryPiece);
        }
        std::vector<float> scores(tokens + 2 * memoryPiece), result(channels);
        const float *query = x.data() + 99;
        kernels->recall(query, channels, {pieces, 0, half}, first, tokens, 0.2F, scores.data(),
                        result.data());

        std::vector<double> sums(channels);
        double total = 0;
        for (int64_t token = first; token < tokens; token++) {
            double score = 0;
            for (int64_t i = 0; i < channels; i++)
                score += double(query[i]) * double(x[size_t(token * channels + i)]);
            const double weight = std::exp(0.2 * score);
            total += weight;
            for (int64_t i = 0; i < channels; i++)
                sums[size_t(i)] += weight * double(x[size_t(7 + token * channels + i)]);
        }
        for (size_t i = 0; i < channels; i++)
            EXPECT_NEAR(double(result[i]), sums[i] / total, 2e-3) << i;
    }
}

} // namespace
