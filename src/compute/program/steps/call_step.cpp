#include "compute/program/steps/call_step.h"

namespace tindrel::compute
{

void CallStep::place(std::span<const Array> inputs, std::span<const Array> results, void *)
{
    size_t next = 0;
    for (auto &[name, values] : m_arguments)
        for (Array &value : values)
            if (!value.data && value.kind != Kind::text)
                value = inputs[next++];
    m_results.assign(results.begin(), results.end());
}

void CopyStep::place(std::span<const Array> inputs, std::span<const Array> results, void *)
{
    m_from = inputs.front();
    m_to = results.front();
}

} // namespace tindrel::compute
