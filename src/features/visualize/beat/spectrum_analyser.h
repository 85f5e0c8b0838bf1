#pragma once

#include <memory>
#include <span>
#include <vector>

namespace tindrel
{

enum class SpectrumWindowType { noWindow, hann, hamming };

struct SpectrumBand {
    float frequency = 0; // in its centre
    float magnitude = 0;
};

// The spectrum of a block of samples, and the bands in which music is heard: octaves downwards from a highest
// frequency, each in as many equal parts as asked for.
class SpectrumAnalyser
{
public:
    // `size` is a power of two.
    SpectrumAnalyser(int size, float sampleRate);
    ~SpectrumAnalyser();

    void useWindow(SpectrumWindowType type);

    // Four times the squared magnitude at each frequency, from the lowest up; `size` / 2 of them. The first
    // holds the constant part and the highest frequency together.
    std::span<const float> transformForward(std::span<const float> samples);

    // The mean of each band, from the spectrum last computed.
    std::vector<SpectrumBand> computeLogBands(int bandsPerOctave, float lowestFrequency,
                                              float highestFrequency) const;

private:
    const int m_size;
    const float m_sampleRate;
    std::vector<float> m_window;
    std::vector<float> m_magnitudes;

    struct Work; // FFTW's plan with the buffers it was made for
    std::unique_ptr<Work> m_work;
};

} // namespace tindrel
