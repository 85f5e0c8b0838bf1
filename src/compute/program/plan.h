#pragma once

#include "compute/program/graph.h"
#include "compute/program/steps/step.h"

namespace tindrel::compute
{

// Memory that a plan uses; steps see parts of it.
struct Buffer {
    Kind kind = Kind::real;
    int64_t count = 0;
    const Value *constant = nullptr; // then it has memory of its own, from loading on
    std::shared_ptr<void> numbers = {};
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
// once, before any is taken. Runs allocate nothing that can be avoided.
class Plan
{
public:
    // `isReduced` allows bfloat16 for the inputs of products.
    Plan(const Graph &graph, bool isReduced);

    // Takes the memory, then reads and packs the weights. Throws ModelError when the machine has too little,
    // and has read nothing then.
    void load(const Graph &graph);
    bool isLoaded() const { return m_isLoaded; }

    std::vector<Port> inputs;
    std::vector<Port> outputs;

    Array at(const View &view) const;
    void run();

    // Called after each step with its operation and seconds; for measurements.
    std::function<void(const Step &, double)> onStep;
    size_t memorySize() const { return m_valuesSize + m_notesSize; }
    size_t weightSize() const { return m_weightSize; }
    size_t size() const { return memorySize() + weightSize(); } // all that it takes
    const std::vector<std::unique_ptr<Step>> &steps() const { return m_steps; }

private:
    void chooseKinds(bool isReduced);
    void insertConversions(const Operations &operations);
    void prepareSteps();
    void layOut();
    void placeSteps();

    std::vector<Buffer> m_buffers;
    std::vector<std::unique_ptr<Step>> m_steps;
    std::vector<size_t> m_constantSizes; // of each step
    bool m_isLoaded = false;
    std::shared_ptr<std::byte> m_memory; // for values, then for notes, then for the constants of steps
    size_t m_valuesSize = 0;
    size_t m_notesSize = 0;
    size_t m_weightSize = 0;
};

} // namespace tindrel::compute
