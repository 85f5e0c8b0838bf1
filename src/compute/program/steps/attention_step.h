#pragma once

#include "compute/program/steps/step.h"

namespace tindrel::compute
{

// result = softmax(queries × keys × scale) × values, for each image and head. All four are [images, heads,
// tokens, channels], however they lie in memory.
class AttentionStep : public Step
{
public:
    AttentionStep(View queries, View keys, View values, View result, float scale, bool isPrecise)
        : m_scale(scale)
    {
        inputs = {
            {std::move(queries), !isPrecise}, {std::move(keys), !isPrecise}, {std::move(values), !isPrecise}};
        results = {{std::move(result)}};
    }

    // Takes over the other step's work if that is the same for the next head.
    bool merge(const AttentionStep &next);

    Room prepare(std::span<const Kind> inputs, std::span<const Kind> results) override;
    void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) override;
    void run() override;

private:
    float m_scale;
    bool m_isShort = false;
    int64_t m_paddedKeys = 0;
    Array m_queries, m_keys, m_values, m_result;
    std::byte *m_packedKeys = nullptr;
    std::byte *m_packedValues = nullptr;
};

} // namespace tindrel::compute
