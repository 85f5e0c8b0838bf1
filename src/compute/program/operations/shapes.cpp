/*
 * Joins, repeats, indexes, pads, sorts and reduces tensors. Each operation takes its arguments by
 * name from a `Call`, fills in defaults for optional ones and returns a list of tensors;
 * `shapeOperations` maps program names to these functions. Negative axes and indices are wrapped
 * here wherever the code computes with them or the tensor library would refuse them. Most
 * reductions are small functions with one common signature, which the template `reduce` turns into
 * operations by reading the axes and `keep_dims` for them.
 */
#include "compute/program/operations/call.h"

#include <numeric>

namespace tindrel::compute
{

namespace
{

Results concat(const Call &call)
{
    const std::vector<at::Tensor> values = call.tensors("values");
    // Wrapped here because `axis + 1` is used below; with -1 that would be 0, the wrong end.
    const int64_t axis = wrapAxis(call.integer("axis", 0), values.front().dim());
    if (!call.flag("interleave"))
        return {at::cat(values, axis)};
    // Stacking puts the values side by side in a new dimension right after `axis`, and flattening
    // merges the two. Two values of shape {2, 3} on axis 0 become {2, 2, 3}, then {4, 3} with rows
    // a0, b0, a1, b1. The values must have equal shapes.
    return {at::stack(values, axis + 1).flatten(axis, axis + 1)};
}

Results stack(const Call &call)
{
    // The axis is not wrapped by the rank of a value, because the result has one dimension more:
    // -1 means a new last dimension.
    return {at::stack(call.tensors("values"), call.integer("axis", 0))};
}

Results tile(const Call &call)
{
    // `repeat` needs at least one count for each dimension of `x`; additional counts in front add
    // new leading dimensions.
    return {call.tensor("x").repeat(call.integers("reps"))};
}
Results reverse(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    // Without "axes" every dimension is reversed.
    Sizes all(size_t(x.dim()), 0);
    std::iota(all.begin(), all.end(), 0);
    return {x.flip(call.integers("axes", all))};
}

Results shapeOf(const Call &call)
{
    const Sizes shape = call.tensor("x").sizes().vec();
    return {at::tensor(shape, at::kLong)};
}

Results fill(const Call &call)
{
    const at::Tensor value = call.has("value") ? call.tensor("value") : at::zeros({});
    // `expand` repeats elements by strides of 0, so many places share memory; `contiguous` then
    // gives each place its own.
    return {value.expand(call.integers("shape")).contiguous()};
}

Results range(const Call &call)
{
    const at::Tensor start = call.tensor("start"), end = call.tensor("end"), step = call.tensor("step");
    // One real among the three makes the whole range real. The defaults below are never used,
    // since `tensor` has already thrown for a missing argument.
    if (start.is_floating_point() || end.is_floating_point() || step.is_floating_point())
        return {at::arange(call.real("start", 0), call.real("end", 0), call.real("step", 1), at::kFloat)};
    return {at::arange(call.integer("start"), call.integer("end"), call.integer("step"), at::kLong)};
}

// Takes whole slices along `axis`; with batch dimensions, each batch has indices of its own.
Results gather(const Call &call)
{
    at::Tensor x = call.tensor("x"), indices = call.tensor("indices").to(at::kLong);
    const int64_t axis = wrapAxis(call.integer("axis", 0), x.dim());
    const int64_t batches = call.integer("batch_dims", 0);
    // `index_select` refuses negative indices, so they are counted from the end here: -1 on a size
    // of 3 becomes 2.
    indices = at::where(indices < 0, indices + x.size(axis), indices);
    // The result has the sizes of `x` before the axis, those of the indices after their batch
    // dimensions, then those of `x` after the axis. For `x` {2, 3}, indices {2, 1}, axis 1 and one
    // batch dimension that is {2} + {1} + {} = {2, 1}.
    Sizes shape = x.sizes().slice(0, size_t(axis)).vec();
    const auto tail = indices.sizes().slice(size_t(batches));
    shape.insert(shape.end(), tail.begin(), tail.end());
    const auto rest = x.sizes().slice(size_t(axis) + 1);
    shape.insert(shape.end(), rest.begin(), rest.end());
    // `index_select` takes a flat list of indices, so their shape is restored afterwards.
    if (batches == 0)
        return {x.index_select(axis, indices.flatten()).reshape(shape)};

    // All batch dimensions are merged into one, so that a single loop goes through them whatever
    // their number.
    int64_t count = 1;
    for (int64_t i = 0; i < batches; i++)
        count *= x.size(i);
    Sizes flat = x.sizes().slice(size_t(batches)).vec();
    flat.insert(flat.begin(), count);
    x = x.reshape(flat);
    indices = indices.reshape({count, -1});
    std::vector<at::Tensor> parts;
    // `x[i]` has lost the batch dimensions, so the axis moves forward by as many; it must not lie
    // among them. With rows 1 2 3 and 4 5 6 and indices 2 and 0, the parts are 3 and 4.
    for (int64_t i = 0; i < count; i++)
        parts.push_back(x[i].index_select(axis - batches, indices[i]));
    return {at::stack(parts).reshape(shape)};
}

Results gatherAlongAxis(const Call &call)
{
    const at::Tensor x = call.tensor("x"), indices = call.tensor("indices").to(at::kLong);
    const int64_t axis = wrapAxis(call.integer("axis", 0), x.dim());
    // Here each index picks one element, not a slice, and the result has the shape of the indices.
    // On rows 1 2 3 and 4 5 6, axis 0 with indices 1 0 1 gives 4 2 6.
    return {at::gather(x, axis, at::where(indices < 0, indices + x.size(axis), indices))};
}

Results gatherNd(const Call &call)
{
    const at::Tensor x = call.tensor("x"), indices = call.tensor("indices").to(at::kLong);
    // The last dimension of the indices holds one position of `depth` coordinates. Dimensions of
    // `x` beyond the batches and these coordinates are taken whole.
    const int64_t batches = call.integer("batch_dims", 0), depth = indices.size(-1);
    std::vector<c10::optional<at::Tensor>> positions;
    for (int64_t i = 0; i < batches; i++) {
        // Each batch dimension is indexed by its own counter, shaped to broadcast against the
        // others. With indices of shape {4, 5, 1} and one batch dimension the counter 0 to 3 has
        // shape {4, 1}, so position (i, j) reads from batch i.
        Sizes shape(size_t(indices.dim() - 1), 1);
        shape.at(size_t(i)) = x.size(i);
        positions.emplace_back(at::arange(x.size(i), at::kLong).view(shape));
    }
    for (int64_t i = 0; i < depth; i++)
        positions.emplace_back(indices.select(-1, i));
    return {x.index(c10::List<c10::optional<at::Tensor>>(positions))};
}

Results bandPart(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const int64_t lower = call.integer("lower", -1), upper = call.integer("upper", -1);
    const at::Tensor row = at::arange(x.size(-2), at::kLong).unsqueeze(1);
    const at::Tensor column = at::arange(x.size(-1), at::kLong).unsqueeze(0);
    // A negative limit keeps that whole side of the diagonal. With `lower` 0 and `upper` -1, the
    // element in row 1, column 0 goes, since 1 - 0 > 0, and everything on or above the diagonal
    // stays.
    at::Tensor kept = at::ones({x.size(-2), x.size(-1)}, at::kBool);
    if (lower >= 0)
        kept = kept & (row - column <= lower);
    if (upper >= 0)
        kept = kept & (column - row <= upper);
    // The zero takes the type of `x`, so the result keeps it too; the mask broadcasts over the
    // leading dimensions.
    return {at::where(kept, x, at::zeros({}, x.options()))};
}

Results cumulativeSum(const Call &call)
{
    at::Tensor x = call.tensor("x");
    const int64_t axis = wrapAxis(call.integer("axis", 0), x.dim());
    const bool isReversed = call.flag("reverse");
    // Summing from the end is done by flipping, summing and flipping back. Exclusive and reversed,
    // 1 2 3 becomes 3 2 1, sums to 3 5 6, loses its own elements to give 0 3 5, and ends as 5 3 0.
    // The subtraction must come before the last flip, while `x` and the sums run the same way.
    if (isReversed)
        x = x.flip(axis);
    at::Tensor sums = at::cumsum(x, axis);
    if (call.flag("exclusive"))
        sums = sums - x;
    return {isReversed ? sums.flip(axis) : sums};
}

Results oneHot(const Call &call)
{
    const at::Tensor indices = call.tensor("indices").to(at::kLong);
    const int64_t size = call.integer("one_hot_vector_size");
    const int64_t axis = call.integer("axis", -1);
    const at::Tensor on = call.has("on_value") ? call.tensor("on_value") : at::ones({}, at::kLong);
    const at::Tensor off = call.has("off_value") ? call.tensor("off_value") : at::zeros({}, at::kLong);
    // Each index is compared with 0 to `size` - 1 in a new last dimension. An index outside that
    // range, negative ones included, matches nothing and gives only `off`.
    const at::Tensor hit = indices.unsqueeze(-1) == at::arange(size, at::kLong);
    return {at::where(hit, on, off).movedim(-1, axis)};
}

Results pad(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const Sizes padding = call.integers("pad");
    const std::string mode = call.text("mode", "constant");
    // The pairs belong to the last dimensions: four values on a value of rank 4 leave the first
    // two dimensions alone.
    const int64_t rank = x.dim(), padded = int64_t(padding.size()) / 2;
    if (padding.size() % 2 || padded > rank)
        throw std::invalid_argument("\"pad\" needs two values for each of the last dimensions");
    if (mode == "constant") {
        // The pairs change places but keep their inner order: 1 0 0 1 becomes 0 1 1 0.
        Sizes backwards; // the tensor library starts at the last dimension
        for (size_t i = padding.size(); i > 0; i -= 2)
            backwards.insert(backwards.end(), {padding[i - 2], padding[i - 1]});
        return {at::constant_pad_nd(x, backwards, call.real("constant_val", 0))};
    }
    if (mode != "reflect" && mode != "replicate")
        throw std::invalid_argument("the padding mode \"" + mode + "\" is not supported");
    // The other modes build, for each padded axis, a list of the places to read from, and gather
    // along it.
    at::Tensor result = x;
    for (int64_t i = 0; i < padded; i++) {
        const int64_t axis = rank - padded + i, size = x.size(axis);
        at::Tensor index = at::arange(-padding[size_t(2 * i)], size + padding[size_t(2 * i + 1)], at::kLong);
        if (mode == "reflect") {
            // Keeps each padding below the size, so that one mirroring at each end is enough.
            if (padding[size_t(2 * i)] >= size || padding[size_t(2 * i + 1)] >= size)
                throw std::invalid_argument("a reflection is wider than the value");
            // Mirrors at place 0, then at the last place, without repeating the edge. For size 3
            // and padding 2 and 1 the list -2 -1 0 1 2 3 becomes 2 1 0 1 2 1.
            index = (size - 1) - at::abs((size - 1) - at::abs(index));
        } else {
            index = at::clamp(index, 0, size - 1);
        }
        result = result.index_select(axis, index);
    }
    return {result};
}

Results topK(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const auto [values, indices] =
        at::topk(x, call.integer("k", 1), call.integer("axis", -1), !call.flag("ascending"));
    return {values, indices};
}

Results argumentSort(const Call &call)
{
    // Largest first unless "ascending" is set, as in `topK`.
    return {at::argsort(call.tensor("x"), call.integer("axis", -1), !call.flag("ascending"))};
}

Results nonZero(const Call &call)
{
    // One row of coordinates for each non-zero element, so the shape of the result depends on the
    // values and not just on the shape of `x`.
    return {at::nonzero(call.tensor("x"))};
}

// ---- Reductions ----

Sizes axesOf(const Call &call, const at::Tensor &x)
{
    // Missing axes mean all of them, written out as a list because `product` loops over it.
    Sizes all(size_t(x.dim()), 0);
    std::iota(all.begin(), all.end(), 0);
    return call.integers("axes", all);
}

// The reduction is a template argument, not a parameter, so each instance has the plain signature
// the table needs.
template <at::Tensor (*function)(const at::Tensor &, at::IntArrayRef, bool)>
Results reduce(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    return {function(x, axesOf(call, x), call.flag("keep_dims"))};
}

using Axes = at::IntArrayRef;
at::Tensor maximum(const at::Tensor &x, Axes axes, bool keep)
{
    return at::amax(x, axes, keep);
}
at::Tensor minimum(const at::Tensor &x, Axes axes, bool keep)
{
    return at::amin(x, axes, keep);
}
at::Tensor sum(const at::Tensor &x, Axes axes, bool keep)
{
    return at::sum(x, axes, keep);
}
at::Tensor mean(const at::Tensor &x, Axes axes, bool keep)
{
    // The library takes no mean of integers, hence the conversion.
    return at::mean(x.to(at::kFloat), axes, keep);
}
at::Tensor sumOfSquares(const at::Tensor &x, Axes axes, bool keep)
{
    return at::sum(x * x, axes, keep);
}
at::Tensor absoluteSum(const at::Tensor &x, Axes axes, bool keep)
{
    return at::sum(at::abs(x), axes, keep);
}
at::Tensor norm(const at::Tensor &x, Axes axes, bool keep)
{
    return at::sqrt(at::sum(x * x, axes, keep));
}
at::Tensor logSum(const at::Tensor &x, Axes axes, bool keep)
{
    return at::log(at::sum(x, axes, keep));
}
at::Tensor logSumExp(const at::Tensor &x, Axes axes, bool keep)
{
    // Unlike a plain log of a sum of exponentials, this doesn't overflow for large elements; e^100
    // alone is beyond 32-bit floats.
    return at::logsumexp(x, axes, keep);
}

// `prod` takes one axis at a time. Reduced dimensions stay with size 1 during the loop, so the
// remaining axes keep their numbers, and the final reshape drops them unless `keep` is set. A {2,
// 3} value of 1 to 6 goes to {1, 3} with 4 10 18, then {1, 1} with 720, then {}.
at::Tensor product(const at::Tensor &x, Axes axes, bool keep)
{
    at::Tensor result = x;
    for (int64_t axis : axes)
        result = result.prod(axis, true);
    Sizes shape;
    for (int64_t i = 0; i < x.dim(); i++) {
        // Axes may be negative, so they are wrapped before they are compared with `i`.
        const bool isReduced =
            std::any_of(axes.begin(), axes.end(), [&](int64_t axis) { return wrapAxis(axis, x.dim()) == i; });
        if (keep || !isReduced)
            shape.push_back(result.size(i));
    }
    return result.reshape(shape);
}

Results largestIndex(const Call &call)
{
    return {at::argmax(call.tensor("x"), call.integer("axis", -1), call.flag("keep_dims"))};
}

Results smallestIndex(const Call &call)
{
    return {at::argmin(call.tensor("x"), call.integer("axis", -1), call.flag("keep_dims"))};
}

} // namespace

const OperationTable &shapeOperations()
{
    // Built at the first call and shared from then on, so references and iterators into it stay
    // valid.
    static const OperationTable table{
        {"argsort", argumentSort},
        {"band_part", bandPart},
        {"concat", concat},
        {"cumsum", cumulativeSum},
        {"fill", fill},
        {"gather", gather},
        {"gather_along_axis", gatherAlongAxis},
        {"gather_nd", gatherNd},
        {"non_zero", nonZero},
        {"one_hot", oneHot},
        {"pad", pad},
        {"range_1d", range},
        {"reduce_argmax", largestIndex},
        {"reduce_argmin", smallestIndex},
        {"reduce_l1_norm", reduce<absoluteSum>},
        {"reduce_l2_norm", reduce<norm>},
        {"reduce_log_sum", reduce<logSum>},
        {"reduce_log_sum_exp", reduce<logSumExp>},
        {"reduce_max", reduce<maximum>},
        {"reduce_mean", reduce<mean>},
        {"reduce_min", reduce<minimum>},
        {"reduce_prod", reduce<product>},
        {"reduce_sum", reduce<sum>},
        {"reduce_sum_square", reduce<sumOfSquares>},
        {"reverse", reverse},
        {"shape", shapeOf},
        {"stack", stack},
        {"tile", tile},
        {"topk", topK},
    };
    return table;
}

} // namespace tindrel::compute
