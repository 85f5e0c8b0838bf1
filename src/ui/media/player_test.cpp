#include "core/error.h"
#include "service/fresh_service.h"
#include "store/sound/sound_device.h"
#include "support/interface.h"
#include "support/main_thread_watch.h"
#include "support/sound_devices.h"

#include <QFile>
#include <QProcess>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QUrl>
#include <gtest/gtest.h>
#include <thread>

namespace tindrel
{

namespace
{

// One colour, with a tone.
QUrl clip(const QTemporaryDir &folder, const QString &color, int seconds = 2)
{
    const QString path = folder.filePath(color + ".mp4");
    const int result = QProcess::execute(
        "ffmpeg", {"-loglevel", "error", "-f", "lavfi", "-i",
                   QString("color=%1:s=160x120:d=%2").arg(color).arg(seconds), "-f", "lavfi", "-i",
                   QString("sine=d=%1").arg(seconds), "-pix_fmt", "yuv420p", path});
    EXPECT_EQ(result, 0);
    return QUrl::fromLocalFile(path);
}

class PlayerView : public testing::Test
{
protected:
    double position() const { return m_window.value("lastPlayInSeconds").toDouble(); }
    bool isPlaying() const { return m_window.value("isPlaying").toBool(); }
    void call(const char *function, double seconds)
    {
        QMetaObject::invokeMethod(m_player, function, Q_ARG(double, seconds));
    }
    QColor shownColor() { return m_window.grabWindow().pixelColor(80, 60); }

    QTemporaryDir m_folder;
    tests::QmlView m_window{"PlayerView { width: 160; height: 120; showsPlaybackControls: false }"};
    QQuickItem *m_player = m_window.rootObject();
};

// Gives everybody the files of a folder.
struct FilmServer : service::FreshSite {
    explicit FilmServer(const QTemporaryDir &films)
    {
        on("*", [&films](const service::Request &request) {
            return service::contentOf(films.filePath(request.arguments.first()));
        });
    }
};

void write(const QString &path, const QByteArray &text)
{
    QFile file(path);
    EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(text) == text.size());
}

} // namespace

TEST_F(PlayerView, PlaysAPlaylistWhateverItIsCalled)
{
    const QString film = clip(m_folder, "red").toLocalFile();
    QProcess::execute("ffmpeg", {"-loglevel", "error", "-i", film, "-c", "copy", "-f", "hls", "-hls_time",
                                 "1", m_folder.filePath("list.m3u8")});
    QFile list(m_folder.filePath("list.m3u8"));
    ASSERT_TRUE(list.open(QFile::ReadOnly));
    const QByteArray text = list.readAll();
    write(m_folder.filePath("torn"),
          QByteArray(text).replace("#EXT-X-ENDLIST", "#EXTINF:4,\nmissing.ts\n#EXT-X-ENDLIST"));
    const FilmServer server(m_folder);
    m_player->setProperty("videoURL", server.address("torn"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return m_window.value("error") != ""; })) << "a part doesn't arrive";

    ASSERT_TRUE(list.rename(m_folder.filePath("film")));
    m_player->setProperty("videoURL", server.address("film"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 0.3; }))
        << m_window.value("error").toString().toStdString();
    EXPECT_GT(shownColor().red(), 200);
    EXPECT_NEAR(m_window.value("durationInSeconds").toDouble(), 2, 0.2);
}

TEST_F(PlayerView, OpensNoFileOfThisMachineForAStranger)
{
    const QByteArray film = clip(m_folder, "red").toLocalFile().toUtf8();
    write(m_folder.filePath("playlist"),
          "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\nfile://" + film + "\n#EXT-X-ENDLIST\n");
    write(m_folder.filePath("script"), "ffconcat version 1.0\nfile '" + film + "'\n");
    write(m_folder.filePath("login"), "<html>Please pay for this network.</html>");
    const FilmServer server(m_folder);
    for (const QString name : {"playlist", "script", "login"}) {
        m_player->setProperty("videoURL", server.address(name));
        EXPECT_TRUE(QTest::qWaitFor([&] { return m_window.value("error") != ""; })) << name.toStdString();
        EXPECT_EQ(m_window.value("durationInSeconds"), 0);
    }
    ASSERT_TRUE(QFile::remove(m_folder.filePath("login")));
    ASSERT_TRUE(QFile::copy(film, m_folder.filePath("login")));
    m_player->setProperty("videoURL", QUrl());
    m_player->setProperty("videoURL", server.address("login"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 0.3; })) << "the next try asks again";
}

