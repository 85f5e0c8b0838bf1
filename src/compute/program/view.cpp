/*
 * Describes and rearranges parts of buffers by offset, shape and strides alone, without touching
 * an element. Strides are counted in elements. The functions return new views, or nothing where
 * the layout in memory doesn't allow the wanted form without copying; asRows builds on permuted
 * and reshaped to find out.
 */
#include "compute/program/view.h"

#include <algorithm>
#include <numeric>

namespace tindrel::compute
{

Sizes memoryOrder(const View &view)
{
    // The stable sort keeps axes with equal strides in row-major order, so the result is well
    // defined for axes of size 1 too.
    Sizes result = rowMajor(view.shape.size());
    std::ranges::stable_sort(result, std::ranges::greater(),
                             [&](int64_t axis) { return view.strides[size_t(axis)]; });
    return result;
}

Sizes rowMajor(size_t rank)
{
    Sizes result(rank);
    std::iota(result.begin(), result.end(), 0);
    return result;
}

Sizes channelsLast(size_t rank)
{
    Sizes result = rowMajor(rank);
    // Moves the channels to the end: rank 4 gives {0, 2, 3, 1}. Up to rank 2 there is nothing to
    // move.
    if (rank > 2)
        std::rotate(result.begin() + 1, result.begin() + 2, result.end());
    return result;
}

View denseView(int buffer, const Sizes &shape, const Sizes &order)
{
    View result{buffer, 0, shape, Sizes(shape.size())};
    int64_t stride = 1;
    // Goes from the innermost axis outwards. Shape {2, 3, 4, 5} in the order {0, 2, 3, 1} gets the
    // strides {60, 1, 15, 3}.
    for (size_t i = order.size(); i-- > 0; stride *= shape[size_t(order[i])])
        result.strides[size_t(order[i])] = stride;
    return result;
}

View permuted(const View &view, const Sizes &axes)
{
    View result{view.buffer, view.offset, {}, {}};
    for (int64_t axis : axes) {
        result.shape.push_back(view.shape[size_t(axis)]);
        result.strides.push_back(view.strides[size_t(axis)]);
    }
    return result;
}

View sliced(const View &view, size_t axis, int64_t first, int64_t count)
{
    View result = view;
    result.offset += first * view.strides[axis];
    result.shape[axis] = count;
    return result;
}

std::optional<View> reshaped(const View &view, const Sizes &shape)
{
    if (elementCount(shape) != view.count())
        return {};
    // Runs of axes that lie without gaps in each other are cut anew, from the innermost outwards.
    View result{view.buffer, view.offset, shape, Sizes(shape.size())};
    size_t next = shape.size();
    int64_t stride = view.strides.empty() ? 1 : view.strides.back(), size = 1, taken = 1;
    for (size_t axis = view.shape.size(); axis-- > 0;) {
        size *= view.shape[axis];
        // An axis of size 1 is never stepped along, so its stride can't break a run.
        const bool continues =
            axis > 0 && (view.shape[axis - 1] == 1 || view.strides[axis - 1] == size * stride);
        if (continues)
            continue;
        while (next > 0 && (taken < size || shape[next - 1] == 1)) {
            result.strides[--next] = taken * stride;
            taken *= shape[next];
        }
        // The new axes must end where the run ends. Shape {2, 3} with strides {4, 1} has a gap
        // after 3 elements, so {6} takes 6 and is refused. A view without elements is refused as
        // well, since `taken` doesn't reach 0.
        if (taken != size)
            return {};
        if (axis > 0)
            stride = view.strides[axis - 1];
        size = taken = 1;
    }
    while (next > 0) // only ones are left
        result.strides[--next] = 1;
    return result;
}

std::optional<Rows> asRows(const View &view, size_t channelAxis)
{
    const int64_t channels = view.shape[channelAxis];
    if (view.strides[channelAxis] != 1 && channels != 1)
        return {};
    Sizes axes = rowMajor(view.shape.size());
    axes.erase(axes.begin() + std::ptrdiff_t(channelAxis));
    const View others = permuted(view, axes);
    const int64_t count = others.count();
    // Succeeds only if one step leads from each row to the next. An image {1, 3, 4, 5} with its
    // channels last gives 20 rows of 3 channels with step 3.
    const std::optional<View> rows = reshaped(others, {count});
    if (!rows)
        return {};
    return Rows{count, channels, count == 1 ? channels : rows->strides.front()};
}

} // namespace tindrel::compute
