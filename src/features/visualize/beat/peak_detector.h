#pragma once

#include <deque>
#include <functional>

namespace tindrel
{

// Finds the peaks of a curve whose values arrive one by one at an even rate. What is less than a part of the
// recent maximum is none, and for the first second there are none.
class PeakDetector
{
public:
    using Callback = std::function<void(double time, float magnitude)>;

    PeakDetector(Callback callback, float sampleRate);

    double coalesceInterval = 0; // of peaks so close to each other, in seconds, only the strongest counts

    void addValue(double time, float value);

private:
    struct OnsetPeak {
        double timeStamp;
        float magnitude;
    };

    void offerPeak(const OnsetPeak &peak, float threshold);
    void flushCoalescedPeaks(double now);

    Callback m_callback;
    float m_sampleRate;
    std::deque<float> m_trailingSamples;
    std::deque<OnsetPeak> m_peakQueue;
    bool m_isOnsetting = false;
    int m_counter = 0;
    float m_lastMagnitude = 0;
};

} // namespace tindrel
