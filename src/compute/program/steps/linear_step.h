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
        const Value *weight = nullptr;
        bool isTransposed = false; // the weight is [inputs, outputs], not [outputs, inputs]
        const Value *bias = nullptr;
        Activation activation = {};
        bool hasFactor = false; // these two are further inputs of the step, of the result's shape
        bool hasAddition = false;
    };

    LinearStep(Options options, Rows input, Rows result, std::vector<Rows> others)
        : m_options(options)
        , m_input(input)
        , m_result(result)
        , m_others(std::move(others))
    {
    }

    size_t prepare(const Preparation &preparation) override;
    void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) override;
    void run() override { m_primitive.execute(); }

private:
    Options m_options;
    Rows m_input, m_result;
    std::vector<Rows> m_others;
    int m_firstOther = 0; // among oneDNN's operations after the product
    Primitive m_primitive;
};

} // namespace tindrel::compute
