#pragma once

#include <cstdint>
#include <span>

namespace tindrel::compute
{

// Serial pieces of work on which the time goes. They are compiled for several kinds of processors; the best
// that this machine can run is chosen once. Matrices are rows of channels that lie side by side; steps and
// sizes count elements. "Short" numbers are bfloat16.

constexpr int64_t queryBlock = 32; // rows that attention takes at once
constexpr int64_t keyBlock = 128;
constexpr int64_t maximumHeadSize = 512;

// One head's tokens, wherever they lie.
struct Tokens {
    void *data;
    int64_t count;
    int64_t step;        // to the next token
    int64_t channelStep; // to the next channel
};

struct AttentionKernels {
    // Packs the block of keys or values that begins at token `first`; `to` holds keyBlock × paddedHeadSize
    // elements for it. Places beyond the last token are filled with zeros.
    void (*packKeys)(const Tokens &keys, int64_t first, int64_t channels, void *to);
    void (*packValues)(const Tokens &values, int64_t first, int64_t channels, void *to);

    // result = softmax(queries × keys × scale) × values, for queryBlock queries from `first` on.
    void (*attend)(const Tokens &queries, int64_t first, int64_t channels, const void *keys,
                   const void *values, int64_t keyCount, int64_t valueChannels, float scale,
                   const Tokens &result, bool isResultShort);
};

struct PackedKernels;

struct Kernels {
    const char *processor;
    bool hasShort; // whether products of short numbers are fast

    // From and to numbers of 16 bits, of which 5 are the exponent.
    void (*widenHalves)(const void *halves, int64_t count, float *to);
    void (*narrowToHalves)(const float *x, int64_t count, void *halves);

    // Adds each channel's distance from `origin`, and its square, to `sums` and `squares`. An origin among
    // the numbers keeps small deviations from a large mean.
    void (*sumChannels)(const float *x, int64_t rows, int64_t step, int64_t channels, const float *origin,
                        float *sums, float *squares);

    // result = activation(x × factor + offset), channel by channel
    void (*scaleChannels)(const float *x, int64_t rows, int64_t step, int64_t channels, const float *factors,
                          const float *offsets, bool hasSilu, void *result, int64_t resultStep, bool isShort);

    // The same after each row was brought to mean 0 and deviation 1.
    void (*normalizeRows)(const float *x, int64_t rows, int64_t step, int64_t channels, float epsilon,
                          const float *factors, const float *offsets, void *result, int64_t resultStep,
                          bool isShort);

    AttentionKernels attention;
    AttentionKernels shortAttention; // null without hasShort
    const PackedKernels *packed;     // packed_kernels.h
};

const Kernels &kernels();

// All that this machine can run, the best one last.
std::span<const Kernels *const> runnableKernels();

// Elements that one token's packed key or value takes.
constexpr int64_t paddedHeadSize(int64_t channels)
{
    return (channels + 15) / 16 * 16;
}

} // namespace tindrel::compute
