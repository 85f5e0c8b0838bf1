#include "compute/program/fusion/fusion.h"

#include "compute/program/steps/onednn.h"

#include <algorithm>

namespace tindrel::compute
{

namespace
{

bool isProductWithConstant(const Graph &graph, const Node &node)
{
    return (node.operation == "conv" && node.argument("weight")->isConstant()) || asLinearLayer(graph, node);
}

// Which part of a layer's channels a value is.
struct Part {
    Node *layer = nullptr;
    int64_t first = 0;
    int64_t count = 0;
};

std::optional<Part> asPart(const Graph &graph, const Value *value)
{
    const Node *cut = madeBy(value, {"split", "slice_by_index"});
    if (!cut)
        return {};
    const Value *whole = cut->argument("x");
    Node *layer = whole->producer;
    const auto linear = layer ? asLinearLayer(graph, *layer) : std::nullopt;
    if (!linear || linear->isTransposed || layer->has("addition"))
        return {};
    const size_t axis = linear->channelAxis;
    Part result{layer, 0, value->shape[axis]};
    if (cut->operation == "split") {
        if (wrapAxis(graph.integer(*cut, "axis", 0), whole->shape.size()) != axis)
            return {};
        for (const Value *before : cut->results) {
            if (before == value)
                return result;
            result.first += before->shape[axis];
        }
    }
    Sizes rest = whole->shape;
    rest[axis] = result.count;
    const Sizes begin = graph.integers(*cut, "begin"),
                mask = graph.integers(*cut, "begin_mask", Sizes(begin.size(), 0));
    if (rest != value->shape || cut->has("stride") || cut->has("squeeze_mask"))
        return {};
    const int64_t first = mask[axis] ? 0 : begin[axis];
    result.first = first < 0 ? first + whole->shape[axis] : first;
    return result;
}

// The layer for a part of its channels only.
std::map<std::string, std::vector<Value *>> cutLayer(Graph &graph, const Part &part)
{
    auto arguments = part.layer->arguments;
    for (const char *name : {"weight", "y", "bias"})
        if (const Value *constant = part.layer->argument(name))
            arguments[name] = {graph.addRows(*constant, part.first, part.count)};
    return arguments;
}

// a × gelu(b), where a and b are parts of one layer's result, becomes two layers: so the parts are never in
// memory without having been multiplied.
std::unique_ptr<Node> splitGate(Graph &graph, Node &node)
{
    Value *x = node.argument("x"), *y = node.argument("y");
    for (const auto &[value, gate] : {std::pair{x, y}, std::pair{y, x}}) {
        const Node *gelu = madeBy(gate, {"gelu"});
        if (!gelu || graph.text(*gelu, "mode", "EXACT") != "EXACT")
            continue;
        const auto part = asPart(graph, value), gatePart = asPart(graph, gelu->argument("x"));
        if (!part || !gatePart || part->layer != gatePart->layer || value->shape != node.result()->shape)
            continue;
        auto first = std::make_unique<Node>();
        first->operation = part->layer->operation;
        first->line = gelu->line;
        first->arguments = cutLayer(graph, *gatePart);
        first->arguments["activation"] = {graph.addText("gelu")};
        first->results = {graph.addValue(gate->name, gate->kind, gate->shape, gate->isPrecise)};
        first->result()->producer = first.get();
        node.operation = part->layer->operation;
        node.arguments = cutLayer(graph, *part);
        node.arguments["factor"] = {first->result()};
        return first;
    }
    return nullptr;
}

// What is done to each number of a product is done while the product is written.
void absorbActivation(Graph &graph, Node &node, const std::unordered_map<const Value *, int> &uses)
{
    const Value *x = node.argument("x");
    const Node *product = x->producer;
    if (!product || uses.at(x) != 1 || product->has("activation") || product->has("factor") ||
        !isProductWithConstant(graph, *product) || graph.text(node, "mode", "EXACT") != "EXACT")
        return;
    const std::string activation = node.operation;
    const float alpha = graph.real(node, "alpha", activation == "leaky_relu" ? 0.01F : 0);
    node.operation = product->operation;
    node.arguments = std::map(product->arguments);
    node.arguments["activation"] = {graph.addText(activation)};
    node.arguments["alpha"] = {graph.addReal(alpha)};
}

// What is added to a product is added while the product is written.
void absorbAddition(Graph &graph, Node &node, const std::unordered_map<const Value *, int> &uses)
{
    Value *x = node.argument("x"), *y = node.argument("y");
    for (const auto &[value, other] : {std::pair{x, y}, std::pair{y, x}}) {
        const Node *product = value->producer;
        const auto use = uses.find(value);
        if (!product || use == uses.end() || use->second != 1 || other->isConstant() ||
            value->shape != other->shape || other->kind != Kind::real || product->has("addition") ||
            !isProductWithConstant(graph, *product))
            continue;
        const auto arguments = product->arguments;
        node.operation = product->operation;
        node.arguments = arguments;
        node.arguments["addition"] = {other};
        return;
    }
}

} // namespace

void fuseProducts(Graph &graph)
{
    std::vector<std::unique_ptr<Node>> nodes;
    for (auto &node : graph.nodes) {
        if (node->operation == "mul")
            if (auto gate = splitGate(graph, *node))
                nodes.push_back(std::move(gate));
        nodes.push_back(std::move(node));
    }
    graph.nodes = std::move(nodes);
    graph.removeUnused();
    const auto uses = graph.uses();
    for (const auto &node : graph.nodes)
        if (Activation::isKnown(node->operation))
            absorbActivation(graph, *node, uses);
    for (const auto &node : graph.nodes)
        if (node->operation == "add")
            absorbAddition(graph, *node, uses);
}

} // namespace tindrel::compute
