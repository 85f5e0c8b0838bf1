/*
 * Turns a stream of samples into tempo estimates and beats told shortly ahead. Samples queue until
 * they fill overlapping chunks; the rise in loudness from one chunk to the next goes to the peak
 * detector, which calls back into handlePeak during the same processSamples call. Distances
 * between peaks vote for a tempo, the peaks are then laid on a grid of that tempo, and each call
 * ends by looking for the next beat on it. Buffers must follow each other without gaps, since
 * chunk times are counted from the queue. No lock guards the state, so resetAnalysis must not run
 * beside processSamples.
 */
#include "features/visualize/beat/beat_detector.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace tindrel
{

namespace
{

constexpr int chunkSize = 4096;
// Chunks overlap by seven eighths. At 44100 samples a second, one hop is about 11.6 ms, which
// makes some 86 values a second for the peak detector.
constexpr int hopSize = 512;
constexpr double peakHistoryLength = 4; // seconds that one estimate spans

float medianValue(std::vector<float> values)
{
    // Without this, the even case below would read before the beginning of an empty list.
    if (values.empty())
        return 0;
    std::ranges::sort(values);
    const size_t middle = values.size() / 2;
    return values.size() % 2 == 1 ? values[middle] : (values[middle - 1] + values[middle]) / 2;
}

// Half or double of the last tempo, heard in its place.
std::optional<float> tempoMultiple(float tempo, float last)
{
    // With 138 as the last tempo, 70 is within 1.5 of its half, 69; the caller divides by 0.5 and
    // reports 140. The tolerance is wider for the double because errors double with it.
    for (const auto &[multiple, tolerance] : {std::pair(0.5F, 1.5F), std::pair(2.0F, 6.0F)}) {
        if (std::abs(last * multiple - tempo) < tolerance)
            return multiple;
    }
    return std::nullopt;
}

} // namespace

BeatDetector::BeatDetector() : m_analyser(chunkSize, sampleRate)
{
    m_analyser.useWindow(SpectrumWindowType::hann);
    resetAnalysis();
}

void BeatDetector::resetAnalysis()
{
    // Made anew, so its history and its first silent second start over. The callback keeps `this`,
    // so it belongs to this object alone.
    m_peakDetector.emplace([this](double time, float magnitude) { handlePeak(time, magnitude); },
                           float(sampleRate) / hopSize);
    m_peakDetector->coalesceInterval = 0.1;
    m_queuedSamples.clear();
    m_lastMagnitudes.clear();
    m_peaks.clear();
    m_peakHistory.clear();
    m_confidence = 0;
    m_lastMeasuredTempo = 0;
    // Were the old beat kept, music whose times start lower would get no beats until it had passed
    // that time. The phase needs no reset: nothing reads it before a tempo is measured, and
    // placeBeats follows at once.
    m_lastBeat = 0;
}

void BeatDetector::processSamples(double time, std::span<const float> samples)
{
    // A chunk has the time at which its newest hop began.
    double chunkTime =
        time + double(chunkSize - hopSize) / sampleRate - double(m_queuedSamples.size()) / sampleRate;
    // The time above relies on the queue's length before these samples, so they join only now.
    m_queuedSamples.insert(m_queuedSamples.end(), samples.begin(), samples.end());
    size_t start = 0;
    // With 4000 samples queued and 1200 new ones, chunks start at 0, 512 and 1024; 1536 samples
    // are then dropped and 3664 wait for the next call.
    for (; start + chunkSize <= m_queuedSamples.size(); start += hopSize) {
        if (const auto strength = analyseChunk(std::span(m_queuedSamples).subspan(start, chunkSize)))
            m_peakDetector->addValue(chunkTime, *strength);
        chunkTime += double(hopSize) / sampleRate;
    }
    m_queuedSamples.erase(m_queuedSamples.begin(), m_queuedSamples.begin() + std::ptrdiff_t(start));
    // Runs even if no chunk was completed, so that a beat is not missed between hops.
    predictBeats(time + double(samples.size()) / sampleRate);
}

// How much louder the bands have become, in the middle of them; none for the first chunk.
std::optional<float> BeatDetector::analyseChunk(std::span<const float> chunk)
{
    constexpr int bandsPerOctave = 2;
    constexpr float lowestFrequency = 100;
    constexpr float highestFrequency = 5512;
    constexpr float quietest = 0.1F; // whatever is less is no sound: its changes mean nothing
    // Must come first: the bands are computed from the spectrum that this call leaves in the
    // analyser.
    m_analyser.transformForward(chunk);
    std::vector<float> magnitudes;
    for (const SpectrumBand &band :
         m_analyser.computeLogBands(bandsPerOctave, lowestFrequency, highestFrequency))
        magnitudes.push_back(std::log10(std::max(band.magnitude, quietest)));
    const std::vector<float> before = std::exchange(m_lastMagnitudes, magnitudes);
    if (before.empty())
        return std::nullopt;
    std::vector<float> flux;
    // Only growth counts, on a logarithmic scale: a doubled magnitude gives about 301 at any
    // loudness. With twelve bands, the median stays 0 unless at least six of them grow.
    std::ranges::transform(magnitudes, before, std::back_inserter(flux),
                           [](float now, float then) { return std::max(0.0F, (now - then) * 1000); });
    return medianValue(std::move(flux));
}

// Votes with its distances to the peaks before it: the last one alone may lie beside the beat.
void BeatDetector::handlePeak(double time, float magnitude)
{
    constexpr size_t voices = 4;
    // For tempos from 70 to 140, a peak that comes 0.3, 0.5 and 1 second after earlier ones votes
    // for 0.6, 0.5 and 0.5: the stray peak is outvoted.
    for (size_t back = 1; back <= std::min(voices, m_peaks.size()); ++back) {
        const double distance = time - m_peaks[m_peaks.size() - back].timeStamp;
        const auto interval = distance <= peakHistoryLength ? folded(distance) : std::nullopt;
        if (interval)
            m_peakHistory.push_back({time, *interval});
    }
    m_peaks.push_back({time, magnitude});
    // Asked before old peaks are erased, because afterwards none is more than four seconds back.
    const bool spansEnough = time - m_peaks.front().timeStamp >= peakHistoryLength;
    std::erase_if(m_peaks, [&](const Peak &peak) { return time - peak.timeStamp > peakHistoryLength; });
    if (spansEnough && !m_peakHistory.empty())
        estimateTempo(time);
    // Every peak refines the grid, whether or not it brought a new estimate.
    if (m_lastMeasuredTempo > 0)
        placeBeats();
}

// Doubled or halved until it is the interval of a tempo in range.
std::optional<float> BeatDetector::folded(double interval) const
{
    const double shortest = 60 / double(maxTempo);
    const double longest = 60 / double(minTempo);
    // Zero would be doubled forever.
    if (interval <= 0)
        return std::nullopt;
    while (interval < shortest)
        interval *= 2;
    while (interval > longest)
        interval /= 2;
    // For tempos from 100 to 140, the range is 0.429 to 0.6 seconds: 0.25 becomes 0.5, but 1.3
    // falls to 0.65 and then 0.325, and gets no vote.
    return interval < shortest ? std::nullopt : std::optional(float(interval));
}

void BeatDetector::estimateTempo(double now)
{
    constexpr int bucketCount = 10;
    std::array<std::vector<float>, bucketCount> buckets;
    const float shortest = 60 / maxTempo;
    const float span = 60 / minTempo - shortest;
    for (const PeakInterval &entry : m_peakHistory) {
        // From 70 to 140, an interval of 0.5 gives 1.67 and goes to bucket 2. The longest interval
        // gives 10, one past the end, hence the limit.
        const long bucket = std::lround(bucketCount * (entry.interval - shortest) / span);
        buckets[size_t(std::min<long>(bucket, bucketCount - 1))].push_back(entry.interval);
    }
    // Old intervals go only after the buckets are filled, so they still count in this estimate.
    std::erase_if(m_peakHistory,
                  [&](const PeakInterval &entry) { return now - entry.timeStamp > peakHistoryLength; });
    // Walked from the back, so that of equally full buckets the one with the longest intervals,
    // the slower tempo, wins.
    const auto fullest = std::max_element(buckets.rbegin(), buckets.rend(),
                                          [](const auto &a, const auto &b) { return a.size() < b.size(); });
    const float tempo = 60 / medianValue(*fullest);

    const float last = m_lastMeasuredTempo;
    if (last == 0 || std::abs(tempo - last) < 2) {
        m_confidence = std::min(m_confidence + 1, 10);
        report(now, tempo);
    } else if (const auto multiple = tempoMultiple(tempo, last)) {
        report(now, tempo / *multiple);
    } else {
        m_confidence = std::max(m_confidence - 1, 0);
        // After a long agreement, a differing tempo is taken over without telling the handler. At
        // confidence 10, a 128 after 120 leaves 9 and no report; only if the next estimate is also
        // near 128 is it reported. Beats follow the new tempo at once.
        if (m_confidence >= 8)
            m_lastMeasuredTempo = tempo;
        else
            report(now, tempo);
    }
}

void BeatDetector::report(double now, float tempo)
{
    m_lastMeasuredTempo = tempo;
    if (beatDetectionHandler)
        beatDetectionHandler(now, tempo);
}

// Where the peaks fit the beats best.
void BeatDetector::placeBeats()
{
    constexpr double near = 0.05; // seconds from a beat
    const double interval = 60 / double(m_lastMeasuredTempo);
    double best = 0;
    // Each peak in turn is tried as the origin of the grid, and the one with the most weight of
    // peaks near its beats wins.
    for (const Peak &candidate : m_peaks) {
        double fit = 0, shift = 0;
        for (const Peak &peak : m_peaks) {
            // Signed, so early peaks pull the grid back: with an interval of 0.5, a peak 1.48
            // after the candidate is 0.02 early.
            const double off = std::remainder(peak.timeStamp - candidate.timeStamp, interval);
            if (std::abs(off) > near)
                continue;
            // Full weight on the beat, falling to half at 0.05 seconds from it.
            const double weight = double(peak.magnitude) * (1 - std::abs(off) / near / 2);
            fit += weight;
            shift += weight * off;
        }
        if (fit > best) {
            best = fit;
            m_beatPhase = candidate.timeStamp + shift / fit;
        }
    }
}

void BeatDetector::predictBeats(double now)
{
    constexpr double lead = 0.1;
    constexpr double shortest = 0.35; // where the beats were placed anew, too: they become flashes
    if (m_lastMeasuredTempo == 0 || m_peaks.empty())
        return;
    const double interval = 60 / double(m_lastMeasuredTempo);
    // The gap keeps a beat from being told twice when the grid shifts a little. After a beat at
    // 10.0 with an interval of 0.5, the next may come from 10.35 on; an unmoved grid gives 10.5,
    // told once the sound has reached 10.4.
    const double earliest = std::max(m_lastBeat + std::max(interval / 2, shortest), now);
    const double beat = m_beatPhase + std::ceil((earliest - m_beatPhase) / interval) * interval;
    // A beat too far ahead is left for a later call. Four seconds after the last peak the beats
    // stop.
    if (beat > now + lead || beat - m_peaks.back().timeStamp > peakHistoryLength)
        return;
    m_lastBeat = beat;
    if (beatPredictionHandler)
        beatPredictionHandler(beat, m_lastMeasuredTempo);
}

} // namespace tindrel
