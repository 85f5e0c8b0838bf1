#pragma once

#include "store/media/ffmpeg.h"

namespace tindrel::ffmpeg
{

// The best video or the best sound in a file, frame by frame. `task` ends every error: "Could not read …".
class StreamDecoder
{
public:
    StreamDecoder(const QString &file, AVMediaType kind, QString task);

    bool next();               // false after the last frame
    void seek(double seconds); // to a place from which that time can be reached

    double time() const; // in seconds: the streams of a file share one beginning

    const AVFormatContext &file() const { return *m_input; }
    const AVStream &stream() const { return *m_stream; }
    const AVCodecContext &codec() const { return *m_codec; }
    AVFrame &frame() { return *m_frame; }

private:
    int require(int result) const { return ffmpeg::require(result, m_task); }
    void feed();
    bool passesOver(int result);
    int64_t beginning() const; // of the file, in the stream's own units

    QString m_task;
    Input m_input;
    AVStream *m_stream = nullptr;
    Codec m_codec;
    Frame m_frame{av_frame_alloc()};
    Packet m_packet{av_packet_alloc()};
    int m_damage = 0;
    bool m_hasFrames = false;
};

} // namespace tindrel::ffmpeg
