/*
 * Holds the shape rules for operations that move, select or repeat elements, and for the few that
 * make values from settings, such as fill and range. arrangementShapes ties them to the names of
 * operations, and resultShapes calls them from there. Most need an axis, which axisOf reads and
 * turns into a place counted from the front. Settings such as "reps", "perm" or "begin" decide the
 * shape by their values, so these are read through the graph and checked before they are used as
 * indices.
 */
#include "compute/program/shape_rules.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tindrel::compute
{

namespace
{

// Rules that add an axis pass the rank plus one, so that -1 means a new axis behind the last.
size_t axisOf(const Graph &graph, const Node &node, size_t rank, int64_t otherwise = 0)
{
    return wrapAxis(graph.integer(node, "axis", otherwise), rank);
}

std::vector<Sizes> concat(const Graph &graph, const Node &node)
{
    const std::vector<Value *> &values = node.arguments.at("values");
    Sizes result = values.front()->shape;
    const size_t axis = axisOf(graph, node, result.size());
    // From here on the size on the axis is the running total of what has been joined.
    result[axis] = 0;
    for (const Value *value : values) {
        Sizes rest = value->shape;
        require(rest.size() == result.size(), "values with different numbers of dimensions can't be joined");
        // The total is put in place of the value's own size, so the whole shapes can be compared
        // at once. Joining {2, 3} and {2, 5} on axis 1 starts with {2, 0}; the first becomes {2,
        // 0}, matches and adds 3, the second becomes {2, 3}, matches and makes {2, 8}. The ranks
        // are compared before, as the axis might not exist in this value.
        const int64_t size = std::exchange(rest[axis], result[axis]);
        require(rest == result, "values that differ on another axis can't be joined");
        require(!graph.flag(node, "interleave") || size == values.front()->shape[axis],
                "values of different sizes can't be interleaved");
        result[axis] += size;
    }
    return {result};
}

std::vector<Sizes> stack(const Graph &graph, const Node &node)
{
    const std::vector<Value *> &values = node.arguments.at("values");
    Sizes result = values.front()->shape;
    for (const Value *value : values)
        require(value->shape == result, "values of different shapes can't be stacked");
    // Three values of {4, 5} become {3, 4, 5} on axis 0 and {4, 5, 3} on axis -1.
    const size_t axis = axisOf(graph, node, result.size() + 1);
    result.insert(result.begin() + std::ptrdiff_t(axis), int64_t(values.size()));
    return {result};
}

std::vector<Sizes> tile(const Graph &graph, const Node &node)
{
    Sizes result = graph.integers(node, "reps");
    const Sizes &x = shapeOf(node, "x");
    require(result.size() >= x.size(), "\"reps\" needs a number for each dimension");
    // Both lists are aligned at their end, and repeats beyond the rank of x stay as leading axes:
    // {2, 1, 3} on {4, 5} gives {2, 4, 15}. The casts keep the negative offsets signed.
    for (size_t i = 0; i < x.size(); i++)
        result.end()[-1 - std::ptrdiff_t(i)] *= x.end()[-1 - std::ptrdiff_t(i)];
    return {result};
}

std::vector<Sizes> fill(const Graph &graph, const Node &node)
{
    const Value *value = node.argument("value");
    require(!value || value->count() == 1, "the value to fill with should be one number");
    return {graph.integers(node, "shape")};
}

// The length follows from the numbers themselves, so they have to be known here: 0 to 10 in steps
// of 3 is 3.33, rounded up to the 4 values 0, 3, 6 and 9.
std::vector<Sizes> range(const Graph &graph, const Node &node)
{
    const auto number = [&](const char *name) {
        const std::vector<double> numbers = graph.numbers(node, name);
        require(numbers.size() == 1, "the argument \"" + std::string(name) + "\" must be one number");
        return numbers.front();
    };
    const double count = std::ceil((number("end") - number("start")) / number("step"));
    // A step that leads away from the end is refused, as 0 to 5 by -1 gives -5. So is 0 divided by
    // 0, since comparing NaN is false. An equal start and end with another step give an empty
    // range.
    require(count >= 0, "the range has no end");
    return {{toInteger(count)}};
}

std::vector<Sizes> gather(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x"), &indices = shapeOf(node, "indices");
    const size_t axis = axisOf(graph, node, x.size());
    const int64_t batches = graph.integer(node, "batch_dims", 0);
    // The batch count is checked first, so that the comparison stays within both shapes. The
    // leading batch axes must be the same in x and the indices.
    require(batches >= 0 && size_t(batches) <= std::min(axis, indices.size()) &&
                std::equal(indices.begin(), indices.begin() + batches, x.begin()),
            "the indices don't fit the batches");
    // The axis is replaced by the indices' axes behind the batches: {4, 5, 6} with indices {2, 3}
    // on axis 1 gives {4, 2, 3, 6}. With one batch axis, {2, 5, 6} and {2, 3} give {2, 3, 6}.
    // Indices of shape {} make the axis vanish.
    Sizes result(x.begin(), x.begin() + std::ptrdiff_t(axis));
    result.insert(result.end(), indices.begin() + batches, indices.end());
    result.insert(result.end(), x.begin() + std::ptrdiff_t(axis) + 1, x.end());
    return {result};
}

// The result has the shape of the indices. On the chosen axis they may be longer than x, on the
// others at most as long: for {4, 5} and axis 1, indices of {2, 9} fit.
std::vector<Sizes> gatherAlongAxis(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x"), &indices = shapeOf(node, "indices");
    const size_t axis = axisOf(graph, node, x.size());
    require(x.size() == indices.size(), "the indices need as many dimensions as the input");
    for (size_t i = 0; i < x.size(); i++)
        require(i == axis || indices[i] <= x[i], "the indices are larger than the input");
    return {indices};
}

// The last axis of the indices holds the coordinates of one pick, which use up that many axes of x
// behind the batches. For {4, 5, 6}, indices of {7, 2} pick 7 rows and give {7, 6}; with {7, 3}
// they pick single elements and give {7}.
std::vector<Sizes> gatherNd(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x"), &indices = shapeOf(node, "indices");
    const int64_t batches = graph.integer(node, "batch_dims", 0);
    require(!indices.empty() && batches >= 0 && batches < int64_t(indices.size()) &&
                indices.back() <= int64_t(x.size()) - batches &&
                std::equal(indices.begin(), indices.begin() + batches, x.begin()),
            "the indices don't fit the input");
    Sizes result(indices.begin(), indices.end() - 1);
    result.insert(result.end(), x.begin() + batches + indices.back(), x.end());
    return {result};
}

std::vector<Sizes> oneHot(const Graph &graph, const Node &node)
{
    Sizes result = shapeOf(node, "indices");
    for (const char *name : {"on_value", "off_value"})
        require(!node.has(name) || node.argument(name)->count() == 1,
                "the argument \"" + std::string(name) + "\" must be one number");
    // Indices of {2, 3} and a vector size of 10 give {2, 3, 10}, or {10, 2, 3} on axis 0.
    const size_t axis = axisOf(graph, node, result.size() + 1, -1);
    result.insert(result.begin() + std::ptrdiff_t(axis), graph.integer(node, "one_hot_vector_size", 0));
    return {result};
}

std::vector<Sizes> pad(const Graph &graph, const Node &node)
{
    Sizes result = shapeOf(node, "x");
    const Sizes padding = graph.integers(node, "pad");
    const std::string mode = graph.text(node, "mode", "constant");
    require(mode == "constant" || mode == "reflect" || mode == "replicate",
            "the padding mode \"" + mode + "\" is not supported");
    require(padding.size() % 2 == 0 && padding.size() / 2 <= result.size() &&
                (padding.empty() || std::ranges::min(padding) >= 0),
            "\"pad\" needs two values for each of the last dimensions");
    // The pairs belong to the last axes: {1, 1, 2, 2} on {1, 3, 8, 8} starts at axis 2 and gives
    // {1, 3, 10, 12}.
    const size_t first = result.size() - padding.size() / 2;
    for (size_t i = 0; i < padding.size(); i++) {
        // The size is taken from x and not from the result, which has already grown when the
        // second number of a pair is checked.
        const int64_t size = shapeOf(node, "x")[first + i / 2];
        // A reflection leaves out the edge itself, so 4 elements can supply at most 3.
        require(mode != "reflect" || padding[i] < size, "a reflection is wider than the value");
        require(padding[i] <= INT32_MAX, "\"pad\" is out of range");
        result[first + i / 2] += padding[i];
    }
    return {result};
}

std::vector<Sizes> topK(const Graph &graph, const Node &node)
{
    Sizes result = shapeOf(node, "x");
    const size_t axis = axisOf(graph, node, result.size(), -1);
    const int64_t count = graph.integer(node, "k", 1);
    require(count >= 1 && count <= result[axis],
            "there are no " + std::to_string(count) + " values to choose");
    result[axis] = count;
    // The operation has two results, and both have the same shape.
    return {result, result};
}

std::vector<Sizes> ordered(const Graph &graph, const Node &node)
{
    // Only the check of the axis matters here, as ordering keeps the shape. The default is the
    // last axis for argsort and the first for the others.
    axisOf(graph, node, shapeOf(node, "x").size(), node.operation == "argsort" ? -1 : 0);
    return same(graph, node);
}

std::vector<Sizes> reversed(const Graph &graph, const Node &node)
{
    for (const int64_t axis : graph.integers(node, "axes"))
        wrapAxis(axis, shapeOf(node, "x").size());
    return same(graph, node);
}

std::vector<Sizes> transpose(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x");
    std::vector<bool> isUsed(x.size());
    Sizes result;
    // The axes of x are taken in the order given: {2, 0, 1} turns {4, 5, 6} into {6, 4, 5}. No
    // axis twice, and as many as x has, together mean that none is left out.
    for (const int64_t axis : graph.integers(node, "perm")) {
        const size_t place = wrapAxis(axis, x.size());
        require(!isUsed[place], "\"perm\" names an axis twice");
        isUsed[place] = true;
        result.push_back(x[place]);
    }
    require(result.size() == x.size(), "\"perm\" needs a number for each dimension");
    return {result};
}

std::vector<Sizes> band(const Graph &graph, const Node &node)
{
    require(shapeOf(node, "x").size() >= 2, "the input should be a matrix");
    return same(graph, node);
}

std::vector<Sizes> slice(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x"), one(x.size(), 1), none(x.size(), 0);
    const Sizes begin = graph.integers(node, "begin"), end = graph.integers(node, "end"),
                stride = graph.integers(node, "stride", one),
                fromStart = graph.integers(node, "begin_mask", none),
                toEnd = graph.integers(node, "end_mask", none),
                single = graph.integers(node, "squeeze_mask", none);
    // The loop below reads all six lists at each axis, so their lengths are settled first.
    for (const Sizes *sizes : {&begin, &end, &stride, &fromStart, &toEnd, &single})
        require(sizes->size() == x.size(), "a slice needs one value for each dimension");
    Sizes result;
    for (size_t i = 0; i < x.size(); i++) {
        const auto place = [size = x[i]](int64_t index) { return index < 0 ? index + size : index; };
        // A squeezed axis picks one place and vanishes from the result; its end and stride aren't
        // looked at. Here the index must lie inside, while the bounds of a range are only clamped.
        if (single[i]) {
            require(place(begin[i]) >= 0 && place(begin[i]) < x[i], "the slice lies outside the input");
            continue;
        }
        require(stride[i] != 0, "a slice can't have steps of 0");
        // With a size of 10, begin 2, end 9 and stride 3 the count is (7 + 2) / 3 = 3, for the
        // places 2, 5 and 8.
        int64_t first = fromStart[i] ? 0 : place(begin[i]), last = toEnd[i] ? x[i] : place(end[i]);
        // With a size of 10, begin 8, end 2 and stride -2, first becomes 1 and last 7, which again
        // makes 3, for the places 8, 6 and 4. The masks follow the direction of the steps, so
        // "begin_mask" starts at the last element.
        if (stride[i] < 0) { // the same on the reversed value
            first = fromStart[i] ? 0 : x[i] - 1 - first;
            last = toEnd[i] ? x[i] : x[i] - 1 - last;
        }
        first = std::clamp<int64_t>(first, 0, x[i]);
        // The end is never below the start, so bounds in the wrong order give 0 elements and no
        // negative count.
        last = std::clamp(last, first, x[i]);
        const int64_t step = std::min(std::abs(stride[i]), x[i]);
        result.push_back((last - first + step - 1) / step);
    }
    return {result};
}

} // namespace

// The table is built at the first call and then shared. A name that is in none of the tables is
// judged by resultShapes from its prefix or class.
const ShapeRules &arrangementShapes()
{
    static const ShapeRules rules{
        {"argsort", ordered},
        {"band_part", band},
        {"cast", same},
        {"concat", concat},
        {"cumsum", ordered},
        {"fill", fill},
        {"gather", gather},
        {"gather_along_axis", gatherAlongAxis},
        {"gather_nd", gatherNd},
        {"identity", same},
        {"one_hot", oneHot},
        {"pad", pad},
        {"range_1d", range},
        {"reverse", reversed},
        {"slice_by_index", slice},
        {"stack", stack},
        {"tile", tile},
        {"topk", topK},
        {"transpose", transpose},
    };
    return rules;
}

} // namespace tindrel::compute
