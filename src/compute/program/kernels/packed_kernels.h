#pragma once

#include <cstddef>
#include <cstdint>

namespace tindrel::compute
{

// Serial pieces of a language model's work, compiled for each kind of processor like those of kernels.h.
//
// A packed weight is scale × number + bias, with a number of 4 bits, and both factors for 64 numbers of a
// row. 16 rows lie together: for each 64 columns eight words of 32 bits from every row, then the rows' scales
// and biases, which are halves.

constexpr int64_t packedGroup = 64; // columns that share a scale and a bias
constexpr int64_t packedRows = 16;  // rows that lie together
constexpr int64_t packedScalesAt = packedGroup / 8 * packedRows * 4;
constexpr int64_t packedBiasesAt = packedScalesAt + packedRows * 2;
constexpr int64_t packedGroupBytes = packedBiasesAt + packedRows * 2;

// What is multiplied with weights: rows of channels, and what products want to know of them besides.
struct PackedInput {
    const float *values;
    const uint32_t *pairs; // of bfloat16
    const float *sums;     // of each group
    int64_t columns;
};

// One head's memory of past tokens, in pieces of `memoryPiece` tokens. Keys lie by channel, values by token.
constexpr int64_t memoryPiece = 128;
struct HeadMemory {
    const std::byte *const *pieces; // of all heads
    size_t keysAt;                  // in a piece, in bytes
    size_t valuesAt;
};

struct PackedKernels {
    // Fills `pairs` and `sums` for one row.
    void (*prepare)(const float *values, int64_t columns, uint32_t *pairs, float *sums);

    // 16 rows times one row of input.
    void (*multiply)(const uint8_t *rows, const PackedInput &x, float *y);

    // 32 rows times many rows of input; `yStep` floats lie between results. `notes` has room for packedNotes.
    void (*multiplyMany)(const uint8_t *rows, const PackedInput &x, int64_t count, float *y, int64_t yStep,
                         void *notes);

    // The same for weights that are halves: 16 rows, column by column.
    void (*multiplyHalves)(const void *rows, const PackedInput &x, float *y);

    // result = softmax(query × keys × scale) × values over the tokens [first, last); `scores` has room for
    // them, and for 32 more.
    void (*recall)(const float *query, int64_t channels, const HeadMemory &memory, int64_t first,
                   int64_t last, float scale, float *scores, float *result);
    void (*remember)(const float *key, const float *value, int64_t channels, std::byte *keys,
                     std::byte *values, int64_t place);

    // result = silu(gate) × up
    void (*gate)(const float *gate, const float *up, int64_t count, float *result);
};

constexpr int64_t packedNotes = 128 * 1024 + 64;

const PackedKernels &packedKernels();

} // namespace tindrel::compute
