#include "compute/program/steps/norm_step.h"

#include "compute/program/kernels/kernels.h"
#include "compute/program/threads.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

Room GroupNormStep::prepare(std::span<const Kind>, std::span<const Kind>)
{
    m_channels = int64_t(m_options.factors.size());
    m_rows = inputs.front().view.count() / m_channels / m_options.images;
    // Enough pieces for all processors, small enough to stay in their caches between the two passes.
    m_chunk = std::clamp<int64_t>(std::min(m_rows / 16, 65536 / m_channels), 1, m_rows);
    m_chunks = (m_rows + m_chunk - 1) / m_chunk;
    return {.notes = size_t(m_options.images * m_channels * (m_chunks + 1) * 2) * sizeof(float)};
}

void GroupNormStep::place(std::span<const Array> inputs, std::span<const Array> results, void *notes)
{
    m_input = inputs[0].reals();
    m_addition = inputs.size() > 1 ? inputs[1].reals() : nullptr;
    m_result = results[0].data.get();
    m_isShort = results[0].kind == Kind::shortReal;
    m_sums = static_cast<float *>(notes);
}

void GroupNormStep::run()
{
    const Kernels &kernels = compute::kernels();
    const int64_t images = m_options.images, channels = m_channels;
    float *factors = m_sums + images * m_chunks * 2 * channels, *offsets = factors + images * channels;
    inParallel(images, m_chunks, [&](int64_t image, int64_t chunk) {
        const int64_t first = chunk * m_chunk, count = std::min(m_chunk, m_rows - first);
        float *sums = m_sums + (image * m_chunks + chunk) * 2 * channels;
        std::fill_n(sums, 2 * channels, 0.0F);
        const float *origin = m_input + image * m_rows * channels;
        kernels.sumChannels(origin + first * channels, count, channels, channels, origin, sums,
                            sums + channels);
    });
    inParallel(images, m_options.groups, [&](int64_t image, int64_t group) {
        combine(image, group, factors + image * channels, offsets + image * channels);
    });
    inParallel(images, m_chunks, [&](int64_t image, int64_t chunk) {
        const int64_t first = chunk * m_chunk, count = std::min(m_chunk, m_rows - first);
        const int64_t place = (image * m_rows + first) * channels;
        void *result = static_cast<std::byte *>(m_result) + place * (m_isShort ? 2 : 4);
        kernels.scaleChannels(m_input + place, count, channels, channels, factors + image * channels,
                              offsets + image * channels, m_options.hasSilu, result, channels, m_isShort);
    });
}

// From the sums of a group's channels: what each channel is multiplied with, and what is added then.
void GroupNormStep::combine(int64_t image, int64_t group, float *factors, float *offsets) const
{
    const int64_t size = m_channels / m_options.groups, first = group * size;
    const auto shift = [&](int64_t channel) {
        return m_addition ? double(m_addition[image * m_options.addition->step + channel]) : 0.0;
    };
    double total = 0, squares = 0;
    for (int64_t channel = first; channel < first + size; channel++) {
        double sum = 0, square = 0;
        for (int64_t chunk = 0; chunk < m_chunks; chunk++) {
            const float *sums = m_sums + (image * m_chunks + chunk) * 2 * m_channels;
            sum += double(sums[channel]);
            square += double(sums[m_channels + channel]);
        }
        const double added = shift(channel) + double(m_input[image * m_rows * m_channels + channel]);
        total += sum + double(m_rows) * added;
        squares += square + 2 * added * sum + double(m_rows) * added * added;
    }
    const double count = double(m_rows * size), mean = total / count;
    const double variance = std::max(squares / count - mean * mean, 0.0);
    const double scale = 1 / std::sqrt(variance + double(m_options.epsilon));
    for (int64_t channel = first; channel < first + size; channel++) {
        const double factor = scale * double(m_options.factors[size_t(channel)]);
        factors[channel] = float(factor);
        offsets[channel] =
            float((shift(channel) - mean) * factor + double(m_options.offsets[size_t(channel)]));
    }
}

void RowNormStep::place(std::span<const Array> inputs, std::span<const Array> results, void *)
{
    m_input = inputs[0];
    m_result = results[0];
}

void RowNormStep::run()
{
    const Kernels &kernels = compute::kernels();
    const Rows &from = m_options.input, &to = m_options.result;
    const int64_t chunk = std::max<int64_t>(16384 / from.channels, 1);
    const bool isShort = m_result.kind == Kind::shortReal;
    inPieces(from.count, chunk, [&](int64_t first, int64_t count) {
        kernels.normalizeRows(m_input.reals() + first * from.step, count, from.step, from.channels,
                              m_options.epsilon, m_options.factors.data(), m_options.offsets.data(),
                              static_cast<std::byte *>(m_result.data.get()) +
                                  size_t(first * to.step) * elementSize(m_result.kind),
                              to.step, isShort);
    });
}

} // namespace tindrel::compute
