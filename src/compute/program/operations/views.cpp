/*
 * Changes the type, shape, order or extent of a value. Results lie in the memory of `x` where
 * sizes, strides and an offset can express them; type conversions, flips and some reshapes need
 * new memory. Operations that add, drop or cut dimensions do so one at a time, so the order in
 * which they go through the axes matters. The table at the end also serves to classify names:
 * being in it means that a result may share memory with the input.
 */
#include "compute/program/operations/call.h"

#include <algorithm>

// Operations that look at their input in another way. They copy only what cannot be had without.

namespace tindrel::compute
{

namespace
{

Results identity(const Call &call)
{
    return {call.tensor("x")};
}

// Reals have one type while a program runs.
Results cast(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const std::string type = call.text("dtype", "fp32");
    if (type == "bool")
        return {x != 0};
    // Names starting with "fp" or "bf" give 32-bit floats and all others but "bool" give 64-bit
    // integers, whatever width the name says. The fraction is cut off: 1.7 becomes 1 and -1.7
    // becomes -1. A value that already has the type is returned without a copy.
    const bool isReal = type.find("fp") == 0 || type.find("bf") == 0;
    return {x.to(isReal ? at::kFloat : at::kLong)};
}

Results reshape(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    Sizes shape = call.integers("shape");
    // For `x` of shape {2, 3}, the shape {0, -1} becomes {2, -1}, and `reshape` works out the -1.
    // In an empty value 0 is a real size, so it is left alone there.
    for (size_t i = 0; i < shape.size() && int64_t(i) < x.dim(); i++)
        if (shape[i] == 0 && x.numel() > 0) // 0 keeps the size
            shape[i] = x.size(int64_t(i));
    return {x.reshape(shape)};
}

Results transpose(const Call &call)
{
    return {call.tensor("x").permute(call.integers("perm"))};
}

Results expandDimensions(const Call &call)
{
    at::Tensor x = call.tensor("x");
    Sizes axes = call.integers("axes");
    // The axes count in the result, so they are wrapped by its rank. For {2, 3} with axes 0 and -1
    // that rank is 4, the axes are 0 and 3, and the shape goes to {1, 2, 3} and then {1, 2, 3, 1}.
    // Ascending order makes each axis right at the time it is inserted.
    for (int64_t &axis : axes)
        axis = wrapAxis(axis, x.dim() + int64_t(axes.size()));
    std::sort(axes.begin(), axes.end());
    for (int64_t axis : axes)
        x = x.unsqueeze(axis);
    return {x};
}

Results squeeze(const Call &call)
{
    at::Tensor x = call.tensor("x");
    if (!call.has("axes"))
        return {x.squeeze()};
    Sizes axes = call.integers("axes");
    for (int64_t &axis : axes)
        axis = wrapAxis(axis, x.dim());
    // Last axis first, since dropping a dimension renumbers those after it. An axis whose size
    // isn't 1 is left as it is.
    std::sort(axes.rbegin(), axes.rend());
    for (int64_t axis : axes)
        x = x.squeeze(axis);
    return {x};
}

Results split(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const int64_t axis = wrapAxis(call.integer("axis", 0), x.dim());
    if (call.has("split_sizes"))
        return at::split_with_sizes(x, call.integers("split_sizes"), axis);
    const int64_t parts = call.integer("num_splits");
    // `at::split` takes the size of a part, not their number: 7 in 3 parts would be cut by 2 and
    // give 4 pieces.
    if (parts < 1 || x.size(axis) % parts != 0)
        throw std::invalid_argument("a size of " + std::to_string(x.size(axis)) + " has no " +
                                    std::to_string(parts) + " equal parts");
    return at::split(x, x.size(axis) / parts, axis);
}

Results sliceByIndex(const Call &call)
{
    at::Tensor x = call.tensor("x");
    const int64_t rank = x.dim();
    const Sizes begin = call.integers("begin"), end = call.integers("end");
    const Sizes stride = call.integers("stride", Sizes(size_t(rank), 1)), none(size_t(rank), 0);
    const Sizes fromStart = call.integers("begin_mask", none), toEnd = call.integers("end_mask", none);
    const Sizes single = call.integers("squeeze_mask", none);
    for (const Sizes *sizes : {&begin, &end, &stride, &fromStart, &toEnd, &single})
        if (int64_t(sizes->size()) != rank)
            throw std::invalid_argument("a slice needs one value for each dimension");
    // From the last dimension to the first, because `select` drops one and would renumber those
    // after it.
    for (size_t i = size_t(rank); i-- > 0;) {
        const int64_t axis = int64_t(i), size = x.size(axis);
        const auto wrap = [size](int64_t index) { return index < 0 ? index + size : index; };
        if (single[i]) {
            // A single index ignores the end, the stride and both masks of its dimension.
            x = x.select(axis, begin[i]);
            continue;
        }
        const int64_t step = stride[i];
        if (step > 0) {
            x = x.slice(axis, fromStart[i] ? 0 : wrap(begin[i]), toEnd[i] ? size : wrap(end[i]), step);
        } else { // backwards: the same on the reversed value
            // The library takes only positive steps. Place k lies at size - 1 - k after the flip,
            // so for size 5, begin 3, end 0 and stride -2 this takes places 1 and 3 of the flipped
            // value, which are 3 and 1 of the original; the end stays excluded.
            const int64_t first = fromStart[i] ? 0 : size - 1 - wrap(begin[i]);
            const int64_t last = toEnd[i] ? size : size - 1 - wrap(end[i]);
            x = x.flip(axis).slice(axis, first, last, -step);
        }
    }
    return {x};
}

Results sliceBySize(const Call &call)
{
    at::Tensor x = call.tensor("x");
    const Sizes begin = call.integers("begin"), size = call.integers("size");
    if (int64_t(begin.size()) != x.dim() || begin.size() != size.size())
        throw std::invalid_argument("a slice needs one value for each dimension");
    for (size_t i = 0; i < begin.size(); i++) {
        const int64_t axis = int64_t(i);
        // A negative size takes everything from `begin` on: begin 1 of 3 elements leaves 2.
        x = x.narrow(axis, begin[i], size[i] < 0 ? x.size(axis) - begin[i] : size[i]);
    }
    return {x};
}

Results flatten(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const int64_t axis = call.integer("axis", 1);
    // The dimensions before the axis are multiplied into rows, the rest become columns: {2, 3, 4}
    // gives {6, 4} for axis 2 or -1, and {1, 24} for axis 0.
    int64_t rows = 1;
    for (int64_t i = 0; i < (axis < 0 ? axis + x.dim() : axis); i++)
        rows *= x.size(i);
    return {x.reshape({rows, -1})};
}

Results crop(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    // Each pair says how much to cut off at the start and at the end, not where to begin and stop:
    // 1 0 on a height of 2 leaves the second row. `at` throws if a pair is incomplete.
    const std::vector<int64_t> rows = call.integers("crop_height"), columns = call.integers("crop_width");
    return {x.slice(-2, rows.at(0), x.size(-2) - rows.at(1))
                .slice(-1, columns.at(0), x.size(-1) - columns.at(1))};
}

} // namespace

const OperationTable &viewOperations()
{
    static const OperationTable table{
        {"cast", cast},
        {"crop", crop},
        {"expand_dims", expandDimensions},
        {"flatten2d", flatten},
        {"identity", identity},
        {"reshape", reshape},
        {"slice_by_index", sliceByIndex},
        {"slice_by_size", sliceBySize},
        {"split", split},
        {"squeeze", squeeze},
        {"transpose", transpose},
    };
    return table;
}

} // namespace tindrel::compute
