/*
 * Finds the shapes of an operation's results before anything is computed. resultShapes looks the
 * operation's name up in three tables, the one here and those of the image and arrangement rules.
 * Failing that, it takes the rule for reductions, and then one by the operation's class. A rule
 * reads shapes with shapeOf and settings through the graph, checks them with require, and so ends
 * in a ModelError when the arguments don't fit. readWindow turns strides, dilations and padding
 * into one form for the convolution here and for pooling.
 */
#include "compute/program/shape_rules.h"

#include "compute/error.h"

#include <algorithm>

namespace tindrel::compute
{

// The reference points into the argument's value, so it lasts no longer than that value. Optional
// arguments are looked up with node.argument instead, as a missing one throws here.
const Sizes &shapeOf(const Node &node, const std::string &argument)
{
    const Value *value = node.argument(argument);
    if (!value)
        throw ModelError("the argument \"" + argument + "\" is missing");
    return value->shape;
}

// Callers build the text before the call, even when the condition holds. Whatever the text reads,
// such as x[1], must therefore have been checked by an earlier require.
void require(bool condition, const std::string &what)
{
    if (!condition)
        throw ModelError(what);
}

std::vector<Sizes> same(const Graph &, const Node &node)
{
    return {shapeOf(node, "x")};
}

namespace
{

// Shapes are aligned at their last axis, and the longer one gives the leading axes: {4, 1, 3} with
// {2, 1} becomes {4, 2, 3}. An empty shape leaves the other as it is.
Sizes broadcast(const Sizes &a, const Sizes &b)
{
    Sizes result = a.size() >= b.size() ? a : b;
    const Sizes &shorter = a.size() >= b.size() ? b : a;
    for (size_t i = 0; i < shorter.size(); i++) {
        int64_t &size = result[result.size() - 1 - i];
        const int64_t other = shorter[shorter.size() - 1 - i];
        require(size == other || size == 1 || other == 1,
                "sizes " + std::to_string(size) + " and " + std::to_string(other) + " don't fit together");
        // A size of 1 gives way to the other even if that is 0, so {1} with {0} is {0}; the larger
        // of the two would be wrong.
        size = size == 1 ? other : size;
    }
    return result;
}

// Folds the shapes of the arguments together, starting from the empty shape, which changes
// nothing. The names left out are settings, and their shapes must not widen the result.
std::vector<Sizes> elementwise(const Graph &, const Node &node)
{
    Sizes result;
    for (const auto &[name, values] : node.arguments)
        if (name != "alpha" && name != "beta" && name != "epsilon" && name != "dtype" && name != "mode")
            for (const Value *value : values)
                result = broadcast(result, value->shape);
    return {result};
}

std::vector<Sizes> parametricRelu(const Graph &, const Node &node)
{
    const Sizes &x = shapeOf(node, "x");
    const int64_t count = node.argument("alpha")->count();
    // The rank is tested before x[1] is read. For an x of {1, 8, 4, 4}, alpha holds either 1
    // number or 8.
    require(count == 1 || (x.size() >= 2 && count == x[1]), "\"alpha\" needs a number for each channel");
    return {x};
}

// Gamma and beta have a number for each place on the axes that are normalised.
std::vector<Sizes> layerNorm(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x");
    int64_t count = 1;
    // For an x of {2, 5, 8} and axes {1, 2} the count is 5 × 8 = 40; without "axes" it is the 8 of
    // the last axis.
    for (const int64_t axis : graph.integers(node, "axes", {-1}))
        count *= x[wrapAxis(axis, x.size())];
    for (const char *name : {"gamma", "beta"})
        require(!node.has(name) || node.argument(name)->count() == count,
                '"' + std::string(name) + "\" needs " + std::to_string(count) + " numbers");
    return {x};
}

// Unlike layerNorm, this compares shapes and not counts: with 8 channels a gamma of {8} fits, but
// {1, 8} doesn't. The rank check comes first because x[1] is read afterwards, also for the
// message.
std::vector<Sizes> channelNorm(const Graph &, const Node &node)
{
    const Sizes &x = shapeOf(node, "x");
    require(x.size() >= (node.operation == "instance_norm" ? 3 : 2), "the input has no channels");
    for (const char *name : {"gamma", "beta", "mean", "variance"})
        require(!node.has(name) || node.argument(name)->shape == Sizes{x[1]},
                '"' + std::string(name) + "\" needs " + std::to_string(x[1]) + " numbers");
    return {x};
}

// A query of {2, 5, 64}, a key of {2, 7, 64} and a value of {2, 7, 32} give {2, 5, 32}: a row for
// each query with the channels of the value. The axes before the last two are broadcast among the
// three.
std::vector<Sizes> attention(const Graph &, const Node &node)
{
    const Sizes &query = shapeOf(node, "query"), &key = shapeOf(node, "key"), &value = shapeOf(node, "value");
    require(query.size() >= 3 && key.size() == query.size() && value.size() == query.size(),
            "query, key and value need the same dimensions, and at least 3");
    require(query.back() == key.back(), "the channels of query and key differ");
    require(key.end()[-2] == value.end()[-2], "there should be as many values as keys");
    Sizes result = broadcast({query.begin(), query.end() - 2}, {key.begin(), key.end() - 2});
    result = broadcast(result, {value.begin(), value.end() - 2});
    result.insert(result.end(), {query.end()[-2], value.back()});
    // The mask applies to the scores, here {2, 5, 7}, a number for each pair of query and key. It
    // may be broadcast to them, as {5, 7} is, but may not enlarge them, hence the comparison with
    // the unchanged scores.
    if (const Value *mask = node.argument("attn_mask")) {
        Sizes scores = result;
        scores.back() = key.end()[-2];
        require(broadcast(scores, mask->shape) == scores, "the mask doesn't fit the attention");
    }
    return {result};
}

std::vector<Sizes> softmax(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x");
    // The place is not needed, since the shape stays as it is; the call only holds the axis
    // against the rank.
    wrapAxis(graph.integer(node, "axis", -1), x.size());
    return {x};
}

std::vector<Sizes> reduce(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x");
    // With neither "axes" nor "axis" every dimension is reduced. For {2, 3, 4} and axis 1 the
    // result is {2, 4}, or {2, 1, 4} with "keep_dims"; without axes it is {} or {1, 1, 1}. Naming
    // an axis twice does no harm, as it only sets a flag again.
    std::vector<bool> isReduced(x.size(), !node.has("axes") && !node.has("axis"));
    for (const char *name : {"axes", "axis"})
        for (int64_t axis : graph.integers(node, name))
            isReduced[wrapAxis(axis, x.size())] = true;
    Sizes result;
    for (size_t i = 0; i < x.size(); i++)
        if (!isReduced[i] || graph.flag(node, "keep_dims"))
            result.push_back(isReduced[i] ? 1 : x[i]);
    return {result};
}

// The weight is {outputs, inputs}: an x of {2, 5, 8} with a weight of {16, 8} gives {2, 5, 16}.
std::vector<Sizes> linear(const Graph &, const Node &node)
{
    Sizes result = shapeOf(node, "x");
    const Sizes &weight = shapeOf(node, "weight");
    require(!result.empty() && weight.size() == 2 && result.back() == weight[1],
            "the weight doesn't fit the input");
    const Value *bias = node.argument("bias");
    require(!bias || bias->count() == weight[0], "the bias doesn't fit the weight");
    result.back() = weight[0];
    return {result};
}

std::vector<Sizes> matmul(const Graph &graph, const Node &node)
{
    Sizes x = shapeOf(node, "x"), y = shapeOf(node, "y");
    // A plain vector x counts as a row and a vector y as a column. The axis of 1 added for this is
    // left out of the result: {3} times {3, 4} gives {4}, and two vectors give {}. The added axis
    // isn't transposed either, or the inner sizes would no longer meet.
    const bool hasRow = x.size() == 1, hasColumn = y.size() == 1;
    if (hasRow)
        x.insert(x.begin(), 1);
    if (hasColumn)
        y.push_back(1);
    require(x.size() >= 2 && y.size() >= 2, "a matrix product of single numbers");
    if (graph.flag(node, "transpose_x") && !hasRow)
        std::swap(x.end()[-1], x.end()[-2]);
    if (graph.flag(node, "transpose_y") && !hasColumn)
        std::swap(y.end()[-1], y.end()[-2]);
    require(x.end()[-1] == y.end()[-2], "the matrices' inner sizes " + std::to_string(x.end()[-1]) + " and " +
                                            std::to_string(y.end()[-2]) + " differ");
    Sizes result = broadcast({x.begin(), x.end() - 2}, {y.begin(), y.end() - 2});
    if (!hasRow)
        result.push_back(x.end()[-2]);
    if (!hasColumn)
        result.push_back(y.end()[-1]);
    return {result};
}

// Each letter stands for one size: "bij,bjk->bik" with {2, 3, 4} and {2, 4, 5} sets b = 2, i = 3,
// j = 4 and k = 5, so the result is {2, 3, 5}.
std::vector<Sizes> einsum(const Graph &graph, const Node &node)
{
    std::string equation = graph.text(node, "equation", "");
    std::erase(equation, ' ');
    const size_t arrow = equation.find("->");
    require(arrow != std::string::npos, "the equation \"" + equation + "\" has no result");
    std::map<char, int64_t> sizes;
    size_t operand = 0, place = 0;
    const std::vector<Value *> &values = node.arguments.at("values");
    // The added comma closes the last operand in the same branch as the others, so its rank is
    // checked too.
    for (char letter : equation.substr(0, arrow) + ",") {
        require(operand < values.size(), "the equation \"" + equation + "\" has more inputs than given");
        const Sizes &shape = values[operand]->shape;
        if (letter == ',') {
            require(place == shape.size(), "the equation \"" + equation + "\" doesn't fit its inputs");
            operand++;
            place = 0;
            continue;
        }
        require(place < shape.size(), "the equation \"" + equation + "\" doesn't fit its inputs");
        // emplace keeps an entry that is already there, so the letter's first size stays and is
        // compared with the new one. Where one of them is 1, the larger is kept.
        int64_t &size = sizes.emplace(letter, shape[place]).first->second;
        require(size == shape[place] || size == 1 || shape[place] == 1,
                "the equation \"" + equation + "\" doesn't fit its inputs");
        size = std::max(size, shape[place++]);
    }
    Sizes result;
    for (char letter : equation.substr(arrow + 2)) {
        require(sizes.contains(letter), "the equation \"" + equation + "\" has an unknown letter");
        result.push_back(sizes[letter]);
    }
    return {result};
}

std::vector<Sizes> convolution(const Graph &graph, const Node &node)
{
    const Sizes &x = shapeOf(node, "x"), &weight = shapeOf(node, "weight");
    require(x.size() >= 3 && x.size() == weight.size(), "the weight doesn't fit the input");
    const Sizes kernel(weight.begin() + 2, weight.end());
    const Window window = readWindow(graph, node, x, kernel);
    const int64_t groups = graph.integer(node, "groups", 1);
    // The weight is {outputs, inputs of a group, kernel...}. With 32 channels and 32 groups a
    // weight of {32, 1, 3, 3} fits, as 1 × 32 = 32.
    require(groups >= 1 && weight[1] * groups == x[1] && weight[0] % groups == 0,
            "the weight takes " + std::to_string(weight[1] * groups) + " channels, but the input has " +
                std::to_string(x[1]));
    const Value *bias = node.argument("bias");
    require(!bias || bias->count() == weight[0], "the bias doesn't fit the weight");
    Sizes result{x[0], weight[0]};
    for (size_t i = 0; i < kernel.size(); i++) {
        // The reach is what the kernel spans with its gaps: 3 places with a dilation of 2 span 5.
        // An input of 224 with 3 padded on both sides, a kernel of 7 and a stride of 2 leaves a
        // room of 223, which gives 111 + 1 = 112.
        const int64_t reach = (kernel[i] - 1) * window.dilations[i] + 1;
        const int64_t room = x[i + 2] + window.before[i] + window.after[i] - reach;
        // This has to come before the division, which rounds towards zero: a room of -1 with a
        // stride of 2 would otherwise pass as one output.
        require(room >= 0, "the kernel is larger than the input");
        result.push_back(room / window.strides[i] + 1);
    }
    return {result};
}

// For views, which look at their input in another way and need no memory.
std::vector<Sizes> triedOnZeros(const Graph &graph, const Node &node)
{
    // With steps of 0 on each axis every element lies at the same place, so these few bytes stand
    // in for an input of any shape.
    static const std::vector<std::byte> zeros(8);
    Arguments arguments;
    for (const auto &[name, values] : node.arguments)
        for (Value *value : values) {
            // Constants keep their real contents, since they can be what decides the resulting
            // shape.
            if (value->isConstant()) {
                arguments[name].push_back(graph.array(*value));
                continue;
            }
            Array array{value->kind, value->shape, Sizes(value->shape.size(), 0), nullptr, {}};
            // The pointer has no owner, so nothing tries to free the static bytes. They are shared
            // by all calls and must only be read.
            array.data = {std::shared_ptr<void>(), const_cast<std::byte *>(zeros.data())};
            arguments[name].push_back(std::move(array));
        }
    std::vector<Sizes> result;
    for (const Array &array : graph.operations().evaluate(node.operation, arguments))
        result.push_back(array.shape);
    return result;
}

} // namespace

// The kernel must not be empty, because the minimum of an empty list is undefined; convolution and
// pool check this before. The spatial sizes of x begin at index 2.
Window readWindow(const Graph &graph, const Node &node, const Sizes &x, const Sizes &kernel)
{
    const size_t axes = kernel.size();
    const Sizes one(axes, 1);
    Window result{graph.integers(node, "strides", one), graph.integers(node, "dilations", one),
                  Sizes(axes, 0), Sizes(axes, 0)};
    require(result.strides.size() == axes && result.dilations.size() == axes &&
                std::ranges::min(result.strides) >= 1 && std::ranges::min(result.dilations) >= 1,
            "strides and dilations need one positive value for each spatial dimension");
    const std::string type = graph.text(node, "pad_type", "valid");
    const Sizes custom = graph.integers(node, "pad", Sizes(2 * axes, 0));
    require(type == "valid" || type == "custom" || type == "same" || type == "same_lower",
            "the padding \"" + type + "\" is not supported");
    require(custom.size() == 2 * axes && std::ranges::min(custom) >= 0,
            "\"pad\" needs two values for each spatial dimension");
    for (size_t i = 0; i < axes; i++) {
        // The numbers come in pairs for each axis: {1, 2, 3, 4} puts 1 before and 2 after the
        // first axis, 3 and 4 around the second.
        if (type == "custom") {
            result.before[i] = custom[2 * i];
            result.after[i] = custom[2 * i + 1];
        } else if (type != "valid") {
            // The outputs are the size divided by the stride, rounded up. A size of 224, a stride
            // of 2 and a kernel of 7 give 112 outputs that reach over 111 × 2 + 7 = 229, so 5 are
            // padded: 2 before and 3 after for "same", the other way round for "same_lower".
            const int64_t outputs = (x[i + 2] + result.strides[i] - 1) / result.strides[i];
            const int64_t reach =
                (outputs - 1) * result.strides[i] + (kernel[i] - 1) * result.dilations[i] + 1;
            // A stride wider than the kernel can reach less far than the input, and then nothing
            // is padded.
            const int64_t total = std::max<int64_t>(reach - x[i + 2], 0);
            result.before[i] = type == "same" ? total / 2 : total - total / 2;
            result.after[i] = total - result.before[i];
        }
    }
    return result;
}

std::vector<Sizes> resultShapes(const Graph &graph, const Node &node)
{
    static const ShapeRules others{
        {"batch_norm", channelNorm}, {"conv", convolution},
        {"einsum", einsum},          {"instance_norm", channelNorm},
        {"l2_norm", same},           {"layer_norm", layerNorm},
        {"linear", linear},          {"matmul", matmul},
        {"prelu", parametricRelu},   {"scaled_dot_product_attention", attention},
        {"softmax", softmax},
    };
    // A rule by name goes before the operation's class, so an entry in a table is enough to
    // overrule what the class would give.
    for (const ShapeRules *rules : {&others, &imageShapes(), &arrangementShapes()})
        if (const auto rule = rules->find(node.operation); rule != rules->end())
            return rule->second(graph, node);
    if (node.operation.starts_with("reduce_"))
        return reduce(graph, node);
    switch (graph.operations().classify(node.operation)) {
    case OperationClass::elementwise:
        return elementwise(graph, node);
    case OperationClass::view:
        return triedOnZeros(graph, node);
    default:
        throw ModelError("no rule in shapes.cpp tells the shape of its result");
    }
}

} // namespace tindrel::compute
