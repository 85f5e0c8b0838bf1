#include "support/interface.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QTest>
#include <QUrl>
#include <gtest/gtest.h>

namespace tindrel
{

namespace
{

// Two seconds of one colour, with a tone.
QUrl clip(const QTemporaryDir &folder, const QString &color)
{
    const QString path = folder.filePath(color + ".mp4");
    const int result = QProcess::execute("ffmpeg", {"-loglevel", "error", "-f", "lavfi", "-i",
                                                    "color=" + color + ":s=160x120:d=2", "-f", "lavfi", "-i",
                                                    "sine=d=2", "-pix_fmt", "yuv420p", path});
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

} // namespace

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
    EXPECT_TRUE(QTest::qWaitFor([&] { return position() > 1.4; }, 2000));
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

} // namespace tindrel
