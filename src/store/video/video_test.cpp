#include "core/error.h"
#include "core/files.h"
#include "store/video/video_reader.h"
#include "store/video/video_writer.h"
#include "support/failing_disk.h"

#include <QColor>
#include <QDir>
#include <QPainter>
#include <QProcess>
#include <QTemporaryDir>
#include <QTransform>
#include <QtEndian>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

QImage plain(QSize size, QColor color)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(color);
    return image;
}

struct Video : testing::Test {
    QTemporaryDir folder;
    QString file = folder.filePath("video.mp4");
};

TEST_F(Video, FramesComeBackInOrderAndOnTime)
{
    const QSize size(128, 96);
    for (const int fps : {7, 24, 48}) {
        VideoWriter video({size, fps, file});
        for (int i = 0; i < fps; ++i)
            video.append(plain(size, QColor::fromHsv(0, 0, i * 255 / fps)));
        video.finish();

        const VideoFacts facts = factsOfVideo(file);
        EXPECT_NEAR(facts.seconds, 1, 0.0005) << fps;
        EXPECT_EQ(facts.frameCount, fps);
        EXPECT_EQ(facts.size, size);
        int count = 0;
        readVideo(file, [&](const QImage &frame, double time) {
            EXPECT_NEAR(time, double(count) / fps, 0.0005) << fps;
            EXPECT_NEAR(qGreen(frame.pixel(64, 48)), count * 255 / fps, 6) << fps;
            ++count;
            return true;
        });
        EXPECT_EQ(count, fps);
    }
}

TEST_F(Video, ColoursComeBack)
{
    const QColor colors[] = {Qt::red, Qt::green, Qt::blue, "#ff8000"};
    VideoWriter video({{64, 64}, 24, file});
    for (const QColor &color : colors)
        video.append(plain({64, 64}, color));
    video.finish();
    const QColor *written = colors;
    readVideo(file, [&](const QImage &frame, double) {
        const QColor read = frame.pixelColor(32, 32);
        EXPECT_NEAR(read.red(), written->red(), 3) << written->name().toStdString();
        EXPECT_NEAR(read.green(), written->green(), 3) << written->name().toStdString();
        EXPECT_NEAR(read.blue(), written->blue(), 3) << written->name().toStdString();
        ++written;
        return true;
    });
    EXPECT_EQ(written, std::end(colors));
}

TEST_F(Video, OutlastsAPowerCut)
{
    tests::FailingDisk disk;
    if (!disk.isThere())
        GTEST_SKIP() << "No disk can be mounted here.";
    VideoWriter video({{64, 64}, 24, disk.filePath("film.mp4")});
    video.append(plain({64, 64}, Qt::red));
    video.finish();
    disk.failPower();
    EXPECT_EQ(factsOfVideo(disk.filePath("film.mp4")).frameCount, 1);
}

TEST_F(Video, IsReadFromAnyPlaceOn)
{
    VideoWriter video({{64, 64}, 10, file});
    for (int i = 0; i < 30; ++i)
        video.append(plain({64, 64}, QColor::fromHsv(0, 0, i * 8)));
    video.finish();
    VideoReader reader(file);
    for (const double time : {2.05, 0.51, 0.0, 2.95, 7.0}) {
        reader.seek(time);
        const auto frame = reader.next(time);
        ASSERT_TRUE(frame) << time;
        EXPECT_NEAR(frame->time, std::min(std::floor(time * 10), 29.0) / 10, 0.001);
        EXPECT_NEAR(qGreen(frame->image.pixel(32, 32)), frame->time * 80, 3);
    }
    EXPECT_FALSE(reader.next());
}

TEST_F(Video, APictureStaysUntilTheNextComes)
{
    ASSERT_EQ(QProcess::execute("ffmpeg",
                                {"-loglevel", "error", "-f", "lavfi", "-i", "testsrc=s=64x64:r=10:d=4", "-vf",
                                 "select=not(n)+gte(n\\,30)", "-vsync", "vfr", "-pix_fmt", "yuv420p", file}),
              0);
    VideoReader reader(file);
    reader.seek(2);
    EXPECT_NEAR(reader.next(2)->time, 0, 0.01);
    EXPECT_NEAR(reader.next(2)->time, 3, 0.01);
}

TEST_F(Video, TheSmallerFormatIsReadAlike)
{
    VideoWriter video({{128, 96}, 24, file, VideoCodec::hevc});
    for (const QColor color : {Qt::white, Qt::black})
        video.append(plain({128, 96}, color));
    video.finish();
    QList<int> grays;
    readVideo(file, [&](const QImage &frame, double) {
        grays.append(qGreen(frame.pixel(64, 48)) / 128);
        return true;
    });
    EXPECT_EQ(grays, (QList{1, 0}));
    EXPECT_TRUE(readFile(file).contains("hvc1"));
}

