/*
 * Turns 32-bit words into uniform and normal numbers, taking the words in the order that Torch or
 * NumPy takes them. The base class hands out single normal numbers from pairs that gaussianPair()
 * makes, and normal() fills tensors through the virtual gaussians(), so a derived class can draw
 * many in its own way. All draws share one stream of words, so their order and number decide the
 * values that follow.
 */
#include "compute/sampling/random_generator.h"

#include "compute/tensor_math.h"

#include <cmath>
#include <numbers>

namespace tindrel::compute
{

namespace
{

constexpr double twoPi = 2 * std::numbers::pi;

// The length of a Box-Muller pair. As uniform is below 1, the logarithm never sees 0.
double radius(double uniform)
{
    return std::sqrt(std::log(1 - uniform) * -2);
}

} // namespace

double RandomGenerator::nextGaussian()
{
    // The second half of a pair waits here for the next call. Torch's block drawing in gaussians()
    // neither uses nor clears it.
    if (const std::optional<double> kept = std::exchange(m_nextGaussian, std::nullopt))
        return *kept;
    const Pair pair = gaussianPair();
    m_nextGaussian = pair.second;
    return pair.first;
}

std::vector<double> RandomGenerator::gaussians(size_t count)
{
    std::vector<double> values(count);
    for (double &value : values)
        value = nextGaussian();
    return values;
}

Tensor RandomGenerator::normal(const Shape &shape, float mean, float deviation)
{
    Tensor result{shape, {}};
    for (const double value : gaussians(valueCount(shape)))
        result.values.push_back(static_cast<float>(value * deviation + mean));
    return result;
}

Tensor RandomGenerator::normal(const Tensor &means, const Tensor &deviations)
{
    requireSameShape(means, deviations);
    Tensor result = means;
    const std::vector<double> values = gaussians(result.values.size());
    for (size_t i = 0; i < values.size(); ++i)
        result.values[i] = static_cast<float>(values[i] * deviations.values[i] + means.values[i]);
    return result;
}

uint64_t TorchRandomGenerator::nextUInt64()
{
    // A statement of its own fixes which word is read first; within one expression the two calls
    // could run in either order.
    const uint64_t high = nextUInt32(); // the first word
    return high << 32 | nextUInt32();
}

double TorchRandomGenerator::nextDouble()
{
    // Keeps 53 bits, as many as a double holds exactly, so the result can't round up to 1.
    return static_cast<double>(nextUInt64() & 0x1fffffffffffffU) * 0x1p-53;
}

float TorchRandomGenerator::nextFloat()
{
    return static_cast<float>(nextUInt32() & 0xffffffU) * 0x1p-24F;
}

RandomGenerator::Pair TorchRandomGenerator::gaussianPair()
{
    // The angle must be drawn before the length, or the words would change roles.
    const double angle = nextDouble() * twoPi;
    const double length = radius(nextDouble());
    return {std::cos(angle) * length, std::sin(angle) * length};
}

// From 16 numbers on, Torch draws them in blocks: eight lengths, then eight angles. Where a rest fills no
// block, the last 16 numbers are drawn again, from two words each.
std::vector<double> TorchRandomGenerator::gaussians(size_t count)
{
    constexpr size_t block = 16;
    if (count < block)
        return RandomGenerator::gaussians(count);

    const auto transform = [](double *values) {
        // Works in place: slots i and i + 8 are both read before either is overwritten.
        for (size_t i = 0; i < block / 2; ++i) {
            const double length = radius(values[i]);
            const double angle = values[i + block / 2] * twoPi;
            values[i] = std::cos(angle) * length;
            values[i + block / 2] = std::sin(angle) * length;
        }
    };
    std::vector<double> values(count);
    for (double &value : values)
        value = nextFloat();
    for (size_t begin = 0; begin + block <= count; begin += block)
        transform(&values[begin]);
    if (count % block != 0) {
        // For 17 numbers this block starts at index 1, so it replaces all but the first of the
        // values made above.
        double *rest = &values[count - block];
        for (size_t i = 0; i < block; ++i)
            rest[i] = nextDouble();
        transform(rest);
    }
    return values;
}

uint64_t NumPyRandomGenerator::nextUInt64()
{
    const uint64_t low = nextUInt32(); // the first word
    return static_cast<uint64_t>(nextUInt32()) << 32 | low;
}

double NumPyRandomGenerator::nextDouble()
{
    // 27 bits of the first word and 26 of the second make 53; the factor is 2^26.
    const uint32_t high = nextUInt32() >> 5;
    return (high * 67108864.0 + (nextUInt32() >> 6)) * 0x1p-53;
}

RandomGenerator::Pair NumPyRandomGenerator::gaussianPair()
{
    while (true) {
        const double x = 2 * nextDouble() - 1;
        const double y = 2 * nextDouble() - 1;
        const double square = x * x + y * y;
        // Points outside the unit circle are drawn again, so a pair may cost any number of words.
        // A square of 0 would break the logarithm and the division.
        if (square >= 1 || square == 0)
            continue;
        const double factor = std::sqrt(std::log(square) * -2 / square);
        return {y * factor, x * factor};
    }
}

} // namespace tindrel::compute
