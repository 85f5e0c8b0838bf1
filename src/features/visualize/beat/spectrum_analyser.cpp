/*
 * Computes a power spectrum with FFTW and sums it up in bands of octaves. useWindow sets the
 * weights that transformForward applies, and computeLogBands reads the magnitudes which that call
 * leaves behind, so it must come after it. The buffers and the plan are made once for a size and
 * used again for each block.
 */
#include "features/visualize/beat/spectrum_analyser.h"

#include <algorithm>
#include <cmath>
#include <fftw3.h>
#include <numbers>
#include <numeric>

namespace tindrel
{

struct SpectrumAnalyser::Work {
    explicit Work(int size)
        : samples(fftwf_alloc_real(size_t(size)))
        , spectrum(fftwf_alloc_complex(size_t(size) / 2 + 1))
        , plan(fftwf_plan_dft_r2c_1d(size, samples, spectrum, FFTW_ESTIMATE))
    {
    }
    ~Work()
    {
        fftwf_destroy_plan(plan);
        fftwf_free(spectrum);
        fftwf_free(samples);
    }
    // A copy would free the same buffers twice.
    Work(const Work &) = delete;
    Work &operator=(const Work &) = delete;

    float *samples;
    fftwf_complex *spectrum;
    fftwf_plan plan;
};

SpectrumAnalyser::SpectrumAnalyser(int size, float sampleRate)
    : m_size(size)
    , m_sampleRate(sampleRate)
    , m_magnitudes(size_t(size) / 2)
    , m_work(std::make_unique<Work>(size))
{
}

// Defined here because Work is incomplete in the header, where unique_ptr could not delete it.
SpectrumAnalyser::~SpectrumAnalyser() = default;

void SpectrumAnalyser::useWindow(SpectrumWindowType type)
{
    m_window.clear();
    if (type == SpectrumWindowType::noWindow)
        return;
    for (int i = 0; i < m_size; ++i) {
        const float wave = std::cos(2 * std::numbers::pi_v<float> * float(i) / float(m_size));
        // The factor of the Hann window makes its mean square 1 (0.6667 times 1.5), so the mean
        // power of a steady sound is kept.
        m_window.push_back(type == SpectrumWindowType::hann ? 0.8165F * (1 - wave) : 0.54F - 0.46F * wave);
    }
}

std::span<const float> SpectrumAnalyser::transformForward(std::span<const float> samples)
{
    // The block must have exactly `m_size` samples: the buffer has room for no more.
    std::ranges::copy(samples, m_work->samples);
    if (!m_window.empty())
        std::ranges::transform(samples, m_window, m_work->samples, std::multiplies());
    fftwf_execute(m_work->plan);
    const auto power = [this](size_t index) {
        const auto &[real, imaginary] = m_work->spectrum[index];
        return 4 * (real * real + imaginary * imaginary);
    };
    for (size_t i = 0; i < m_magnitudes.size(); ++i)
        m_magnitudes[i] = power(i);
    // There is one frequency more than there are places, so the highest is added to the first.
    m_magnitudes[0] += power(m_magnitudes.size());
    return m_magnitudes;
}

std::vector<SpectrumBand> SpectrumAnalyser::computeLogBands(int bandsPerOctave, float lowestFrequency,
                                                            float highestFrequency) const
{
    std::vector<float> boundaries{std::min(highestFrequency, m_sampleRate * 0.5F)};
    // From 5512 down to 100 the last boundary is 86.125: the lowest octave may begin below the
    // frequency asked for.
    do
        boundaries.push_back(boundaries.back() / 2);
    while (boundaries.back() > std::max(lowestFrequency, 1.0F));
    std::ranges::reverse(boundaries);

    const float binWidth = m_sampleRate * 0.5F / float(m_magnitudes.size());
    std::vector<SpectrumBand> bands;
    for (size_t octave = 0; octave + 1 < boundaries.size(); ++octave) {
        const int first = int(boundaries[octave] / binWidth);
        const int end = std::max(first + 1, int(boundaries[octave + 1] / binWidth));
        const float width = float(end - first) / float(bandsPerOctave);
        for (int band = 0; band < bandsPerOctave; ++band) {
            // Eight frequencies in five parts have a width of 1.6; the parts begin at 0, 1, 3, 4
            // and 6, so none is left out or counted twice.
            const int from = first + int(float(band) * width);
            const int to = first + int(float(band + 1) * width); // the next one's first
            // Where an octave has fewer frequencies than parts, neighbours share one, and the mean
            // never divides by zero.
            const int count = std::max(to - from, 1);
            const auto begin = m_magnitudes.begin() + from;
            bands.push_back({.frequency = float(from + std::max(to - 1, first)) / 2 * binWidth,
                             .magnitude = std::accumulate(begin, begin + count, 0.0F) / float(count)});
        }
    }
    return bands;
}

} // namespace tindrel
