/*
 * Reports a peak once a rising curve turns down, which is seen one value late. Peaks that are
 * strong enough beside the last 1.25 seconds wait in a queue, and the strongest is passed on when
 * the queue's first peak is old enough. The callback runs within addValue.
 */
#include "features/visualize/beat/peak_detector.h"

#include <algorithm>
#include <utility>

namespace tindrel
{

PeakDetector::PeakDetector(Callback callback, float sampleRate)
    : m_callback(std::move(callback))
    , m_sampleRate(sampleRate)
{
}

void PeakDetector::addValue(double time, float value)
{
    constexpr float recentMaxThresholdRatio = 0.6F;
    constexpr float recentHistoryDuration = 1.25F; // seconds
    // Taken before the new value joins; the possible peak, one value back, is already included.
    const float recentMaximum = m_trailingSamples.empty() ? 0 : *std::ranges::max_element(m_trailingSamples);
    m_trailingSamples.push_back(value);
    if (m_trailingSamples.size() > size_t(m_sampleRate * recentHistoryDuration))
        m_trailingSamples.pop_front();

    const bool isWarm = m_counter > int(m_sampleRate);
    if (isWarm && m_isOnsetting && value < m_lastMagnitude)
        offerPeak({time - 1 / double(m_sampleRate), m_lastMagnitude},
                  recentMaximum * recentMaxThresholdRatio);
    else
        m_isOnsetting = value > m_lastMagnitude;
    ++m_counter;
    m_lastMagnitude = value;
    flushCoalescedPeaks(time);
}

void PeakDetector::offerPeak(const OnsetPeak &peak, float threshold)
{
    m_isOnsetting = false;
    if (peak.magnitude < threshold)
        return;
    if (coalesceInterval == 0)
        m_callback(peak.timeStamp, peak.magnitude);
    else
        m_peakQueue.push_back(peak);
}

void PeakDetector::flushCoalescedPeaks(double now)
{
    // Checked with every value, so a lone peak is passed on too, a little more than the interval
    // late.
    if (m_peakQueue.empty() || now - m_peakQueue.front().timeStamp <= coalesceInterval)
        return;
    // Of equal peaks, the earliest is taken.
    const OnsetPeak best = *std::ranges::max_element(m_peakQueue, {}, &OnsetPeak::magnitude);
    m_peakQueue.clear();
    m_callback(best.timeStamp, best.magnitude);
}

} // namespace tindrel
