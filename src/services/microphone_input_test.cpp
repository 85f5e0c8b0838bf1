/*
 * Checks capture with devices that come and go, with no sound server and with a file, and the
 * offset filter by itself. The fixture connects the input to a recorder, which the capture thread
 * fills while the test asks it how much has come. The waits let events run, without which no
 * reported problem would reach the input.
 */
#include "services/microphone_input.h"

#include "support/sound_devices.h"
#include "support/sound_file.h"

#include <QTest>
#include <gmock/gmock.h>

namespace tindrel
{
namespace
{

using tests::SoundDevices;

constexpr int rate = 16000;

// Keeps what was heard, as the two threads may ask for it.
class Ear
{
public:
    void hear(double time, std::span<const float> samples)
    {
        const std::lock_guard lock(m_mutex);
        // A buffer has to begin where the last one ended: with 8000 samples kept, at 0.5 s. The
        // tolerance is far below the 62.5 µs of one sample, and one miss is remembered for good.
        m_inOrder = m_inOrder && std::abs(time - double(m_samples.size()) / rate) < 1e-6;
        m_samples.insert(m_samples.end(), samples.begin(), samples.end());
    }
    size_t heard()
    {
        const std::lock_guard lock(m_mutex);
        return m_samples.size();
    }
    double loudness()
    {
        const std::lock_guard lock(m_mutex);
        // The maximum of an empty range is undefined.
        return m_samples.empty() ? 0 : double(std::ranges::max(m_samples));
    }
    bool inOrder() const { return m_inOrder; }

private:
    std::mutex m_mutex;
    std::vector<float> m_samples;
    bool m_inOrder = true;
};

struct Microphone : testing::Test {
    bool hears(size_t samples)
    {
        return QTest::qWaitFor([&] { return ear.heard() >= samples; }, 20'000);
    }

    bool misses()
    {
        return QTest::qWaitFor([&] { return input.problem() == "No microphone was found."; }, 20'000);
    }

    // Declared before the input and so destroyed after it, as a test may end while the capture
    // still calls back.
    Ear ear;
    MicrophoneInput input{[this](double time, std::span<const float> samples) { ear.hear(time, samples); },
                          rate};
};

} // namespace

TEST_F(Microphone, IsTakenWhenItIsPluggedIn)
{
    SoundDevices devices;
    input.startCapture();
    EXPECT_TRUE(misses());
    devices.plugInMicrophone();
    // Half a second of sound.
    EXPECT_TRUE(hears(rate / 2));
    EXPECT_EQ(input.problem(), "");

    devices.unplugMicrophone();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !input.problem().isEmpty(); }, 20'000));
    devices.plugInMicrophone();
    // Counts from what was heard before, so that only new sound will do.
    EXPECT_TRUE(hears(ear.heard() + rate / 2));
    EXPECT_TRUE(ear.inOrder());

    input.stopCapture();
    const size_t heard = ear.heard();
    // Long enough for a late buffer to show up in the count.
    QTest::qWait(200);
    EXPECT_EQ(ear.heard(), heard);
}

TEST_F(Microphone, IsHeardAgainWhenTheSoundServerRestarts)
{
    input.startCapture();
    // Each round brings up new devices and takes them away at its end, while the capture is
    // started just once.
    for (int i = 0; i < 3; ++i) {
        SoundDevices devices;
        devices.plugInMicrophone();
        EXPECT_TRUE(hears(ear.heard() + rate / 2));
    }
    EXPECT_TRUE(misses());
    EXPECT_TRUE(ear.inOrder());
}

TEST_F(Microphone, IsMissedWithoutASoundServer)
{
    tests::useNoSoundDevices();
    input.startCapture();
    EXPECT_TRUE(misses());
}

TEST_F(Microphone, CanBeAFile)
{
    tests::useNoSoundDevices();
    const QTemporaryDir folder;
    const QString file = folder.filePath("tone.wav");
    qputenv("TINDREL_MICROPHONE", file.toUtf8());
    input.startCapture();
    // The file isn't written yet, so reading it has to fail.
    EXPECT_TRUE(QTest::qWaitFor([&] { return input.problem().contains("Could not read the sound"); }));
    input.stopCapture();

    // At the input's rate this is 3200 samples. The 8000 waited for below therefore reach well
    // into the quiet after it.
    tests::writeTone(file, {.seconds = 0.2, .rate = 44100});
    input.startCapture();
    EXPECT_TRUE(hears(rate / 2)); // longer than the file
    EXPECT_NEAR(ear.loudness(), 0.3, 0.05);
    EXPECT_TRUE(ear.inOrder());
    // The variable holds for the whole process and would give later tests a file, too.
    qunsetenv("TINDREL_MICROPHONE");
}

TEST(RejectDCOffset, StartsAfreshWithEachBuffer)
{
    // Had the filter kept its state, the second buffer would begin with about 0.904 instead of 1.
    for (int buffer = 0; buffer < 2; ++buffer) {
        std::vector<float> samples(4, 1.0F);
        rejectDCOffset(samples);
        EXPECT_THAT(samples,
                    testing::ElementsAre(testing::FloatEq(1), testing::FloatEq(0.975F),
                                         testing::FloatEq(0.950625F), testing::FloatEq(0.926859375F)));
    }
}

} // namespace tindrel
