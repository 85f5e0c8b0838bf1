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
        const std::vector<float> samples = readSound(file, 16000, speed);
        EXPECT_NEAR(double(samples.size()) / 16000, 2 / speed, 0.05) << speed;
        EXPECT_NEAR(pitchOf(samples, 16000), 440, 12) << speed;
    }
}

TEST(Sound, SaysWhatCannotBeRead)
{
    const QTemporaryDir folder;
    EXPECT_THROW(readSound(folder.filePath("missing.wav"), 16000), Error);
}

} // namespace tindrel
