#pragma once

#include "features/visualize/beat/peak_detector.h"
#include "features/visualize/beat/spectrum_analyser.h"

#include <optional>

namespace tindrel
{

// Hears the tempo of music, and where its beats fall.
//
//   BeatDetector detector;
//   detector.beatDetectionHandler = [](double time, float tempo) { … };
//   MicrophoneInput input([&](double time, auto samples) { detector.processSamples(time, samples); }, 44100);
//
// All times are those of the sound, in seconds. The handlers are called from within processSamples.
class BeatDetector
{
public:
    using Handler = std::function<void(double time, float tempo)>;

    static constexpr int sampleRate = 44100;

    BeatDetector();

    // Beats per minute. Up to an octave apart, or tempos between them have no place.
    float minTempo = 100;
    float maxTempo = 140;
    Handler beatDetectionHandler;  // a new estimate
    Handler beatPredictionHandler; // a beat that comes within the next tenth of a second

    void resetAnalysis(); // other music from now on
    void processSamples(double time, std::span<const float> samples);

private:
    struct Peak {
        double timeStamp;
        float magnitude;
    };
    struct PeakInterval {
        double timeStamp; // of the later peak
        float interval;   // folded into the range of tempos
    };

    std::optional<float> analyseChunk(std::span<const float> chunk);
    void handlePeak(double time, float magnitude);
    std::optional<float> folded(double interval) const;
    void estimateTempo(double now);
    void report(double now, float tempo);
    void placeBeats();
    void predictBeats(double now);

    SpectrumAnalyser m_analyser;
    std::optional<PeakDetector> m_peakDetector;
    std::vector<float> m_queuedSamples;
    std::vector<float> m_lastMagnitudes; // logarithms, one a band
    std::deque<Peak> m_peaks;
    std::deque<PeakInterval> m_peakHistory;
    int m_confidence = 0;
    float m_lastMeasuredTempo = 0; // 0: none yet
    double m_beatPhase = 0;        // the time of one beat; all others are intervals away
    double m_lastBeat = 0;
};

} // namespace tindrel
