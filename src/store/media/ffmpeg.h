#pragma once

// What FFmpeg's objects need to be used as values here: they go by themselves, and failures are errors.

#include "core/error.h"

#include <memory>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace tindrel::ffmpeg
{

template <auto release>
struct Release {
    template <typename T>
    void operator()(T *object) const
    {
        if constexpr (std::is_invocable_v<decltype(release), T **>)
            release(&object);
        else
            release(object);
    }
};

using Codec = std::unique_ptr<AVCodecContext, Release<avcodec_free_context>>;
using Frame = std::unique_ptr<AVFrame, Release<av_frame_free>>;
using Packet = std::unique_ptr<AVPacket, Release<av_packet_free>>;
using Scaler = std::unique_ptr<SwsContext, Release<sws_freeContext>>;
using Input = std::unique_ptr<AVFormatContext, Release<avformat_close_input>>;

inline void freeOutput(AVFormatContext *output)
{
    avio_closep(&output->pb);
    avformat_free_context(output);
}
using Output = std::unique_ptr<AVFormatContext, Release<freeOutput>>;

// Gives back a result that is no error.
inline int require(int result, const QString &task)
{
    if (result >= 0)
        return result;
    char reason[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, reason, sizeof reason);
    throw Error(QString("%1. %2.").arg(reason, task));
}

} // namespace tindrel::ffmpeg
