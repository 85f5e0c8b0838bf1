#include "compute/program/fusion/fusion.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

namespace
{

// (x - mean) / deviation over some axes
struct Normalised {
    Value *x = nullptr;
    Sizes axes;
    float epsilon = 0;
};

bool isSame(const Value *a, const Value *b)
{
    if (a == b)
        return true;
    const Node *left = a->producer, *right = b->producer;
    return left && right && left->operation == right->operation && left->arguments == right->arguments;
}

// The mean that the value is, kept as a dimension of size 1.
const Node *asMean(const Graph &graph, const Value *value)
{
    const Node *mean = madeBy(value, {"reduce_mean"});
    return mean && graph.flag(*mean, "keep_dims") ? mean : nullptr;
}

Sizes reducedAxes(const Graph &graph, const Node &mean)
{
    const size_t rank = mean.argument("x")->shape.size();
    Sizes axes;
    for (int64_t axis : graph.integers(mean, "axes"))
        axes.push_back(int64_t(wrapAxis(axis, rank)));
    std::ranges::sort(axes);
    return axes;
}

// What is squared, however that is written.
Value *asSquare(const Graph &graph, const Value *value)
{
    const Node *node = madeBy(value, {"square", "mul", "pow"});
    if (!node)
        return nullptr;
    Value *x = node->argument("x"), *y = node->argument("y");
    const bool isSquare = node->operation == "square" || (node->operation == "mul" && isSame(x, y)) ||
                          (node->operation == "pow" && singleNumber(graph, y) == 2.0F);
    return isSquare ? x : nullptr;
}

// `centred` × 1/sqrt(variance + epsilon) or `centred` / sqrt(variance + epsilon)
std::optional<Normalised> asNormalised(const Graph &graph, const Value *centred, const Value *factor,
                                       bool isDivided)
{
    const Node *root = isDivided ? madeBy(factor, {"sqrt"}) : madeBy(factor, {"rsqrt"});
    if (!root)
        return {};
    float epsilon = isDivided ? 0 : graph.real(*root, "epsilon", 1e-12F);
    Value *variance = root->argument("x");
    if (const Node *sum = madeBy(variance, {"add"}))
        if (const auto scaled = withNumber(graph, *sum)) {
            epsilon += scaled->number;
            variance = scaled->value;
        }
    const Node *meanOfSquares = asMean(graph, variance);
    Value *squared = meanOfSquares ? asSquare(graph, meanOfSquares->argument("x")) : nullptr;
    const Node *difference = madeBy(centred, {"sub"});
    if (!squared || !difference || !isSame(squared, centred))
        return {};
    Value *x = difference->argument("x");
    const Node *mean = asMean(graph, difference->argument("y"));
    if (!mean || mean->argument("x") != x)
        return {};
    const Sizes axes = reducedAxes(graph, *mean);
    if (axes != reducedAxes(graph, *meanOfSquares))
        return {};
    return Normalised{x, axes, epsilon};
}

std::optional<Normalised> asNormalised(const Graph &graph, const Value *value)
{
    const Node *node = madeBy(value, {"mul", "real_div", "instance_norm"});
    if (!node)
        return {};
    Value *x = node->argument("x"), *y = node->argument("y");
    if (node->operation == "real_div")
        return asNormalised(graph, x, y, true);
    if (node->operation == "mul") {
        const auto result = asNormalised(graph, x, y, false);
        return result ? result : asNormalised(graph, y, x, false);
    }
    if (node->has("gamma") || node->has("beta"))
        return {};
    Normalised result{x, {}, graph.real(*node, "epsilon", 1e-5F)};
    for (size_t axis = 2; axis < x->shape.size(); axis++)
        result.axes.push_back(int64_t(axis));
    return result;
}

Value *repeated(Graph &graph, float number, int64_t count)
{
    return graph.addNumbers(std::vector<float>(size_t(count), number));
}

// Values [batch, channels, spatial…], looked at as [batch, groups, …] while they were normalised.
bool replaceGroupNorm(Graph &graph, Node &node)
{
    const bool isRegrouped = node.operation == "reshape";
    const auto normalised = asNormalised(graph, isRegrouped ? node.argument("x") : node.result());
    if (!normalised || normalised->x->count() == 0)
        return false;
    Value *x = normalised->x;
    const int64_t groups = x->shape.size() > 1 ? x->shape[1] : 0;
    if (isRegrouped) {
        const Node *reshape = madeBy(x, {"reshape"});
        if (!reshape)
            return false;
        x = reshape->argument("x");
    }
    Sizes rest;
    for (size_t axis = 2; axis < normalised->x->shape.size(); axis++)
        rest.push_back(int64_t(axis));
    const Sizes &shape = node.result()->shape;
    if (normalised->axes != rest || rest.empty() || shape.size() < 3 || x->shape != shape ||
        normalised->x->shape[0] != shape[0] || groups < 1 || shape[1] % groups != 0)
        return false;
    node.operation = "group_norm";
    node.arguments = {{"x", {x}},
                      {"groups", {graph.addInteger(groups)}},
                      {"epsilon", {graph.addReal(normalised->epsilon)}},
                      {"gamma", {repeated(graph, 1, shape[1])}},
                      {"beta", {repeated(graph, 0, shape[1])}}};
    return true;
}

bool replaceRowNorm(Graph &graph, Node &node)
{
    std::optional<Normalised> normalised;
    if (node.operation == "layer_norm") {
        Value *x = node.argument("x");
        normalised = Normalised{x, graph.integers(node, "axes", {-1}), graph.real(node, "epsilon", 1e-5F)};
    } else {
        normalised = asNormalised(graph, node.result());
    }
    if (!normalised || normalised->axes.size() != 1 || normalised->x->count() == 0)
        return false;
    Value *x = normalised->x;
    const size_t axis = wrapAxis(normalised->axes.front(), x->shape.size());
    Value *gamma = node.argument("gamma"), *beta = node.argument("beta");
    if ((gamma && !gamma->isConstant()) || (beta && !beta->isConstant()))
        return false;
    node.operation = "row_norm";
    node.arguments = {{"x", {x}},
                      {"axis", {graph.addInteger(int64_t(axis))}},
                      {"epsilon", {graph.addReal(normalised->epsilon)}},
                      {"gamma", {gamma ? gamma : repeated(graph, 1, x->shape[axis])}},
                      {"beta", {beta ? beta : repeated(graph, 0, x->shape[axis])}}};
    return true;
}

// A constant that has one number for each channel, or one for all.
std::optional<std::vector<float>> perChannel(const Graph &graph, Value *value, const Sizes &shape,
                                             size_t axis)
{
    if (!value || !value->isConstant() || value->kind != Kind::real || value->shape.size() > shape.size())
        return {};
    const int64_t channels = shape[axis];
    const size_t missing = shape.size() - value->shape.size();
    if (value->count() != 1 &&
        (axis < missing || value->shape[axis - missing] != channels || value->count() != channels))
        return {};
    const float *numbers = graph.array(*value).reals();
    if (value->count() == 1)
        return std::vector<float>(size_t(channels), *numbers);
    return std::vector<float>(numbers, numbers + channels);
}

struct Affine {
    std::vector<float> factors, offsets;
};

// The factor and offset of each channel that the node applies to `norm`'s result.
std::optional<Affine> asAffine(const Graph &graph, const Node &node, const Value *normed, size_t axis)
{
    const Sizes &shape = normed->shape;
    const auto channels = size_t(shape[axis]);
    Affine result{std::vector<float>(channels, 1.0F), std::vector<float>(channels, 0.0F)};
    if (node.operation == "batch_norm") {
        const auto get = [&](const char *name, double otherwise) {
            return node.has(name) ? graph.numbers(node, name) : std::vector<double>(channels, otherwise);
        };
        const auto mean = get("mean", 0), variance = get("variance", 1), gamma = get("gamma", 1),
                   beta = get("beta", 0);
        if (axis != 1 || mean.size() != channels || variance.size() != channels)
            return {};
        const double epsilon = double(graph.real(node, "epsilon", 1e-5F));
        for (size_t i = 0; i < channels; i++) {
            const double factor = gamma[i] / std::sqrt(variance[i] + epsilon);
            result.factors[i] = float(factor);
            result.offsets[i] = float(beta[i] - mean[i] * factor);
        }
        return result;
    }
    Value *x = node.argument("x"), *y = node.argument("y");
    const auto numbers = perChannel(graph, x == normed ? y : x, shape, axis);
    if (!numbers || node.result()->shape != shape)
        return {};
    (node.operation == "mul" ? result.factors : result.offsets) = *numbers;
    return result;
}

// What is done to each channel after a norm becomes part of it.
void absorb(Graph &graph, Node &node, const std::unordered_map<const Value *, int> &uses)
{
    for (const char *name : {"x", "y"}) {
        const Value *value = node.argument(name);
        const Node *norm = madeBy(value, {"group_norm", "row_norm"});
        if (!norm || uses.at(value) != 1 || norm->has("silu"))
            continue;
        auto arguments = norm->arguments;
        if (node.operation == "silu") {
            if (norm->operation == "row_norm")
                continue;
            arguments["silu"] = {graph.addInteger(1)};
        } else {
            const size_t axis = norm->operation == "group_norm" ? 1 : size_t(graph.integer(*norm, "axis", 0));
            const auto affine = asAffine(graph, node, value, axis);
            if (!affine)
                continue;
            const auto gamma = graph.numbers(*norm, "gamma"), beta = graph.numbers(*norm, "beta");
            std::vector<float> factors(gamma.size()), offsets(gamma.size());
            for (size_t i = 0; i < gamma.size(); i++) {
                factors[i] = float(gamma[i] * double(affine->factors[i]));
                offsets[i] = float(beta[i] * double(affine->factors[i]) + double(affine->offsets[i]));
            }
            arguments["gamma"] = {graph.addNumbers(std::move(factors))};
            arguments["beta"] = {graph.addNumbers(std::move(offsets))};
        }
        node.operation = norm->operation;
        node.arguments = std::move(arguments);
        return;
    }
}

} // namespace

