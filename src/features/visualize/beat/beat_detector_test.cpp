/*
 * Runs the beat detector and its two helpers on made-up signals whose right answers are known.
 * Listener stands in for the microphone: it feeds sound in small buffers and gathers what the
 * handlers report. The click test judges tempo and beats after a settling time and then checks
 * that the beats die away, while the analyser and peak tests compare exact values.
 */
#include "features/visualize/beat/beat_detector.h"

#include "support/sound_file.h"

#include <gmock/gmock.h>

namespace tindrel
{
namespace
{

constexpr int rate = BeatDetector::sampleRate;

// The handlers keep `this`, so a listener must stay where it was made.
struct Listener {
    Listener()
    {
        // Makes the range a full octave, 70 to 140, so that each tempo tested below has a place in
        // it.
        detector.minTempo = 70;
        detector.beatDetectionHandler = [this](double time, float tempo) {
            tempos.emplace_back(time, tempo);
        };
        detector.beatPredictionHandler = [this](double time, float) { beats.push_back(time); };
    }

    void hear(std::span<const float> sound)
    {
        // Ten milliseconds, less than one hop, so some calls complete no chunk. A last part
        // shorter than this is not played.
        constexpr size_t buffer = 441;
        for (size_t start = 0; start + buffer <= sound.size(); start += buffer)
            detector.processSamples(double(start) / rate, sound.subspan(start, buffer));
    }

    BeatDetector detector;
    std::vector<std::pair<double, float>> tempos;
    std::vector<double> beats;
};

} // namespace

TEST(BeatDetector, FollowsEvenClicksUntilTheyEnd)
{
    constexpr double settled = 8, end = 25, near = 0.07; // seconds
    for (const double tempo : {72, 90, 110, 128, 139}) {
        std::vector<float> sound = tests::clicks(tempo, end, rate);
        // Noise instead of an abrupt end, so the detector keeps being called and can go on
        // predicting.
        const std::vector<float> quiet = tests::noise(-60, 15, rate);
        sound.insert(sound.end(), quiet.begin(), quiet.end());
        Listener listener;
        listener.hear(sound);

        for (const auto &[time, heard] : listener.tempos) {
            if (time > settled)
                EXPECT_NEAR(heard, tempo, 1.5) << time;
        }
        // Begins with the first click at or after eight seconds: at 72 a minute that is the tenth
        // interval, 8.33 seconds.
        for (double click = std::ceil(settled * tempo / 60) * 60 / tempo; click < end; click += 60 / tempo) {
            const auto isHere = [click](double beat) { return std::abs(beat - click) <= near; };
            // Exactly one: neither a missed beat nor one told twice passes.
            EXPECT_EQ(std::ranges::count_if(listener.beats, isHere), 1) << tempo << " at " << click;
        }
        const auto isPlayed = [&](double beat) { return beat > settled && beat < end - near; };
        // At 72 a minute, 20.4 beats are due in 17 seconds; the margin allows for one beat at the
        // edges, so 20 or 21 pass.
        EXPECT_NEAR(double(std::ranges::count_if(listener.beats, isPlayed)), (end - settled) * tempo / 60,
                    1.01);
        // Beats go on for up to four seconds after the last peak.
        EXPECT_LT(listener.beats.back(), end + 4.5) << "only noise is left";
    }
}

TEST(BeatDetector, HearsNothingInAQuietRoom)
{
    Listener listener;
    listener.hear(tests::noise(-60, 20, rate));
    // Here the first seconds count too: a single estimate fails the test.
    EXPECT_TRUE(listener.tempos.empty());
    EXPECT_TRUE(listener.beats.empty());
}

TEST(SpectrumAnalyser, MeasuresFrequenciesInBands)
{
    using testing::ElementsAre;
    using testing::FloatNear;
    const auto spectrum = [](std::vector<float> samples) {
        SpectrumAnalyser analyser(int(samples.size()), rate);
        const auto magnitudes = analyser.transformForward(samples);
        return std::vector(magnitudes.begin(), magnitudes.end());
    };
    const auto about = [](float value) { return FloatNear(value, 1e-3F); };
    const float half = std::sqrt(0.5F);
    // Eight ones add up to 8; squared and times four that is 256. One turn of a cosine adds up to
    // 4, which gives 64 in the second place. The alternating signal has the highest frequency,
    // whose 256 shares the first place with the constant part.
    EXPECT_THAT(spectrum(std::vector(8, 1.0F)), ElementsAre(about(256), about(0), about(0), about(0)));
    EXPECT_THAT(spectrum({1, half, 0, -half, -1, -half, 0, half}),
                ElementsAre(about(0), about(64), about(0), about(0)));
    EXPECT_THAT(spectrum({1, -1, 1, -1, 1, -1, 1, -1}),
                ElementsAre(about(256), about(0), about(0), about(0)));

    SpectrumAnalyser analyser(4096, rate);
    std::vector<float> tone(4096);
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = std::sin(2 * std::numbers::pi_v<float> * 414 * float(i) / rate);
    for (const auto window : {SpectrumWindowType::hann, SpectrumWindowType::hamming}) {
        analyser.useWindow(window);
        analyser.transformForward(tone);
        const std::vector<SpectrumBand> bands = analyser.computeLogBands(2, 100, 5512);
        // Halving 5512 until it is no more than 100 takes six steps, each an octave of two bands.
        // It asserts, since front() needs a band.
        ASSERT_EQ(bands.size(), 12);
        EXPECT_NEAR(bands.front().frequency, 91.516, 0.001);
        EXPECT_NEAR(bands.back().frequency, 4807.288, 0.001);
        // Frequencies lie 10.77 Hz apart, and this band holds numbers 31 to 46, whose middle,
        // 38.5, is 414.514 Hz.
        EXPECT_NEAR(std::ranges::max_element(bands, {}, &SpectrumBand::magnitude)->frequency, 414.514, 0.001);
    }
    // An octave of eight frequencies in five parts: the first has one of them alone.
    EXPECT_NEAR(analyser.computeLogBands(5, 100, 5512).front().frequency, 75.366, 0.001);
    EXPECT_EQ(analyser.computeLogBands(2, 100, 90).size(), 2) << "there is always one octave";
}

TEST(PeakDetector, MergesPeaksThatStandTogether)
{
    std::vector<std::pair<double, float>> peaks;
    PeakDetector detector([&](double time, float magnitude) { peaks.emplace_back(time, magnitude); }, 100);
    detector.coalesceInterval = 0.1;
    // All lie after the silent first second. The peaks at 1.50 and 1.55 share a queue and the
    // stronger one is reported; 1.70 comes after that queue was emptied and stands alone.
    const std::map<int, float> curve{{150, 3}, {155, 5}, {170, 4}, {220, 2}, {250, 4}, {251, 4}};
    for (int i = 0; i < 300; ++i)
        detector.addValue(i / 100.0, curve.contains(i) ? curve.at(i) : 0);
    // 2 is less than three fifths of the maximum, and a flat top is no peak.
    EXPECT_THAT(peaks, testing::ElementsAre(testing::Pair(testing::DoubleNear(1.55, 1e-6), 5),
                                            testing::Pair(testing::DoubleNear(1.70, 1e-6), 4)));
}

} // namespace tindrel
