#pragma once

#include "compute/program/plan.h"
#include "compute/program/steps/onednn.h"

#include <unordered_set>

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
    void addMatrixProduct(const Node &node);
    void addProduct(const Node &node, const LinearLayer &layer);
    void addEnlargement(const Node &node);
    void addGroupNorm(const Node &node);
    void addRowNorm(const Node &node);
    void addAttention(const Node &node);
    void findParts();
    Activation activationOf(const Node &node) const;

    // A value that is written into a larger one.
    struct Part {
        const Value *whole = nullptr;
        size_t axis = 0;
        int64_t first = 0;
    };

    View view(const Value *value);
    View allocate(const Value *value, const Sizes &order);
    View placeFor(const Value *value, const Sizes &order);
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
    std::unordered_map<const Value *, Part> m_parts;
    std::unordered_set<const Value *> m_assembled; // joined values all of whose parts are in place
    std::shared_ptr<void> m_zeros;                 // as large as the largest value; takes no memory
    size_t m_zerosSize = 0;
};

} // namespace tindrel::compute
