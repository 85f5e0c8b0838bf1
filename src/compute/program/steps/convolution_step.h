#pragma once

#include "compute/program/steps/onednn.h"
#include "compute/program/steps/step.h"

namespace tindrel::compute
{

// A convolution of values that lie channels-last, with a constant kernel.
// result = activation(convolution + bias) + addition
class ConvolutionStep : public Step
{
public:
    struct Options {
        const Value *weight = nullptr;
        const Value *bias = nullptr;
        int64_t groups = 1;
        Window window;
        Activation activation = {};
        bool hasAddition = false; // a second input of the result's shape
    };

    explicit ConvolutionStep(Options options) : m_options(std::move(options)) {}

    Room prepare(std::span<const Kind> inputs, std::span<const Kind> results) override;
    void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) override;
    void readConstants(const Graph &graph, std::byte *to) override { m_primitive.readConstants(graph, to); }
    void run() override;

private:
    void prepareSum(const dnnl::memory::desc &result, const dnnl::memory::desc &addition);

    Options m_options;
    int m_addition = 0; // oneDNN's name for the second input
    Primitive m_primitive;
    bool m_addsAfterwards = false;
    Primitive m_sum;
};

} // namespace tindrel::compute
