#pragma once

#include "compute/program/operations/operations.h"
#include "compute/program/steps/step.h"

namespace tindrel::compute
{

// An operation of the tensor library.
class CallStep : public Step
{
public:
    // The places of `arguments` without data are filled from the step's inputs, in order.
    CallStep(const Operations &operations, Arguments arguments)
        : m_operations(operations)
        , m_arguments(std::move(arguments))
    {
    }

    void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) override;
    void run() override { m_operations.run(operation, m_arguments, m_results); }

private:
    const Operations &m_operations;
    Arguments m_arguments;
    std::vector<Array> m_results;
};

// Copies a value into another layout or type.
class CopyStep : public Step
{
public:
    CopyStep(const Operations &operations, View from, View to) : m_operations(operations)
    {
        operation = "copy";
        inputs = {{std::move(from)}};
        results = {{std::move(to)}};
    }

    void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) override;
    void run() override { m_operations.copy(m_from, m_to); }

private:
    const Operations &m_operations;
    Array m_from, m_to;
};

} // namespace tindrel::compute
