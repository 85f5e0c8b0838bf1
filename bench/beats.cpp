// Follows the beat through a recording whose tempo is known: beats RECORDING TEMPO. The recording holds bare
// samples: 16 bits, two channels, 44100 a second. Prints how long the tempo was right, and the F-measure of
// the beats, from the tenth second on. See bench/accompaniments.

#include "features/visualize/beat/beat_detector.h"

#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>

using namespace tindrel;

namespace
{

constexpr double firstSecond = 10;
constexpr double near = 0.07;

std::vector<float> readRecording(const char *path)
{
    std::ifstream file(path, std::ios::binary);
    const std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};
    const auto *values = reinterpret_cast<const std::int16_t *>(bytes.data());
    std::vector<float> samples(bytes.size() / 4);
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = float(values[2 * i] + values[2 * i + 1]) / 65536;
    return samples;
}

double fMeasure(const std::vector<double> &heard, const std::vector<double> &expected)
{
    size_t next = 0;
    int matches = 0;
    for (const double beat : heard) {
        while (next < expected.size() && expected[next] < beat - near)
            ++next;
        if (next < expected.size() && std::abs(expected[next] - beat) <= near) {
            ++matches;
            ++next;
        }
    }
    return 2.0 * matches / double(std::max<size_t>(1, heard.size() + expected.size()));
}

// Whoever claps on every second beat, twice as fast, or between the beats, is in time too.
double bestMeasure(const std::vector<double> &heard, double interval, double end)
{
    double best = 0;
    for (const auto &[step, shift] : {std::pair(1.0, 0.0), {1.0, 0.5}, {2.0, 0.0}, {2.0, 1.0}, {0.5, 0.0}}) {
        std::vector<double> expected;
        for (double beat = shift * interval; beat < end; beat += step * interval) {
            if (beat >= firstSecond)
                expected.push_back(beat);
        }
        best = std::max(best, fMeasure(heard, expected));
    }
    return best;
}

} // namespace

int main(int argc, char **argv)
{
    if (argc != 3)
        return 1;
    const std::vector<float> samples = readRecording(argv[1]);
    const double expected = std::atof(argv[2]);
    BeatDetector detector;
    detector.minTempo = 70;
    double tempo = 0;
    std::vector<double> beats;
    detector.beatDetectionHandler = [&](double, float reported) { tempo = double(reported); };
    detector.beatPredictionHandler = [&](double time, float) {
        if (time >= firstSecond)
            beats.push_back(time);
    };
    const auto isRight = [&] {
        for (const double factor : {0.5, 1.0, 2.0}) {
            if (std::abs(tempo / (expected * factor) - 1) <= 0.04)
                return true;
        }
        return false;
    };
    constexpr size_t buffer = 441;
    int right = 0, all = 0;
    double time = 0;
    for (size_t i = 0; i + buffer <= samples.size(); i += buffer) {
        time = double(i) / BeatDetector::sampleRate;
        detector.processSamples(time, std::span(samples).subspan(i, buffer));
        if (time < firstSecond)
            continue;
        ++all;
        right += int(isRight());
    }
    std::printf("%.3f %.3f\n", double(right) / std::max(1, all), bestMeasure(beats, 60 / expected, time));
}
