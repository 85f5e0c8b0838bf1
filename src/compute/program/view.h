#pragma once

#include "compute/program/array.h"

#include <optional>

namespace tindrel::compute
{

// A part of a buffer, seen as a value: element (i, j, …) lies at offset + i * strides[0] + j * strides[1] + …
struct View {
    int buffer = -1;
    int64_t offset = 0;
    Sizes shape;
    Sizes strides;

    bool operator==(const View &) const = default;
    int64_t count() const { return elementCount(shape); }
};

// The axes of a value from the outermost to the innermost in memory.
Sizes memoryOrder(const View &view);
Sizes rowMajor(size_t rank);
Sizes channelsLast(size_t rank); // of [batch, channels, spatial…]

// All of a buffer, without gaps, its axes in the given order.
View denseView(int buffer, const Sizes &shape, const Sizes &order);

View permuted(const View &view, const Sizes &axes);
View sliced(const View &view, size_t axis, int64_t first, int64_t count);
std::optional<View> reshaped(const View &view, const Sizes &shape);

// Rows of channels that lie side by side in memory: what matrix products and norms work on.
struct Rows {
    int64_t count = 0;
    int64_t channels = 0;
    int64_t step = 0; // from one row to the next
};
std::optional<Rows> asRows(const View &view, size_t channelAxis);

} // namespace tindrel::compute
