#pragma once

#include "compute/program/steps/step.h"

#include <vector>

namespace tindrel::compute
{

// Brings each group of channels of an image to mean 0 and deviation 1, then scales and shifts each channel.
// Values lie channels-last. A second input, one row for each image, is added first.
class GroupNormStep : public Step
{
public:
    struct Options {
        int64_t images = 1;
        int64_t groups = 1;
        float epsilon = 0;
        std::vector<float> factors, offsets; // of each channel
        bool hasSilu = false;
        std::optional<Rows> addition;
    };

    explicit GroupNormStep(Options options) : m_options(std::move(options)) {}

    Room prepare(std::span<const Kind> inputs, std::span<const Kind> results) override;
    void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) override;
    void run() override;

private:
    void combine(int64_t image, int64_t group, float *factors, float *offsets) const;

    Options m_options;
    int64_t m_channels = 0;
    int64_t m_rows = 0;   // of an image
    int64_t m_chunk = 0;  // rows that are taken at once
    int64_t m_chunks = 0; // of an image
    const float *m_input = nullptr;
    const float *m_addition = nullptr;
    void *m_result = nullptr;
    bool m_isShort = false;
    float *m_sums = nullptr; // and squares, of each channel in each chunk
};

// Brings each row of channels to mean 0 and deviation 1, then scales and shifts each channel.
class RowNormStep : public Step
{
public:
    struct Options {
        float epsilon = 0;
        std::vector<float> factors, offsets;
        Rows input, result;
    };

    explicit RowNormStep(Options options) : m_options(std::move(options)) {}

    void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) override;
    void run() override;

private:
    Options m_options;
    Array m_input, m_result;
};

} // namespace tindrel::compute
