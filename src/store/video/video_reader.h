#pragma once

#include <QImage>
#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>

namespace tindrel
{

struct VideoFacts {
    double seconds = 0;
    int frameCount = 0; // as the file states it; 0 where it doesn't
    QSize size;
};

struct VideoFrame {
    QImage image;
    double time = 0; // in seconds
};

// A video of this machine, read frame by frame in the colours that the file states. All throw an Error when it
// cannot be read.
class VideoReader
{
public:
    explicit VideoReader(const QString &file);
    ~VideoReader();

    VideoFacts facts() const;
    double length() const; // of the whole film, in seconds: its sound may be longer than its pictures
    bool hasSound() const;

    // The next frame, or a later one: the first that is still seen at this time. There is none after the end, or
    // when it is stopped.
    std::optional<VideoFrame> next(double time = -1, const std::stop_token &stop = {});
    void seek(double time); // so that next() finds the frame of that time

private:
    struct Decoder;
    std::unique_ptr<Decoder> m;
};

VideoFacts factsOfVideo(const QString &file);
void requireWholeVideo(const QString &file); // throws also where its pictures end before it does

// Shows every frame with its time in seconds, until `show` returns false.
void readVideo(const QString &file, const std::function<bool(const QImage &frame, double time)> &show);

} // namespace tindrel