TEST_F(PlayerView, PlaysSeeksLoopsAndChangesItsSource)
{
    m_player->setProperty("videoURL", clip(m_folder, "red"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 0.3; }));
    EXPECT_GT(shownColor().red(), 200);

    call("seek", 1.7);
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 1.65; }));
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() < 1; })) << "starts again at its end";
    EXPECT_TRUE(isPlaying());

    m_player->setProperty("isMuted", true);
    m_player->setProperty("videoURL", clip(m_folder, "blue"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return shownColor().blue() > 200; }));
    EXPECT_TRUE(m_window.value("isMuted").toBool()) << "the user's choice outlives the video";
}

TEST_F(PlayerView, StopsAtTheEndWithoutLoopAndStartsWhereItIsTold)
{
    m_player->setProperty("loop", false);
    m_player->setProperty("startVideoAtSeconds", 1.5);
    m_player->setProperty("videoURL", clip(m_folder, "red"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 0; }));
    EXPECT_GE(position(), 1.5);
    EXPECT_EQ(m_window.value("startVideoAtSeconds"), 0);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !isPlaying(); }));

    m_player->setProperty("isPlaying", true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 0.1 && position() < 1; })) << "from the beginning";
}

TEST_F(PlayerView, IsSteeredByItsControlsAndTheSpaceBar)
{
    m_player->setProperty("showsPlaybackControls", true);
    m_player->setSize({500, 200});
    m_player->setProperty("videoURL", clip(m_folder, "red"));
    m_player->forceActiveFocus();
    m_window.click("Pause");
    EXPECT_FALSE(isPlaying());
    m_window.click("Sound off");
    EXPECT_TRUE(m_window.value("isMuted").toBool());
    EXPECT_NE(m_window.named("Position"), nullptr);

    m_player->forceActiveFocus();
    QTest::keyClick(&m_window, Qt::Key_Space);
    EXPECT_TRUE(isPlaying());
}

TEST_F(PlayerView, SaysThatAFilmDidNotComeAndAsksForItAgain)
{
    const FilmServer server(m_folder);
    m_player->setProperty("showsPlaybackControls", true);
    m_player->setSize({500, 300});
    m_player->setProperty("videoURL", server.address("red.mp4"));
    ASSERT_TRUE(m_window.named("Try Again"));
    clip(m_folder, "red");
    m_window.click("Try Again");
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 0.1; }));
    EXPECT_TRUE(tests::disappears(m_window, "Try Again"));
}

TEST_F(PlayerView, GoesOnInASmallWindowOnTop)
{
    m_player->setProperty("showsPlaybackControls", true);
    m_player->setProperty("allowsPictureInPicturePlayback", true);
    m_player->setSize({500, 300});
    m_player->setProperty("videoURL", clip(m_folder, "red"));
    m_player->forceActiveFocus();
    ASSERT_TRUE(QTest::qWaitFor([&] { return position() > 0.1; }));
    m_window.click("Small window");

    QQuickWindow *small = nullptr;
    for (QWindow *window : QGuiApplication::topLevelWindows()) {
        if (window->flags() & Qt::WindowStaysOnTopHint)
            small = qobject_cast<QQuickWindow *>(window);
    }
    ASSERT_TRUE(small);
    EXPECT_TRUE(QTest::qWaitFor([&] { return small->grabWindow().pixelColor(80, 60).red() > 200; }));
    tests::picture(*small, "player-window");
    EXPECT_TRUE(isPlaying());
    EXPECT_TRUE(tests::reads(m_window, "The video plays in a small window."));

    small->close();
    EXPECT_TRUE(QTest::qWaitFor([&] { return shownColor().red() > 200; }));
}

