#pragma once

#include "compute/program/graph.h"
#include "compute/program/steps/onednn.h"
#include "compute/program/steps/step.h"

namespace tindrel::compute
{

// Memory that a plan uses; steps see parts of it.
struct Buffer {
    Kind kind = Kind::real;
    int64_t count = 0;
    std::optional<Array> constant = {}; // has memory of its own
    // The steps between which it must be kept.
    size_t firstStep = 0;
    size_t lastStep = 0;
    size_t place = 0; // in the plan's memory
};

struct Port {
    std::string name;
    View view;
};

// A program made ready for inputs of certain shapes: what to do in which order, in memory that is laid out
// once. Runs allocate nothing that can be avoided.
class Plan
{
public:
    // Reads and packs the weights. `isReduced` allows bfloat16 for the inputs of products.
    Plan(const Graph &graph, bool isReduced);

    std::vector<Port> inputs;
    std::vector<Port> outputs;

    Array at(const View &view) const;
    void run();

    // Called after each step with its operation and seconds; for measurements.
    std::function<void(const Step &, double)> onStep;
    size_t memorySize() const { return m_memorySize + m_notesSize; }
    size_t weightSize() const { return m_weights.size(); }
    const std::vector<std::unique_ptr<Step>> &steps() const { return m_steps; }

private:
    void chooseKinds(bool isReduced);
    void insertConversions(const Operations &operations);
    void prepareSteps(const Graph &graph);
    void layOut();

    std::vector<Buffer> m_buffers;
    std::vector<std::unique_ptr<Step>> m_steps;
    WeightMemory m_weights;
    std::shared_ptr<std::byte> m_memory;
    size_t m_memorySize = 0;
    size_t m_notesSize = 0;
};

} // namespace tindrel::compute
