#pragma once

#include "compute/program/plan.h"

namespace tindrel::compute
{

// Translates the nodes of a graph into steps, and decides how every value lies in memory. Views of a value
// take no step.
class Planner
{
public:
    Planner(const Graph &graph, std::vector<Buffer> &buffers, std::vector<std::unique_ptr<Step>> &steps);

    void plan();
    const View &viewOf(const Value *value) const { return m_views.at(value); }

private:
    using Method = void (Planner::*)(const Node &);

    void add(const Node &node);
    void addCall(const Node &node);
    bool addView(const Node &node);
    void addConcat(const Node &node);
    void addConvolution(const Node &node);
    void addLinear(const Node &node);
    void addMatmul(const Node &node);
    void addEnlargement(const Node &node);

    struct LinearParts {
        Value *weight;
        bool isTransposed;
        size_t channelAxis;
    };
    void addProduct(const Node &node, LinearParts parts);

    View view(const Value *value);
    View allocate(const Value *value, const Sizes &order);
    // The value with rows of channels, or images channels-last; copied if it doesn't lie like that.
    View asRowsOn(const Value *value, size_t channelAxis);
    View channelsLastView(const Value *value);
    View copied(const View &from, Kind kind, const Sizes &order);
    Sizes orderLike(const Node &node, const Value *result);
    void append(std::unique_ptr<Step> step, const Node &node);

    const Graph &m_graph;
    std::vector<Buffer> &m_buffers;
    std::vector<std::unique_ptr<Step>> &m_steps;
    std::unordered_map<const Value *, View> m_views;
    std::shared_ptr<void> m_zeros; // as large as the largest value; takes no memory
    size_t m_zerosSize = 0;
};

} // namespace tindrel::compute
