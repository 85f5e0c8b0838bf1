#pragma once

#include <QImage>
#include <QString>
#include <memory>

namespace tindrel
{

enum class VideoCodec { h264, hevc }; // every player knows the first; the second makes smaller files

struct RenderSettings {
    QSize size; // odd sides lose a pixel
    int fps = 24;
    QString file; // what is there stays until the new video is whole
    VideoCodec codec = VideoCodec::h264;
    bool isQuick = false; // written in a third of the time, and somewhat larger
};

// Writes an MP4 file, frame by frame, each of them exactly 1/fps long. Throws an Error.
//
//   VideoWriter video({{512, 512}, 24, path});
//   for (const QImage &frame : frames)
//       video.append(frame);
//   video.finish();                       // without it nothing stays
class VideoWriter
{
public:
    explicit VideoWriter(const RenderSettings &settings);
    ~VideoWriter();

    void append(const QImage &frame); // fitted into the middle
    void finish();

private:
    struct Parts;
    std::unique_ptr<Parts> m;
};

// A video that is looked at while it grows. Each frame is encoded once, however often the film of all so far
// is written. They wait in memory.
class GrowingVideo
{
public:
    GrowingVideo(QSize size, int fps);
    ~GrowingVideo();

    void append(const QImage &frame);
    void write(const QString &file) const; // replaces the old one, whole or not at all

private:
    struct Parts;
    std::unique_ptr<Parts> m;
};

} // namespace tindrel