TEST_F(PlayerView, ShowsTheColoursOfTheFile)
{
    const QColor colors[] = {"#ff0000", "#00ff00", "#0000ff", "#ff8000", "#c04080"}; // side by side
    QStringList patches;
    for (const QColor &color : colors)
        patches += {"-f", "lavfi", "-i", "color=" + color.name() + ":s=32x120:d=1,format=gbrp"};
    const std::pair<QString, QStringList> spaces[] = {
        {"bt709", {"-colorspace", "bt709"}}, {"bt601", {}}, {"bt601", {"-colorspace", "smpte170m"}}};
    for (const auto &[matrix, stated] : spaces) {
        const QString path = m_folder.filePath(matrix + stated.join("") + ".mp4");
        const QStringList form = {"-filter_complex",
                                  "hstack=5,scale=out_color_matrix=" + matrix + ",format=yuv420p"};
        ASSERT_EQ(QProcess::execute("ffmpeg", QStringList{"-loglevel", "error"} + patches + form + stated +
                                                  QStringList{"-crf", "1", path}),
                  0);
        m_player->setProperty("videoURL", QUrl::fromLocalFile(path));
        ASSERT_TRUE(QTest::qWaitFor([&] { return position() > 0.1; }));
        const QImage window = m_window.grabWindow();
        for (int i = 0; i < 5; ++i) {
            const QColor shown = window.pixelColor(32 * i + 16, 60);
            const std::string what =
                (path + ' ' + colors[i].name() + " became " + shown.name()).toStdString();
            EXPECT_NEAR(shown.red(), colors[i].red(), 3) << what;
            EXPECT_NEAR(shown.green(), colors[i].green(), 3) << what;
            EXPECT_NEAR(shown.blue(), colors[i].blue(), 3) << what;
        }
    }
}

TEST_F(PlayerView, RestsUnseenUnlessItSounds)
{
    const auto moves = [this] {
        const double before = position();
        QTest::qWait(300);
        return position() != before;
    };
    m_player->setProperty("isMuted", true);
    m_player->setProperty("videoURL", clip(m_folder, "red"));
    ASSERT_TRUE(QTest::qWaitFor([&] { return position() > 0.1; }));
    m_window.hide();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !moves(); }));
    m_player->setProperty("isMuted", false);
    EXPECT_TRUE(moves());
    m_player->setProperty("isMuted", true);
    m_window.show();
    EXPECT_TRUE(QTest::qWaitFor(moves));

    m_player->setY(m_window.height());
    EXPECT_TRUE(QTest::qWaitFor([&] { return !moves(); }));
    const double place = position();
    m_player->setY(m_window.height() - 20);
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > place; })) << "goes on where it was";
    EXPECT_LT(position(), place + 0.5);
}

TEST_F(PlayerView, RepeatsASinglePictureOnlyForItsSound)
{
    const QString path = m_folder.filePath("song.mp4");
    ASSERT_EQ(
        QProcess::execute("ffmpeg", {"-loglevel", "error", "-f", "lavfi", "-i", "color=red:s=160x120:r=1:d=1",
                                     "-f", "lavfi", "-i", "sine=d=1", path}),
        0);
    const auto startsAgain = [&] {
        double before = position();
        return QTest::qWaitFor([&] { return std::exchange(before, position()) > position(); }, 1500);
    };
    m_player->setProperty("videoURL", QUrl::fromLocalFile(path));
    EXPECT_TRUE(startsAgain());
    m_player->setProperty("isMuted", true);
    QTest::qWait(1000);
    EXPECT_FALSE(startsAgain());
    EXPECT_GT(shownColor().red(), 200);
    m_player->setProperty("isMuted", false);
    EXPECT_TRUE(startsAgain());
}

