#pragma once

#include "compute/model.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <random>
#include <utility>
#include <vector>

namespace tindrel::compute
{

// A seeded stream of normal numbers: the same seed gives the same picture.
class RandomGenerator
{
public:
    explicit RandomGenerator(uint32_t seed) : m_words(seed) {}
    virtual ~RandomGenerator() = default;

    uint32_t nextUInt32() { return static_cast<uint32_t>(m_words()); }
    virtual uint64_t nextUInt64() = 0; // of two words
    virtual double nextDouble() = 0;   // in [0, 1)
    double nextGaussian();
    double nextNormal(double mean, double deviation) { return nextGaussian() * deviation + mean; }
    // Many numbers at once; Torch draws them differently from single ones.
    virtual std::vector<double> gaussians(size_t count);

    Tensor normal(const Shape &shape, float mean = 0, float deviation = 1);
    // One mean and one deviation for each element.
    Tensor normal(const Tensor &means, const Tensor &deviations);

protected:
    struct Pair {
        double first;
        double second;
    };
    virtual Pair gaussianPair() = 0;

private:
    std::mt19937 m_words;
    std::optional<double> m_nextGaussian;
};

// Draws what Torch's processor generator draws.
class TorchRandomGenerator : public RandomGenerator
{
public:
    using RandomGenerator::RandomGenerator;

    uint64_t nextUInt64() override;
    double nextDouble() override;
    float nextFloat(); // in [0, 1)
    std::vector<double> gaussians(size_t count) override;

protected:
    Pair gaussianPair() override;
};

// Draws what NumPy's older generator (RandomState) draws.
class NumPyRandomGenerator : public RandomGenerator
{
public:
    using RandomGenerator::RandomGenerator;

    uint64_t nextUInt64() override;
    double nextDouble() override;

protected:
    Pair gaussianPair() override;
};

} // namespace tindrel::compute
