#include "compute/program/fusion/fusion.h"

#include <algorithm>

namespace tindrel::compute
{

namespace
{

// x × sigmoid(x) is silu.
void nameSilu(Graph &graph)
{
    for (const auto &node : graph.nodes) {
        if (node->operation != "mul")
            continue;
        Value *x = node->argument("x"), *y = node->argument("y");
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
    nameSilu(graph);
    fuseNorms(graph);
    fuseAttention(graph);
    graph.removeUnused();
    fuseProducts(graph);
    graph.removeUnused();
}

Node *madeBy(const Value *value, std::initializer_list<std::string_view> operations)
{
    Node *node = value ? value->producer : nullptr;
    return node && std::ranges::find(operations, node->operation) != operations.end() ? node : nullptr;
}

std::optional<float> singleNumber(const Graph &graph, Value *value)
{
    if (!value || !value->isConstant() || value->kind != Kind::real || value->count() != 1)
        return {};
    return *graph.array(*value).reals();
}

std::optional<Scaled> withNumber(const Graph &graph, const Node &node)
{
    Value *x = node.argument("x"), *y = node.argument("y");
    if (const auto number = singleNumber(graph, y))
        return Scaled{x, *number};
    if (const auto number = singleNumber(graph, x); number && node.operation != "real_div")
        return Scaled{y, *number};
    return {};
}

} // namespace tindrel::compute
