#include "compute/program/steps/attention_step.h"

#include "compute/program/kernels/kernels.h"
#include "compute/program/threads.h"

namespace tindrel::compute
{

namespace
{

Tokens tokensOf(const Array &array, int64_t image, int64_t head)
{
    const int64_t offset = image * array.strides[0] + head * array.strides[1];
    return {static_cast<std::byte *>(array.data.get()) + offset * int64_t(elementSize(array.kind)),
            array.shape[2], array.strides[2], array.strides[3]};
}

// Whether `next` is the head after those of `view`.
bool continues(const View &view, const View &next)
{
    const int64_t distance = next.offset - view.offset, heads = view.shape[1];
    return view.buffer == next.buffer && next.shape[1] == 1 && view.shape[0] == next.shape[0] &&
           view.shape[2] == next.shape[2] && view.shape[3] == next.shape[3] &&
           view.strides[0] == next.strides[0] && view.strides[2] == next.strides[2] &&
           view.strides[3] == next.strides[3] && (heads == 1 || distance == heads * view.strides[1]);
}

void extend(View &view, const View &next)
{
    if (view.shape[1] == 1)
        view.strides[1] = next.offset - view.offset;
    view.shape[1]++;
}

} // namespace

bool AttentionStep::merge(const AttentionStep &next)
{
    if (m_scale != next.m_scale || inputs.front().isShort != next.inputs.front().isShort ||
        !continues(results.front().view, next.results.front().view))
        return false;
    for (size_t i = 0; i < inputs.size(); i++)
        if (!continues(inputs[i].view, next.inputs[i].view))
            return false;
    for (size_t i = 0; i < inputs.size(); i++)
        extend(inputs[i].view, next.inputs[i].view);
    extend(results.front().view, next.results.front().view);
    return true;
}

Room AttentionStep::prepare(std::span<const Kind> kinds, std::span<const Kind>)
{
    const Kind kind = kinds.front();
    m_isShort = kind == Kind::shortReal;
    const Sizes &keys = this->inputs[1].view.shape, &values = this->inputs[2].view.shape;
    m_paddedKeys = (keys[2] + keyBlock - 1) / keyBlock * keyBlock;
    const int64_t packed = paddedHeadSize(keys[3]) + paddedHeadSize(values[3]);
    return {.notes = size_t(keys[0] * keys[1] * m_paddedKeys * packed) * elementSize(kind)};
}

void AttentionStep::place(std::span<const Array> inputs, std::span<const Array> results, void *notes)
{
    m_queries = inputs[0];
    m_keys = inputs[1];
    m_values = inputs[2];
    m_result = results[0];
    m_packedKeys = static_cast<std::byte *>(notes);
    m_packedValues = m_packedKeys + size_t(m_keys.shape[0] * m_keys.shape[1] * m_paddedKeys) *
                                        size_t(paddedHeadSize(m_keys.shape[3])) * elementSize(m_keys.kind);
}

void AttentionStep::run()
{
    const AttentionKernels &kernels =
        m_isShort ? compute::kernels().shortAttention : compute::kernels().attention;
    const int64_t images = m_queries.shape[0], heads = m_queries.shape[1], queries = m_queries.shape[2];
    const int64_t keys = m_keys.shape[2], channels = m_keys.shape[3], valueChannels = m_values.shape[3];
    const auto size = int64_t(elementSize(m_keys.kind));
    const int64_t keySize = paddedHeadSize(channels) * size, valueSize = paddedHeadSize(valueChannels) * size;
    inParallel(images * heads, m_paddedKeys / keyBlock, [&](int64_t head, int64_t block) {
        const int64_t first = block * keyBlock, token = head * m_paddedKeys + first;
        kernels.packKeys(tokensOf(m_keys, head / heads, head % heads), first, channels,
                         m_packedKeys + token * keySize);
        kernels.packValues(tokensOf(m_values, head / heads, head % heads), first, valueChannels,
                           m_packedValues + token * valueSize);
    });
    inParallel(images * heads, (queries + queryBlock - 1) / queryBlock, [&](int64_t head, int64_t block) {
        kernels.attend(tokensOf(m_queries, head / heads, head % heads), block * queryBlock, channels,
                       m_packedKeys + head * m_paddedKeys * keySize,
                       m_packedValues + head * m_paddedKeys * valueSize, keys, valueChannels, m_scale,
                       tokensOf(m_result, head / heads, head % heads), m_result.kind == Kind::shortReal);
    });
}

} // namespace tindrel::compute
