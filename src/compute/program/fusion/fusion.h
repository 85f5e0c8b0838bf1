#pragma once

#include "compute/program/graph.h"

#include <initializer_list>
#include <string_view>

namespace tindrel::compute
{

// Replaces groups of operations by single ones that run faster, which the planner knows besides those of
// programs:
//   group_norm(x, groups, epsilon, gamma, beta, silu, addition)   for images
//   row_norm(x, axis, epsilon, gamma, beta)                       for rows of channels
//   attention(q, k, v, scale, q_axes, k_axes, v_axes, result_axes)
//   and on products with constants the arguments "activation", "factor" and "addition"
void fuse(Graph &graph);

void fuseNorms(Graph &graph);
void fuseAttention(Graph &graph);
void fuseProducts(Graph &graph);

// ---- For recognising patterns ----

// The node that makes the value, if it does one of these operations.
Node *madeBy(const Value *value, std::initializer_list<std::string_view> operations);

// The only number that a constant holds.
std::optional<float> singleNumber(const Graph &graph, Value *value);

// A binary operation's two arguments, if one is a single number: the other one, and the number.
struct Scaled {
    Value *value;
    float number;
};
std::optional<Scaled> withNumber(const Graph &graph, const Node &node);

} // namespace tindrel::compute