TEST_F(PlayerView, IsHeardAgainWhenItsSoundIsSwitchedOn)
{
    m_player->setProperty("showsPlaybackControls", true);
    m_player->setSize({500, 200});
    m_player->setProperty("videoURL", clip(m_folder, "red"));
    m_player->forceActiveFocus();
    QQuickItem *volume = m_window.named("Volume");
    ASSERT_TRUE(volume);
    volume->forceActiveFocus();
    QTest::keyClick(&m_window, Qt::Key_Home);
    ASSERT_TRUE(m_window.value("isMuted").toBool());
    m_window.click("Sound on");
    EXPECT_EQ(m_window.value("volume"), 1);
}

TEST_F(PlayerView, SkipsToTheEndAtMost)
{
    m_player->setProperty("isPlaying", false);
    m_player->setProperty("videoURL", clip(m_folder, "red"));
    ASSERT_TRUE(QTest::qWaitFor([&] { return m_window.value("durationInSeconds").toDouble() > 1; }));
    call("skipForward", 10);
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 1.5; }));
    call("skipBack", 10);
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() == 0; }));
}

// The loudspeaker that a machine without one has takes two seconds of sound at a time, and then none for as long.
TEST_F(PlayerView, KeepsItsPaceWhateverTheSoundDoes)
{
    const tests::SoundDevices devices;
    m_player->setProperty("videoURL", clip(m_folder, "red", 6));
    ASSERT_TRUE(QTest::qWaitFor([&] { return position() > 0.3; }));
    const double begin = position();
    QTest::qWait(4000);
    EXPECT_NEAR(position() - begin, 4, 0.5);
}

// How loud the loudspeaker of the test is, listened to for a moment.
static float loudness()
{
    float loudest = 0;
    std::jthread listener([&](const std::stop_token &stop) {
        try {
            recordSound(16000, stop, [&](std::span<float> samples) {
                loudest = std::max(loudest, std::ranges::max(samples));
            });
        } catch (const Error &) { // stopped, or there is none yet
        }
    });
    QTest::qWait(500);
    listener = {};
    return loudest;
}

TEST(Players, OutliveTheSoundServer)
{
    const QTemporaryDir folder;
    tests::QmlView window(
        "Grid { columns: 3; property url film\n"
        "Repeater { model: 6; PlayerView { width: 100; height: 80; videoURL: parent.film } } }");
    window.rootObject()->setProperty("film", clip(folder, "red"));
    const tests::StandstillWatch watch;
    for (int i = 0; i < 10; ++i) {
        tests::SoundDevices devices;
        devices.plugInMicrophone();
        QTest::qWait(i * 30);
        if (i == 0 || i == 9)
            EXPECT_TRUE(QTest::qWaitFor([] { return loudness() > 0.05; }, 10'000));
    }
    EXPECT_LT(watch.longest(), std::chrono::seconds(1));
}

TEST(FilmView, PlaysOnBesideWhatIsAnimated)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("moving.mp4");
    ASSERT_EQ(QProcess::execute("ffmpeg", {"-loglevel", "error", "-f", "lavfi", "-i",
                                           "testsrc=s=160x120:r=24:d=5", "-pix_fmt", "yuv420p", path}),
              0);
    tests::QmlView window(
        "Item { width: 160; height: 120; property alias film: film\n"
        "FilmView { id: film; anchors.fill: parent; muted: true; playing: true }\n"
        "Rectangle { width: 20; height: 20; NumberAnimation on x { to: 140; duration: 9000 } } }");
    const auto waitForTheScreen = [] { // as it shows 60 frames a second
        constexpr std::chrono::microseconds frame(16667);
        std::this_thread::sleep_for(frame - std::chrono::steady_clock::now().time_since_epoch() % frame);
    };
    QObject::connect(&window, &QQuickWindow::afterRendering, &window, waitForTheScreen, Qt::DirectConnection);
    auto *film = window.value("film").value<QQuickItem *>();
    const QSignalSpy seen(film, SIGNAL(imageChanged()));
    film->setProperty("source", QUrl::fromLocalFile(path));
    EXPECT_TRUE(QTest::qWaitFor([&] { return seen.size() > 20; }, 3000)) << seen.size();
}

} // namespace tindrel