void fuseNorms(Graph &graph)
{
    for (const auto &node : graph.nodes)
        if (node->operation == "reshape")
            replaceGroupNorm(graph, *node);
    graph.removeUnused(); // what is left was normalised as it is
    for (const auto &node : graph.nodes) {
        const std::string &operation = node->operation;
        if (operation == "mul" || operation == "real_div" || operation == "instance_norm" ||
            operation == "layer_norm")
            replaceGroupNorm(graph, *node) || replaceRowNorm(graph, *node);
    }
    graph.removeUnused();
    const auto uses = graph.uses();
    for (const auto &node : graph.nodes)
        if (node->operation == "batch_norm" || node->operation == "mul" || node->operation == "add" ||
            node->operation == "silu")
            absorb(graph, *node, uses);
    graph.removeUnused();

    // One row that was added to all of an image just before.
    const auto left = graph.uses();
    for (const auto &node : graph.nodes) {
        const Node *sum = node->operation == "group_norm" ? madeBy(node->argument("x"), {"add"}) : nullptr;
        if (!sum || left.at(sum->result()) != 1)
            continue;
        const Sizes &shape = sum->result()->shape;
        Sizes row(shape.size(), 1);
        row[0] = shape[0];
        row[1] = shape[1];
        Value *x = sum->argument("x"), *y = sum->argument("y");
        if (x->shape == row)
            std::swap(x, y);
        if (x->shape == shape && y->shape == row && shape != row && !y->isConstant()) {
            node->arguments["x"] = {x};
            node->arguments["addition"] = {y};
        }
    }
}

} // namespace tindrel::compute
