// Compiled once for each kind of processor, with TINDREL_KERNELS as the name of the result.
// It uses no templates of the standard library: the linker keeps one copy of those, for whichever processor.

#include "compute/program/kernels/kernels.h"
#include "compute/program/kernels/vectors.h"

#include <cmath>
#include <cstddef>

namespace tindrel::compute
{

namespace
{

void widenHalves(const void *halves, int64_t count, float *to)
{
    const auto *from = static_cast<const std::byte *>(halves);
    for (int64_t i = 0; i < count; i++) {
        _Float16 half;
        std::memcpy(&half, from + 2 * i, sizeof(half));
        to[i] = float(half);
    }
}

void narrowToHalves(const float *x, int64_t count, void *halves)
{
    auto *to = static_cast<std::byte *>(halves);
    for (int64_t i = 0; i < count; i++) {
        const auto half = _Float16(x[i]);
        std::memcpy(to + 2 * i, &half, sizeof(half));
    }
}

// ---- Norms ----

void sumChannels(const float *x, int64_t rows, int64_t step, int64_t channels, const float *origin,
                 float *sums, float *squares)
{
    constexpr int width = 4;
    int64_t i = 0;
    for (; i + width * lanes <= channels; i += width * lanes) {
        Vector sum[width], square[width], from[width];
#pragma unroll
        for (int k = 0; k < width; k++) {
            sum[k] = load(sums + i + k * lanes);
            square[k] = load(squares + i + k * lanes);
            from[k] = load(origin + i + k * lanes);
        }
        for (int64_t row = 0; row < rows; row++)
#pragma unroll
            for (int k = 0; k < width; k++) {
                const Vector value = load(x + row * step + i + k * lanes) - from[k];
                sum[k] += value;
                square[k] += value * value;
            }
#pragma unroll
        for (int k = 0; k < width; k++) {
            store(sums + i + k * lanes, sum[k]);
            store(squares + i + k * lanes, square[k]);
        }
    }
    for (int64_t row = 0; row < rows; row++)
        for (int64_t k = i; k < channels; k++) {
            const float value = x[row * step + k] - origin[k];
            sums[k] += value;
            squares[k] += value * value;
        }
}

template <bool hasSilu, class T>
void scaleRow(const float *x, int64_t channels, float mean, float scale, const float *factors,
              const float *offsets, T *result)
{
    const auto compute = [=](Vector value, Vector factor, Vector offset) {
        const Vector scaled = (value - mean) * scale * factor + offset;
        return hasSilu ? silu(scaled) : scaled;
    };
    int64_t i = 0;
    for (; i + lanes <= channels; i += lanes)
        store(result + i, compute(load(x + i), load(factors + i), load(offsets + i)));
    if (const int64_t rest = channels - i; rest > 0)
        storePart(result + i,
                  compute(loadPart(x + i, rest), loadPart(factors + i, rest), loadPart(offsets + i, rest)),
                  rest);
}

void scaleChannels(const float *x, int64_t rows, int64_t step, int64_t channels, const float *factors,
                   const float *offsets, bool hasSilu, void *result, int64_t resultStep, bool isShort)
{
    for (int64_t row = 0; row < rows; row++) {
        const float *from = x + row * step;
        if (isShort) {
            Short *to = static_cast<Short *>(result) + row * resultStep;
            hasSilu ? scaleRow<true>(from, channels, 0, 1, factors, offsets, to)
                    : scaleRow<false>(from, channels, 0, 1, factors, offsets, to);
        } else {
            float *to = static_cast<float *>(result) + row * resultStep;
            hasSilu ? scaleRow<true>(from, channels, 0, 1, factors, offsets, to)
                    : scaleRow<false>(from, channels, 0, 1, factors, offsets, to);
        }
    }
}

void normalizeRows(const float *x, int64_t rows, int64_t step, int64_t channels, float epsilon,
                   const float *factors, const float *offsets, void *result, int64_t resultStep, bool isShort)
{
    const int64_t whole = channels / lanes * lanes, rest = channels - whole;
    for (int64_t row = 0; row < rows; row++) {
        const float *from = x + row * step;
        Vector total = all(0);
        for (int64_t i = 0; i < whole; i += lanes)
            total += load(from + i);
        if (rest > 0)
            total += loadPart(from + whole, rest);
        const float mean = sum(total) / float(channels);
        Vector squares = all(0);
        for (int64_t i = 0; i < whole; i += lanes) {
            const Vector difference = load(from + i) - mean;
            squares += difference * difference;
        }
        float square = sum(squares);
        for (int64_t i = whole; i < channels; i++)
            square += (from[i] - mean) * (from[i] - mean);
        const float scale = 1 / sqrtf(square / float(channels) + epsilon);
        if (isShort)
            scaleRow<false>(from, channels, mean, scale, factors, offsets,
                            static_cast<Short *>(result) + row * resultStep);
        else
            scaleRow<false>(from, channels, mean, scale, factors, offsets,
                            static_cast<float *>(result) + row * resultStep);
    }
}

// ---- Attention ----
// Products work on units of 32 bits: one float, or two short numbers that one instruction multiplies and
// adds.

template <class T>
constexpr int perUnit = sizeof(float) / sizeof(T);

// The same unit in every lane.
inline Vector spread(const uint32_t *unit)
{
    float value;
    std::memcpy(&value, unit, sizeof(value));
    Vector result = all(value);
#ifdef __AVX512BF16__
    asm("" : "+v"(result)); // clang 16 crashes when it folds this into a product of short numbers
#endif
    return result;
}

template <class T>
inline Vector addProduct(Vector sum, Vector left, Vector right)
{
#ifdef __AVX512BF16__
    if constexpr (perUnit<T> == 2)
        return _mm512_dpbf16_ps(sum, (__m512bh)left, (__m512bh)right);
#endif
    return sum + left * right;
}

// result[rows][width vectors] (+)= left[rows][units] × right[units][width vectors]
template <class T, int rows, int width>
inline void multiply(const uint32_t *left, int64_t leftStep, const uint32_t *right, int64_t rightStep,
                     int64_t units, float *result, int64_t resultStep, bool isFirst)
{
    Vector sum[rows][width];
#pragma unroll
    for (int row = 0; row < rows; row++)
#pragma unroll
        for (int i = 0; i < width; i++)
            sum[row][i] = isFirst ? all(0) : load(result + row * resultStep + i * lanes);
    for (int64_t unit = 0; unit < units; unit++) {
        Vector columns[width];
#pragma unroll
        for (int i = 0; i < width; i++)
            columns[i] = load(reinterpret_cast<const float *>(right) + unit * rightStep + i * lanes);
#pragma unroll
        for (int row = 0; row < rows; row++) {
            const Vector factor = spread(left + row * leftStep + unit);
#pragma unroll
            for (int i = 0; i < width; i++)
                sum[row][i] = addProduct<T>(sum[row][i], factor, columns[i]);
        }
    }
#pragma unroll
    for (int row = 0; row < rows; row++)
#pragma unroll
        for (int i = 0; i < width; i++)
            store(result + row * resultStep + i * lanes, sum[row][i]);
}

// The same for all rows of a block and any width, as many vectors at once as there are registers for.
template <class T, int width>
void multiplyBlock(const uint32_t *left, int64_t leftStep, const uint32_t *right, int64_t rightStep,
                   int64_t units, float *result, int64_t resultStep, int64_t vectors, bool isFirst)
{
    constexpr int registers = lanes == 16 ? 24 : 8;
    constexpr int rows = registers / width >= 8 ? 8 : registers / width >= 4 ? 4 : 2;
    int64_t i = 0;
    for (; i + width <= vectors; i += width)
        for (int64_t row = 0; row < queryBlock; row += rows)
            multiply<T, rows, width>(left + row * leftStep, leftStep, right + i * lanes, rightStep, units,
                                     result + row * resultStep + i * lanes, resultStep, isFirst);
    if constexpr (width > 1)
        if (i < vectors)
            multiplyBlock<T, width - 1>(left, leftStep, right + i * lanes, rightStep, units,
                                        result + i * lanes, resultStep, vectors - i, isFirst);
}

template <class T>
inline T element(const Tokens &tokens, int64_t token, int64_t channel)
{
    return static_cast<const T *>(tokens.data)[token * tokens.step + channel * tokens.channelStep];
}

// [channels / perUnit][keyBlock][perUnit]
template <class T>
void packKeys(const Tokens &keys, int64_t first, int64_t channels, void *to)
{
    T *packed = static_cast<T *>(to);
    const int64_t count = keys.count - first < keyBlock ? keys.count - first : keyBlock;
    std::memset(to, 0, size_t(paddedHeadSize(channels) * keyBlock) * sizeof(T));
    for (int64_t token = 0; token < count; token++)
        for (int64_t channel = 0; channel < channels; channel++)
            packed[(channel / perUnit<T> * keyBlock + token) * perUnit<T> + channel % perUnit<T>] =
                element<T>(keys, first + token, channel);
}

// [keyBlock / perUnit][padded channels][perUnit]
template <class T>
void packValues(const Tokens &values, int64_t first, int64_t channels, void *to)
{
    T *packed = static_cast<T *>(to);
    const int64_t width = paddedHeadSize(channels);
    const int64_t count = values.count - first < keyBlock ? values.count - first : keyBlock;
    std::memset(to, 0, size_t(width * keyBlock) * sizeof(T));
    for (int64_t token = 0; token < count; token++)
        for (int64_t channel = 0; channel < channels; channel++)
            packed[(token / perUnit<T> * width + channel) * perUnit<T> + token % perUnit<T>] =
                element<T>(values, first + token, channel);
}

template <class T>
inline void storeToken(const float *line, int64_t channels, const Tokens &result, int64_t token)
{
    T values[maximumHeadSize];
    for (int64_t i = 0; i < channels; i += lanes)
        store(values + i, load(line + i));
    T *to = static_cast<T *>(result.data) + token * result.step;
    if (result.channelStep == 1)
        std::memcpy(to, values, size_t(channels) * sizeof(T));
    else
        for (int64_t i = 0; i < channels; i++)
            to[i * result.channelStep] = values[i];
}

// Blocks of keys are looked at one after another, with a running maximum and sum, so the whole matrix of
// scores is never in memory.
template <class T>
void attend(const Tokens &queries, int64_t first, int64_t channels, const void *keys, const void *values,
            int64_t keyCount, int64_t valueChannels, float scale, const Tokens &result, bool isResultShort)
{
    constexpr int unit = perUnit<T>;
    constexpr bool isShort = unit == 2;
    constexpr float lowest = -1e30F;
    alignas(64) float scores[queryBlock * keyBlock];
    alignas(64) float sums[queryBlock * maximumHeadSize];
    alignas(64) T weights[queryBlock * keyBlock];
    alignas(64) T left[queryBlock * maximumHeadSize];
    float top[queryBlock];
    Vector total[queryBlock]; // lane by lane

    const int64_t width = paddedHeadSize(valueChannels), depth = (channels + unit - 1) / unit * unit;
    const int64_t rows = queries.count - first < queryBlock ? queries.count - first : queryBlock;
    std::memset(left, 0, size_t(queryBlock * depth) * sizeof(T));
    for (int64_t row = 0; row < rows; row++)
        for (int64_t channel = 0; channel < channels; channel++)
            left[row * depth + channel] = element<T>(queries, first + row, channel);
    for (int64_t row = 0; row < queryBlock; row++) {
        top[row] = lowest;
        total[row] = all(0);
    }

    const float factor = scale * log2e; // powers of 2 are cheaper than those of e
    for (int64_t key = 0; key < keyCount; key += keyBlock) {
        const T *keyPart = static_cast<const T *>(keys) + key * paddedHeadSize(channels);
        const T *valuePart = static_cast<const T *>(values) + key * width;
        multiplyBlock<T, 2>(reinterpret_cast<const uint32_t *>(left), depth / unit,
                            reinterpret_cast<const uint32_t *>(keyPart), keyBlock, depth / unit, scores,
                            keyBlock, keyBlock / lanes, true);
        for (int64_t row = 0; row < queryBlock; row++) {
            float *score = scores + row * keyBlock;
            for (int64_t i = keyCount - key; i < keyBlock; i++)
                score[i] = lowest;
            Vector high = load(score);
            for (int64_t i = lanes; i < keyBlock; i += lanes)
                high = larger(high, load(score + i));
            const float highest = largest(high) * factor, best = highest > top[row] ? highest : top[row];
            if (best > top[row] && key > 0) {
                const Vector shrink = exp2(all(top[row] - best));
                total[row] *= shrink;
                for (int64_t i = 0; i < width; i += lanes)
                    store(sums + row * width + i, load(sums + row * width + i) * shrink);
            }
            top[row] = best;
            T *weight = weights + row * keyBlock;
#pragma unroll
            for (int64_t i = 0; i < keyBlock; i += 2 * lanes) {
                const Vector a = exp2<isShort>(load(score + i) * factor - best);
                const Vector b = exp2<isShort>(load(score + i + lanes) * factor - best);
                storePair(weight + i, a, b);
                total[row] += a + b;
            }
        }
        multiplyBlock<T, lanes == 16 ? 5 : 2>(reinterpret_cast<const uint32_t *>(weights), keyBlock / unit,
                                              reinterpret_cast<const uint32_t *>(valuePart), width,
                                              keyBlock / unit, sums, width, width / lanes, key == 0);
    }
    for (int64_t row = 0; row < rows; row++) {
        float *line = sums + row * width;
        const float inverse = 1 / sum(total[row]);
        for (int64_t i = 0; i < width; i += lanes)
            store(line + i, load(line + i) * inverse);
        if (isResultShort)
            storeToken<Short>(line, valueChannels, result, first + row);
        else
            storeToken<float>(line, valueChannels, result, first + row);
    }
}

} // namespace

namespace packed
{
extern const PackedKernels TINDREL_KERNELS; // of packed_kernels_for_processor.cpp
} // namespace packed

extern const Kernels TINDREL_KERNELS;

#ifdef __AVX512BF16__
const Kernels TINDREL_KERNELS{"AVX-512 with bfloat16",
                              true,
                              widenHalves,
                              narrowToHalves,
                              sumChannels,
                              scaleChannels,
                              normalizeRows,
                              {packKeys<float>, packValues<float>, attend<float>},
                              {packKeys<Short>, packValues<Short>, attend<Short>},
                              &packed::TINDREL_KERNELS};
#else
const Kernels TINDREL_KERNELS{lanes == 16  ? "AVX-512"
                              : lanes == 8 ? "AVX2"
                                           : "any",
                              false,
                              widenHalves,
                              narrowToHalves,
                              sumChannels,
                              scaleChannels,
                              normalizeRows,
                              {packKeys<float>, packValues<float>, attend<float>},
                              {},
                              &packed::TINDREL_KERNELS};
#endif

} // namespace tindrel::compute
