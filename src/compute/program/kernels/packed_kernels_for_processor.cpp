// Compiled once for each kind of processor, like kernels_for_processor.cpp.

#include "compute/program/kernels/packed_kernels.h"
#include "compute/program/kernels/vectors.h"

namespace tindrel::compute
{

namespace
{

// With 8 lanes a block of 16 rows takes 2 vectors, with 16 lanes it takes 1.
constexpr int parts = int(packedRows) / lanes; // vectors that 16 rows take

using Half = _Float16;
using Halves = _Float16 __attribute__((ext_vector_type(lanes)));

inline Vector widened(const void *halves)
{
    // Copied with memcpy because the halves need not be aligned for a vector.
    Halves values;
    std::memcpy(&values, halves, sizeof(values));
    return __builtin_convertvector(values, Vector);
}

#ifdef __AVX512BF16__

// Each pair holds the numbers of columns i and i + 4 of eight. Biases are multiplied with the sum of what is
// really multiplied, the rounded values: or the error grows several times.
void prepare(const float *values, int64_t columns, uint32_t *pairs, float *sums)
{
    // Puts column i in the low and i + 4 in the high 16 bits of a word, the same places where
    // multiply() finds their weights after a shift. Both orders must change together.
    const __m256i order = _mm256_setr_epi16(0, 4, 1, 5, 2, 6, 3, 7, 8, 12, 9, 13, 10, 14, 11, 15);
    // Only whole groups are handled, so the columns must be a multiple of 64.
    for (int64_t group = 0; group < columns / packedGroup; group++) {
        Vector sum = all(0);
        for (int64_t i = 0; i < packedGroup; i += lanes, values += lanes, pairs += lanes / 2) {
            const __m256i rounded = (__m256i)_mm512_cvtneps_pbh(load(values));
            // A bfloat16 is the upper half of a float, so a shift by 16 bits gives back the
            // rounded value as a float.
            sum += Vector(_mm512_castsi512_ps(_mm512_slli_epi32(_mm512_cvtepu16_epi32(rounded), 16)));
            _mm256_storeu_si256(reinterpret_cast<__m256i *>(pairs), _mm256_permutexvar_epi16(order, rounded));
        }
        // The local variable hides the function of the same name, hence the `::`.
        sums[group] = ::sum(sum);
    }
}

// clang 16 crashes when the products below take a number that is broadcast from memory. The empty statement
// hides where it comes from.
inline __m512bh everywhere(uint32_t pair)
{
    __m512i all = _mm512_set1_epi32(int(pair));
    asm("" : "+v"(all));
    return (__m512bh)all;
}

// Numbers become bfloat16 by a table: a permutation looks up 32 of them at once, by their lowest bits.
void multiply(const uint8_t *rows, const PackedInput &x, float *y)
{
    alignas(64) Short numbers[32];
    // The table holds 0 to 15 twice. The lookup uses 5 bits of each index, but a number has only
    // 4; the fifth belongs to its neighbour, and with the repetition it makes no difference.
    for (int i = 0; i < 32; i += lanes)
        store(numbers + i, Vector{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15});
    const __m512i table = _mm512_load_si512(numbers);

    Vector scaled = all(0), biases = all(0);
    const uint32_t *pairs = x.pairs;
    for (int64_t group = 0; group < x.columns / packedGroup; group++, rows += packedGroupBytes) {
        // 4096 bytes are about 7 groups of 576 bytes ahead. A prefetch beyond the end of the rows
        // does not fault.
        _mm_prefetch(reinterpret_cast<const char *>(rows) + 4096, _MM_HINT_T0);
        __m512 sums[16] = {}; // many, because each addition waits for the one before it
#pragma unroll
        for (int j = 0; j < 8; j++) {
            // One 32-bit word from each of the 16 rows, with the numbers of columns 8j to 8j + 7
            // from the lowest bits up.
            const __m512i words = _mm512_loadu_si512(rows + 64 * j);
            // After a shift by 4i bits, the low half of each word starts with the number of column
            // i and the high half with that of i + 4, which matches a pair made by prepare().
            const __m512i shifted[] = {words, _mm512_srli_epi16(words, 4), _mm512_srli_epi16(words, 8),
                                       _mm512_srli_epi16(words, 12)};
#pragma unroll
            for (int i = 0; i < 4; i++) {
                // Words j and j + 4 share four sums, so each of the 16 sums is used twice in a
                // group.
                __m512 &sum = sums[4 * (j % 4) + i];
                const __m512i weights = _mm512_permutexvar_epi16(shifted[i], table);
                sum = _mm512_dpbf16_ps(sum, (__m512bh)weights, everywhere(pairs[4 * j + i]));
            }
        }
#pragma unroll
        // Folds 16 sums into 8, 4, 2 and at last sums[0].
        for (int half = 8; half > 0; half /= 2)
#pragma unroll
            for (int i = 0; i < half; i++)
                sums[i] = _mm512_add_ps(sums[i], sums[i + half]);
        // The sum of (scale × number + bias) × x is scale × sum(number × x) + bias × sum(x). So
        // the scale is applied once for each group, and the bias needs only the group's sum from
        // prepare().
        scaled += Vector(sums[0]) * widened(rows + packedScalesAt);
        biases += widened(rows + packedBiasesAt) * x.sums[group];
        pairs += packedGroup / 2;
    }
    store(y, scaled + biases);
}

// ---- Many rows of input: weights are unpacked once for all of them ----

using Unpacked = uint32_t;      // a pair of columns
constexpr int64_t together = 2; // columns

// Rounds two floats to bfloat16 and joins them, `low` in the lower half. Adding 0x8000 to the bits
// before the lower 16 are dropped rounds to nearest, and a carry moves rightly into the exponent:
// 0x3f80c000 becomes 0x3f814000, so 0x3f81 is kept.
inline __m512i pairOf(__m512 low, __m512 high)
{
    const __m512i half = _mm512_set1_epi32(0x8000);
    const __m512i lower = _mm512_srli_epi32(_mm512_add_epi32(_mm512_castps_si512(low), half), 16);
    const __m512i upper = _mm512_add_epi32(_mm512_castps_si512(high), half);
    return _mm512_or_si512(lower, _mm512_and_si512(upper, _mm512_set1_epi32(int(0xffff0000))));
}

// Writes finished weights, with scale and bias applied, so multiplyUnpacked() needs no group sums.
// Each step of `to` skips 32 words: 16 for these rows and 16 that a second call fills for the next
// 16 rows.
void unpack(const uint8_t *rows, int64_t groups, Unpacked *to)
{
    alignas(64) float numbers[16];
    for (int i = 0; i < 16; i++)
        numbers[i] = float(i);
    const __m512 table = _mm512_load_ps(numbers);
    for (int64_t group = 0; group < groups; group++, rows += packedGroupBytes) {
        const __m512 scales = widened(rows + packedScalesAt), biases = widened(rows + packedBiasesAt);
        for (int j = 0; j < 8; j++) {
            const __m512i words = _mm512_loadu_si512(rows + 64 * j);
            __m512 weights[8];
#pragma unroll
            for (int i = 0; i < 8; i++) {
                // This lookup uses only the lowest 4 bits of each index, so the higher numbers
                // need no mask.
                const __m512i indices = _mm512_srli_epi32(words, unsigned(4 * i));
                weights[i] = _mm512_fmadd_ps(_mm512_permutexvar_ps(indices, table), scales, biases);
            }
#pragma unroll
            for (int i = 0; i < 4; i++, to += 2 * packedRows)
                _mm512_storeu_si512(to, pairOf(weights[i], weights[i + 4]));
        }
    }
}

// Multiplies 32 rows of weights with `Count` rows of input over one strip of columns. `y` already
// points to the results of `row`, while `x` is still indexed from its beginning.
template <int Count>
void multiplyUnpacked(const PackedInput &x, int64_t row, int64_t column, const Unpacked *weights,
                      int64_t columns, float *y, int64_t yStep)
{
    // One word holds two columns, hence the halves here and in the index below.
    const uint32_t *pairs = x.pairs + (row * x.columns + column) / 2;
    __m512 sums[Count][2];
    // The first strip starts from zero and ignores what `y` held; later strips go on from the sums
    // stored there.
    for (int i = 0; i < Count; i++)
        for (int half = 0; half < 2; half++)
            sums[i][half] = column == 0 ? _mm512_setzero_ps() : _mm512_loadu_ps(y + i * yStep + 16 * half);
    for (int64_t pair = 0; pair < columns / 2; pair++, weights += 2 * packedRows) {
        const auto left = (__m512bh)_mm512_loadu_si512(weights),
                   right = (__m512bh)_mm512_loadu_si512(weights + 16);
#pragma unroll
        for (int i = 0; i < Count; i++) {
            const __m512bh value = everywhere(pairs[i * x.columns / 2 + pair]);
            sums[i][0] = _mm512_dpbf16_ps(sums[i][0], left, value);
            sums[i][1] = _mm512_dpbf16_ps(sums[i][1], right, value);
        }
    }
    for (int i = 0; i < Count; i++)
        for (int half = 0; half < 2; half++)
            _mm512_storeu_ps(y + i * yStep + 16 * half, sums[i][half]);
}

constexpr int most = 12; // rows of input at once: their sums fill the registers

#else

// The pairs stay unwritten, because the kernels of this branch read the floats themselves.
void prepare(const float *values, int64_t columns, uint32_t *, float *sums)
{
    for (int64_t group = 0; group < columns / packedGroup; group++) {
        Vector sum = all(0);
        for (int64_t i = 0; i < packedGroup; i += lanes)
            sum += load(values + group * packedGroup + i);
        sums[group] = ::sum(sum);
    }
}

// The numbers that the words hold at place `i`.
inline Vector numbersAt(const uint8_t *words, int i)
{
    IntegerVector result;
    std::memcpy(&result, words, sizeof(result));
    // Each lane is the word of one row. The mask drops the numbers above: 0xa3 at place 1 gives
    // 0xa3 >> 4 = 10.
    return __builtin_convertvector((result >> (4 * i)) & 15, Vector);
}

void multiply(const uint8_t *rows, const PackedInput &x, float *y)
{
    Vector totals[parts] = {};
    const float *values = x.values;
    for (int64_t group = 0; group < x.columns / packedGroup; group++, rows += packedGroupBytes) {
        __builtin_prefetch(rows + 4096);
        // Four sums for each part, so that an addition need not wait for the one just before it.
        Vector sums[parts][4] = {};
        for (int j = 0; j < 8; j++)
#pragma unroll
            for (int part = 0; part < parts; part++)
#pragma unroll
                for (int i = 0; i < 8; i++)
                    sums[part][i % 4] += numbersAt(rows + 64 * j + 4 * lanes * part, i) * values[8 * j + i];
        for (int part = 0; part < parts; part++) {
            const Vector sum = (sums[part][0] + sums[part][1]) + (sums[part][2] + sums[part][3]);
            // Offsets are in bytes: a part covers `lanes` rows, with 4 bytes each in the words and
            // 2 bytes each in the scales and biases.
            totals[part] += sum * widened(rows + packedScalesAt + 2 * lanes * part) +
                            widened(rows + packedBiasesAt + 2 * lanes * part) * x.sums[group];
        }
        values += packedGroup;
    }
    for (int part = 0; part < parts; part++)
        store(y + part * lanes, totals[part]);
}

using Unpacked = float;
constexpr int64_t together = 1;

void unpack(const uint8_t *rows, int64_t groups, Unpacked *to)
{
    // Column 13, for example, is number 5 of the words at byte 64. As above, `to` leaves room for
    // the other 16 rows.
    for (int64_t group = 0; group < groups; group++, rows += packedGroupBytes)
        for (int column = 0; column < packedGroup; column++, to += 2 * packedRows)
            for (int part = 0; part < parts; part++)
                store(to + part * lanes, numbersAt(rows + column / 8 * 64 + 4 * lanes * part, column % 8) *
                                                 widened(rows + packedScalesAt + 2 * lanes * part) +
                                             widened(rows + packedBiasesAt + 2 * lanes * part));
}

template <int Count>
void multiplyUnpacked(const PackedInput &x, int64_t row, int64_t column, const Unpacked *weights,
                      int64_t columns, float *y, int64_t yStep)
{
    const float *values = x.values + row * x.columns + column;
    // Takes two vectors of rows at a time and walks through all columns for them. With 8 lanes
    // that is rows 0 to 15, then 16 to 31; with 16 lanes a single pass does it.
    for (int part = 0; part < 2 * parts; part += 2) {
        Vector sums[Count][2];
        for (int i = 0; i < Count; i++)
            for (int half = 0; half < 2; half++)
                sums[i][half] = column == 0 ? all(0) : load(y + i * yStep + (part + half) * lanes);
        for (int64_t k = 0; k < columns; k++) {
            const Vector left = load(weights + k * 2 * packedRows + part * lanes),
                         right = load(weights + k * 2 * packedRows + (part + 1) * lanes);
#pragma unroll
            for (int i = 0; i < Count; i++) {
                sums[i][0] += left * values[i * x.columns + k];
                sums[i][1] += right * values[i * x.columns + k];
            }
        }
        for (int i = 0; i < Count; i++)
            for (int half = 0; half < 2; half++)
                store(y + i * yStep + (part + half) * lanes, sums[i][half]);
    }
}

// Six rows with two sums each take 12 vectors, which leaves room for `left`, `right` and an input
// number in the 16 registers of AVX2.
constexpr int most = 6;

#endif

// Goes through the columns in strips whose unpacked weights fit into `notes`, and uses each strip
// for all rows of input before the next is unpacked. Partial sums wait in `y` between strips.
void multiplyMany(const uint8_t *rows, const PackedInput &x, int64_t count, float *y, int64_t yStep,
                  void *notes)
{
    // 1024 steps × 32 rows × 4 bytes are 128 KiB, whether a step is one float or a pair of
    // bfloat16. The 64 bytes more in packedNotes allow for the alignment below.
    constexpr int64_t mostColumns = 1024 * together; // as many as the notes hold
    auto *weights = reinterpret_cast<Unpacked *>((reinterpret_cast<uintptr_t>(notes) + 63) / 64 * 64);
    const int64_t rowBytes = x.columns / packedGroup * packedGroupBytes;
    for (int64_t column = 0; column < x.columns; column += mostColumns) {
        const int64_t columns = x.columns - column < mostColumns ? x.columns - column : mostColumns;
        // The second 16 rows begin after all groups of the first. Their weights are placed between
        // those of the first, so that 32 rows lie side by side.
        for (int half = 0; half < 2; half++)
            unpack(rows + half * rowBytes + column / packedGroup * packedGroupBytes, columns / packedGroup,
                   weights + half * packedRows);
        int64_t row = 0;
        // 17 rows of input are done as 12 + 2 + 2 + 1 where `most` is 12, and as 6 + 6 + 2 + 2 + 1
        // where it is 6.
        for (; row + most <= count; row += most)
            multiplyUnpacked<most>(x, row, column, weights, columns, y + row * yStep, yStep);
        for (; row + 2 <= count; row += 2)
            multiplyUnpacked<2>(x, row, column, weights, columns, y + row * yStep, yStep);
        for (; row < count; row++)
            multiplyUnpacked<1>(x, row, column, weights, columns, y + row * yStep, yStep);
    }
}

void multiplyHalves(const void *rows, const PackedInput &x, float *y)
{
    const auto *halves = static_cast<const Half *>(rows);
    Vector sums[4][parts] = {};
    // Reads four columns at a time with no remainder loop, so the columns must be a multiple of 4.
    for (int64_t column = 0; column < x.columns; column += 4)
#pragma unroll
        for (int i = 0; i < 4; i++)
#pragma unroll
            for (int part = 0; part < parts; part++)
                sums[i][part] +=
                    widened(halves + (column + i) * packedRows + part * lanes) * x.values[column + i];
    for (int part = 0; part < parts; part++)
        store(y + part * lanes, (sums[0][part] + sums[1][part]) + (sums[2][part] + sums[3][part]));
}

// ---- Attention ----

void remember(const float *key, const float *value, int64_t channels, std::byte *keys, std::byte *values,
              int64_t place)
{
    // `place` counts tokens within the piece, from 0 to 127. A channel's keys for all tokens lie
    // together so that score() can take many tokens in a vector; a token's values lie together so
    // that collect() can add them along the channels.
    auto *keyTo = reinterpret_cast<Half *>(keys) + place;
    auto *valueTo = reinterpret_cast<Half *>(values) + place * channels;
    for (int64_t i = 0; i < channels; i++) {
        keyTo[i * memoryPiece] = Half(key[i]);
        valueTo[i] = Half(value[i]);
    }
}

// The scores of a piece's tokens [0, count), `width` vectors at a time.
inline void score(const float *query, int64_t channels, const Half *keys, int64_t count, float scale,
                  float *scores)
{
    constexpr int width = 4;
    // Loads may pass `count` but stay in the piece, whose 128 tokens are a multiple of the step.
    for (int64_t first = 0; first < count; first += width * lanes) {
        Vector sums[width] = {};
        for (int64_t i = 0; i < channels; i++)
#pragma unroll
            for (int k = 0; k < width; k++)
                sums[k] += widened(keys + i * memoryPiece + first + k * lanes) * query[i];
        // Whole vectors are stored, so some scores after `count` are written too: with 16 lanes
        // and 70 tokens, places 64 to 79.
        for (int k = 0; k < width && first + k * lanes < count; k++)
            store(scores + first + k * lanes, sums[k] * scale);
    }
}

// Adds the values of some tokens to the result, each by its weight.
inline void collect(const float *weights, int64_t count, const Half *values, int64_t channels, float *result)
{
    constexpr int width = 4;
    int64_t i = 0;
    // With 16 lanes, 100 channels are done as 64, then 16 + 16, then 4 one by one. The result
    // stays in registers while all tokens are added.
    for (; i + width * lanes <= channels; i += width * lanes) {
        Vector sums[width];
#pragma unroll
        for (int k = 0; k < width; k++)
            sums[k] = load(result + i + k * lanes);
        for (int64_t token = 0; token < count; token++)
#pragma unroll
            for (int k = 0; k < width; k++)
                sums[k] += widened(values + token * channels + i + k * lanes) * weights[token];
#pragma unroll
        for (int k = 0; k < width; k++)
            store(result + i + k * lanes, sums[k]);
    }
    for (; i + lanes <= channels; i += lanes) {
        Vector sum = load(result + i);
        for (int64_t token = 0; token < count; token++)
            sum += widened(values + token * channels + i) * weights[token];
        store(result + i, sum);
    }
    for (; i < channels; i++)
        for (int64_t token = 0; token < count; token++)
            result[i] += float(values[token * channels + i]) * weights[token];
}

// Scores whole pieces, turns the scores into weights, and adds up the values. The range must hold
// at least one token, because the search for the largest score starts with that of `first`.
void recall(const float *query, int64_t channels, const HeadMemory &memory, int64_t first, int64_t last,
            float scale, float *scores, float *result)
{
    // scores[0] belongs to token `start`, not `first`. For tokens 200 to 299, `start` is 128,
    // piece 1 gives 128 scores and piece 2 gives 44, and the first 72 scores are put out of reach
    // below.
    const int64_t firstPiece = first / memoryPiece, start = firstPiece * memoryPiece;
    const auto each = [&](auto use) {
        for (int64_t piece = firstPiece; piece * memoryPiece < last; piece++) {
            const int64_t left = last - piece * memoryPiece;
            use(memory.pieces[piece], left < memoryPiece ? left : memoryPiece,
                scores + piece * memoryPiece - start);
        }
    };
    // The factor log2e turns the exponential into a power of two, which exp2() computes below.
    each([&](const std::byte *piece, int64_t count, float *to) {
        score(query, channels, reinterpret_cast<const Half *>(piece + memory.keysAt), count, scale * log2e,
              to);
    });
    const int64_t count = last - start;
    float top = scores[first - start];
    for (int64_t i = first - start; i < count; i++)
        top = scores[i] > top ? scores[i] : top;
    for (int64_t i = 0; i < first - start; i++)
        scores[i] = -1e30F; // out of reach
    Vector total = all(0);
    // The last vector of weights may reach past `count`, where score() left results of other
    // places. They must not count in the total.
    for (int64_t i = count; i < count + lanes; i++)
        scores[i] = -1e30F;
    for (int64_t i = 0; i < count; i += lanes) {
        // With the largest score subtracted, the greatest weight is about 1, so nothing overflows
        // and the total cannot vanish. The bound -126 is the exponent of the smallest normal
        // float; tokens out of reach get this tiny weight, not zero.
        const Vector weight = exp2(larger(load(scores + i) - top, all(-126)));
        total += weight;
        store(scores + i, weight);
    }
    for (int64_t i = 0; i < channels; i++)
        result[i] = 0;
    each([&](const std::byte *piece, int64_t tokens, float *weights) {
        collect(weights, tokens, reinterpret_cast<const Half *>(piece + memory.valuesAt), channels, result);
    });
    // Dividing by the total once for each channel at the end saves dividing each weight.
    const float factor = 1 / sum(total);
    for (int64_t i = 0; i < channels; i++)
        result[i] *= factor;
}

void gate(const float *gate, const float *up, int64_t count, float *result)
{
    int64_t i = 0;
    for (; i + lanes <= count; i += lanes)
        store(result + i, silu(load(gate + i)) * load(up + i));
    // The rest, fewer than `lanes` numbers, is loaded and stored in part, so nothing beyond
    // `count` is touched.
    if (const int64_t rest = count - i; rest > 0)
        storePart(result + i, silu(loadPart(gate + i, rest)) * loadPart(up + i, rest), rest);
}

} // namespace

namespace packed
{
// A const at namespace scope is visible only in its own translation unit unless declared extern
// first, and packed_kernels.cpp has to link to it. The name must differ in each compilation.
extern const PackedKernels TINDREL_KERNELS;
// Filled by position, so the order must follow the members of PackedKernels.
const PackedKernels TINDREL_KERNELS = {prepare, multiply, multiplyMany, multiplyHalves,
                                       recall,  remember, gate};
} // namespace packed

} // namespace tindrel::compute
