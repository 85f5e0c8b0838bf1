/*
 * Drives the application's Visualize page with generated clips, and with a sound file or no sound
 * devices at all. The fixture clears the video library, writes clips through the application and
 * opens the page; the tests then act through the journey's helpers and watch the engine's tempo, a
 * page property or the presenter's edge colour. Sound is arranged before the application starts in
 * each test.
 */
#include "features/visualize/cadrelle_engine.h"
#include "journeys/journey.h"
#include "records/library_files.h"
#include "service/sample_pictures.h"
#include "store/video/video_writer.h"
#include "support/sound_devices.h"
#include "support/sound_file.h"

using namespace tindrel;

namespace
{

struct VisualizeJourney : tests::Journey {
    // Clips of an earlier test would otherwise be found too, and the empty library would not be
    // empty.
    VisualizeJourney() { QDir(videoLibraryFolder()).removeRecursively(); }

    // Moves slowly over a picture.
    void makeClip(int number)
    {
        // The picture is larger than the view by one pixel per frame, so no crop leaves it: the
        // last frame, 47, starts at 47 across and 23 down, and ends at 559 of 560 across.
        constexpr int side = 512, frames = 48;
        GeneratedVideo::Micro record;
        record.id = QUuid::createUuid();
        QDir().mkpath(videoLibraryFolder());
        const QImage picture = service::samplePicture(number, {side + frames, side + frames});
        VideoWriter video({{side, side}, 24, *record.videoFile()});
        for (int frame = 0; frame < frames; ++frame)
            video.append(picture.copy(frame, frame / 2, side, side));
        video.finish();
        app->diffusion.videos()->save(record);
    }

    void startWithClips()
    {
        // makeClip saves through app, so the clips are made in this callback rather than before
        // start.
        start([this](Application &) {
            for (int number = 1; number <= 3; ++number)
                makeClip(number);
        });
        signIn();
        press(Qt::Key_3, Qt::ControlModifier);
        ASSERT_TRUE(reaches("visualize/welcome"));
        ASSERT_TRUE(shows("Cadrelle"));
    }

    static bool isMicrophoneOpen()
    {
        const QDir threads("/proc/self/task");
        return std::ranges::any_of(
            threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot), [](const QString &id) {
                // The kernel ends the name with a newline, hence the trimming. A thread that ended
                // since the listing cannot be opened and counts as no match.
                QFile name("/proc/self/task/" + id + "/comm");
                return name.open(QFile::ReadOnly) && name.readAll().trimmed() == "microphone";
            });
    }
};

} // namespace

TEST_F(VisualizeJourney, VideosMoveWithTheMusic)
{
    constexpr double tempo = 128;
    const QTemporaryDir folder;
    tests::writeSound(folder.filePath("music.wav"), tests::clicks(tempo, 60, 44100), 44100);
    qputenv("TINDREL_MICROPHONE", folder.filePath("music.wav").toUtf8());
    startWithClips();
    EXPECT_TRUE(isMicrophoneOpen());

    const auto &engine = *window->findChild<CadrelleEngine *>();
    ASSERT_TRUE(comesTrue([&] { return std::abs(double(engine.bpm()) - tempo) < 1.5; }));
    // A set keeps each colour once, so the four wanted below are different ones.
    QSet<QRgb> colors;
    QObject::connect(&app->presenter, &Presenter::edgeColorChanged, &engine,
                     [&] { colors.insert(app->presenter.edgeColor.rgb()); });
    const QObject &page = *engine.parent();
    // Only a change from this starting value counts, whichever value it is.
    const bool first = page.property("one").toBool();
    EXPECT_TRUE(comesTrue([&] { return page.property("one").toBool() != first; }));
    EXPECT_TRUE(comesTrue([&] { return colors.size() >= 4; }));
    look("visualize-panel");

    press(Qt::Key_Return, Qt::ControlModifier);
    EXPECT_TRUE(hides("Cadrelle"));
    look("visualize-clip");
    press(Qt::Key_Return, Qt::ControlModifier);
    EXPECT_TRUE(shows("Cadrelle"));
    click("[SYNTHETIC]");
    ASSERT_TRUE(reaches("visualize/synthetic"));
    look("visualize-synthetic");

    // Leaving the page has to close the microphone, which shows as its thread ending.
    app->router.open("explore/video");
    EXPECT_TRUE(comesTrue([] { return !isMicrophoneOpen(); }));
    qunsetenv("TINDREL_MICROPHONE");
}

TEST_F(VisualizeJourney, AClickMovesThePageWithoutAMicrophone)
{
    tests::useNoSoundDevices();
    startWithClips();
    EXPECT_TRUE(reads("No microphone was found."));
    const QColor before = app->presenter.edgeColor;
    QTest::mouseClick(window, Qt::LeftButton, {}, {window->width() - 200, window->height() / 2});
    EXPECT_TRUE(comesTrue([&] { return app->presenter.edgeColor != before; }));
    look("visualize-no-microphone");
}

TEST_F(VisualizeJourney, AnEmptyLibrarySaysWhatToDo)
{
    tests::useNoSoundDevices();
    start();
    signIn();
    click("Visualize");
    EXPECT_TRUE(reads("No Videos"));
    EXPECT_TRUE(reads("First, generate some videos, then come back here."));
    look("visualize-empty");
}