TEST_F(Video, PicturesOfAnotherShapeStandInTheMiddle)
{
    VideoWriter video({{129, 97}, 24, file}); // odd sides don't exist in this format
    video.append(plain({50, 100}, Qt::white));
    video.finish();
    readVideo(file, [](const QImage &frame, double) {
        EXPECT_EQ(frame.size(), QSize(128, 96));
        EXPECT_GT(qGreen(frame.pixel(64, 4)), 245);
        EXPECT_LT(qGreen(frame.pixel(20, 48)), 10);
        EXPECT_LT(qGreen(frame.pixel(107, 48)), 10);
        return true;
    });
}

TEST_F(Video, IsReadWholeAtAnyWidth)
{
    for (const int width : {2, 50, 426, 854}) {
        VideoWriter video({{width, 64}, 24, file});
        video.append(plain({width, 64}, Qt::white));
        video.finish();
        readVideo(file, [&](const QImage &frame, double) {
            EXPECT_EQ(frame.size(), QSize(width, 64));
            EXPECT_GT(qGreen(frame.pixel(width - 1, 63)), 245) << width;
            return true;
        });
    }
}

// Notes in an MP4 file by how many degrees it is to be turned to the left, as cameras do.
static void noteTurn(const QString &film, int degrees)
{
    QByteArray bytes = readFile(film);
    char *matrix = bytes.data() + bytes.indexOf("tkhd") + 44;
    const QTransform turn = QTransform().rotate(-degrees);
    for (const auto &[place, factor] :
         {std::pair(0, turn.m11()), {4, turn.m12()}, {12, turn.m21()}, {16, turn.m22()}})
        qToBigEndian(qint32(factor * 0x10000), matrix + place);
    writeFile(film, bytes);
}

TEST_F(Video, StandsUprightAsItWasTaken)
{
    VideoWriter video({{64, 32}, 24, file});
    QImage picture = plain({64, 32}, Qt::black);
    QPainter(&picture).fillRect(0, 0, 32, 32, Qt::white); // at the left
    video.append(picture);
    video.finish();
    const std::pair<int, QPoint> turns[] = {{90, {16, 56}}, {180, {56, 16}}, {270, {16, 8}}};
    for (const auto &[turn, white] : turns) {
        noteTurn(file, turn);
        readVideo(file, [&](const QImage &frame, double) {
            EXPECT_GT(qGreen(frame.pixel(white)), 245) << turn;
            EXPECT_LT(qGreen(frame.pixel(frame.width() - 1 - white.x(), frame.height() - 1 - white.y())), 10)
                << turn;
            return true;
        });
    }
}

TEST_F(Video, OnlyAFinishedVideoReplacesTheOldOne)
{
    VideoWriter first({{64, 64}, 24, file});
    first.append(plain({64, 64}, Qt::white));
    first.finish();
    {
        VideoWriter broken({{64, 64}, 24, file});
        broken.append(plain({64, 64}, Qt::black));
    }
    readVideo(file, [](const QImage &frame, double) {
        EXPECT_GT(qGreen(frame.pixel(0, 0)), 245);
        return true;
    });
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("video.mp4"));
}

TEST_F(Video, CanBeSeenWhileItGrows)
{
    GrowingVideo video({64, 64}, 12);
    for (int count = 1; count <= 30; ++count) {
        video.append(plain({64, 64}, QColor::fromHsv(0, 0, count * 8)));
        if (count != 1 && count != 30)
            continue;
        video.write(file);
        EXPECT_EQ(factsOfVideo(file).frameCount, count);
        QList<int> grays;
        readVideo(file, [&](const QImage &frame, double) {
            grays.append(qGreen(frame.pixel(32, 32)));
            return true;
        });
        EXPECT_NEAR(grays.last(), count * 8, 6);
    }
}

TEST_F(Video, IsWholeUnlessItsPicturesEndInTheMiddle)
{
    VideoWriter video({{64, 64}, 24, file});
    for (int i = 0; i < 36; ++i)
        video.append(plain({64, 64}, QColor::fromHsv(i * 10, 255, 255)));
    video.finish();
    EXPECT_NO_THROW(requireWholeVideo(file));

    const QString other = folder.filePath("index-first.mp4"); // which tells the length also of its first half
    ASSERT_EQ(QProcess::execute("ffmpeg", {"-y", "-loglevel", "error", "-i", file, "-c", "copy", "-movflags",
                                           "faststart", other}),
              0);
    EXPECT_NO_THROW(requireWholeVideo(other));
    ASSERT_TRUE(QFile::resize(other, QFileInfo(other).size() * 2 / 3));
    EXPECT_NO_THROW(factsOfVideo(other));
    EXPECT_THROW(requireWholeVideo(other), Error);
}

TEST_F(Video, FailuresAreErrors)
{
    EXPECT_THROW(VideoWriter({{64, 64}, 0, file}), Error);
    EXPECT_THROW(VideoWriter({{1, 64}, 24, file}), Error);
    EXPECT_THROW(VideoWriter({{64, 64}, 24, "/proc/nowhere/video.mp4"}), Error);
    EXPECT_THROW(factsOfVideo(folder.filePath("missing.mp4")), Error);
}

} // namespace
} // namespace tindrel
