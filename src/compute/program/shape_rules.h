#pragma once

#include "compute/program/graph.h"

#include <map>

namespace tindrel::compute
{

// How the shapes of an operation's results follow from its arguments. No rule computes values: results may be
// larger than the memory.
using ShapeRule = std::vector<Sizes> (*)(const Graph &, const Node &);
using ShapeRules = std::map<std::string, ShapeRule>;

const ShapeRules &imageShapes();       // what makes images larger, smaller or rearranges their pixels
const ShapeRules &arrangementShapes(); // what joins, repeats, picks or orders

void require(bool condition, const std::string &what); // else throws ModelError
const Sizes &shapeOf(const Node &node, const std::string &argument);
std::vector<Sizes> same(const Graph &graph, const Node &node); // as "x"

} // namespace tindrel::compute
