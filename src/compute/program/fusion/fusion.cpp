/*
 * Rewrites a graph into fewer, larger operations and provides the helpers that recognise patterns
 * in it. The order in fuse() matters: nodes without effect are bypassed first, so that madeBy()
 * meets the operation that counts when it looks one step back. Fusions change nodes in place, and
 * what nobody uses afterwards is removed.
 */
#include "compute/program/fusion/fusion.h"

#include <algorithm>

namespace tindrel::compute
{

namespace
{

// Whether the operation gives what it takes, as multiplying by 1 and changing between kinds of reals do.
bool doesNothing(const Graph &graph, const Node &node)
{
    const Value *x = node.argument("x"), *result = node.result();
    // Comparing shapes matters even for a factor of 1, since one with more dimensions can change
    // the shape.
    if (!x || x->isConstant() || x->kind != result->kind || x->shape != result->shape)
        return false;
    if (node.operation == "identity" || node.operation == "cast")
        return true;
    const auto number = singleNumber(graph, node.argument("y"));
    return number && (((node.operation == "mul" || node.operation == "real_div") && *number == 1) ||
                      ((node.operation == "add" || node.operation == "sub") && *number == 0));
}

// So that nothing stands between operations that belong together.
void skipWhatDoesNothing(Graph &graph)
{
    std::unordered_map<const Value *, Value *> sources;
    for (const auto &node : graph.nodes) {
        // Replacing arguments before judging the node shortens chains: with b = cast(a) and c =
        // identity(b), the second node already takes a, so c leads to a too. This relies on
        // producers standing before their users.
        for (auto &[name, values] : node->arguments)
            for (Value *&value : values)
                if (const auto source = sources.find(value); source != sources.end())
                    value = source->second;
        if (doesNothing(graph, *node))
            sources[node->result()] = node->argument("x");
    }
    graph.removeUnused(); // outputs keep their names, and so their operations
}

// x × sigmoid(x) is silu.
void nameSilu(Graph &graph)
{
    for (const auto &node : graph.nodes) {
        if (node->operation != "mul")
            continue;
        Value *x = node->argument("x"), *y = node->argument("y");
        // Either factor may be the sigmoid, so both orders are tried.
        for (const auto &[value, factor] : {std::pair{x, y}, std::pair{y, x}})
            if (const Node *sigmoid = madeBy(factor, {"sigmoid"});
                sigmoid && sigmoid->argument("x") == value) {
                node->operation = "silu";
                node->arguments = {{"x", {value}}};
                break;
            }
    }
}

} // namespace

void fuse(Graph &graph)
{
    skipWhatDoesNothing(graph);
    nameSilu(graph);
    fuseNorms(graph);
    fuseAttention(graph);
    // Clears away what the fusions above have replaced before fuseProducts() looks at the graph.
    graph.removeUnused();
    fuseProducts(graph);
    graph.removeUnused();
}

Node *madeBy(const Value *value, std::initializer_list<std::string_view> operations)
{
    // Null for a missing value and for one without a producer, so callers can chain lookups.
    Node *node = value ? value->producer : nullptr;
    return node && std::ranges::find(operations, node->operation) != operations.end() ? node : nullptr;
}

std::optional<float> singleNumber(const Graph &graph, Value *value)
{
    // The shape doesn't matter as long as there is one element, as in {1, 1}.
    if (!value || !value->isConstant() || value->kind != Kind::real || value->count() != 1)
        return {};
    return *graph.array(*value).reals();
}

std::optional<Scaled> withNumber(const Graph &graph, const Node &node)
{
    Value *x = node.argument("x"), *y = node.argument("y");
    if (const auto number = singleNumber(graph, y))
        return Scaled{x, *number};
    // 2 * x scales x just as x * 2 does, but 2 / x doesn't.
    if (const auto number = singleNumber(graph, x); number && node.operation != "real_div")
        return Scaled{y, *number};
    return {};
}

} // namespace tindrel::compute
