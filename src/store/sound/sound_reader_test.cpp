#include "store/sound/sound_reader.h"

#include "core/error.h"
#include "support/sound_file.h"

#include <cmath>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

double pitchOf(const std::vector<float> &samples, int rate)
{
    int rises = 0;
    for (size_t i = 1; i < samples.size(); ++i)
        rises += samples[i - 1] < 0 && samples[i] >= 0;
    return rises * double(rate) / double(samples.size());
}

} // namespace

TEST(Sound, KeepsItsPitchAtAnySpeed)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("tone.wav");
    tests::writeTone(file, {.hertz = 440, .seconds = 2});
    for (const double speed : {0.5, 1.0, 1.6}) {
        SoundReader sound(file, {16000}, speed);
        std::vector<float> samples;
        for (auto piece = sound.next(); !piece.empty(); piece = sound.next())
            samples.insert(samples.end(), piece.begin(), piece.end());
        EXPECT_NEAR(double(samples.size()) / 16000, 2 / speed, 0.05) << speed;
        EXPECT_NEAR(pitchOf(samples, 16000), 440, 12) << speed;
    }
}

TEST(Sound, BeginsWhereItIsWanted)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("steps.wav");
    std::vector<float> steps(32000);
    for (size_t i = 0; i < steps.size(); ++i)
        steps[i] = float(i) / 32000;
    tests::writeSound(file, steps, 16000);
    SoundReader sound(file, {16000, 2});
    const double share = std::sqrt(0.5); // of what sounds in the middle, for each side
    for (const double second : {1.5, 0.25, 0.0}) {
        sound.seek(second);
        const std::vector<float> samples = sound.next();
        ASSERT_GT(samples.size(), 2) << second;
        EXPECT_NEAR(samples[0], share * second / 2, 0.001);
        EXPECT_EQ(samples[0], samples[1]) << "both channels";
    }
    sound.seek(3);
    EXPECT_TRUE(sound.next().empty());
}

TEST(Sound, SaysWhatCannotBeRead)
{
    const QTemporaryDir folder;
    EXPECT_THROW(readSound(folder.filePath("missing.wav"), 16000), Error);
    const QString odd = folder.filePath("odd.wav");
    for (const int rate : {1, 50, 3999, 192'001}) {
        tests::writeSound(odd, std::vector<float>(44'000), rate);
        EXPECT_THROW(readSound(odd, 44100), Error) << rate;
    }
}

} // namespace tindrel
