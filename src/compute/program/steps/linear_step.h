#pragma once

#include "compute/program/steps/onednn.h"
#include "compute/program/steps/step.h"

namespace tindrel::compute
{

// A linear layer: each row of the input times a constant matrix.
// result = activation(input × weight + bias) × factor + addition
class LinearStep : public Step
{
public:
    struct Options {
        LinearLayer layer;
        const Value *bias = nullptr;
        Activation activation = {};
        bool hasFactor = false; // these two are further inputs of the step, of the result's shape
        bool hasAddition = false;
    };

    explicit LinearStep(Options options) : m_options(std::move(options)) {}

    Room prepare(std::span<const Kind> inputs, std::span<const Kind> results) override;
    void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) override;
    void readConstants(const Graph &graph, std::byte *to) override { m_primitive.readConstants(graph, to); }
    void run() override { m_primitive.execute(); }

private:
    dnnl::memory::desc matrix(const Operand &operand, Kind kind) const;

    Options m_options;
    std::vector<int> m_arguments; // oneDNN's names for the inputs
    Primitive m_primitive;
};

} // namespace tindrel::compute
