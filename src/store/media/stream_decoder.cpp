#include "store/media/stream_decoder.h"

#include <algorithm>

namespace tindrel::ffmpeg
{

StreamDecoder::StreamDecoder(const QString &file, AVMediaType kind, QString task) : m_task(std::move(task))
{
    AVFormatContext *opened = nullptr;
    require(avformat_open_input(&opened, file.toUtf8(), nullptr, nullptr));
    m_input.reset(opened);
    require(avformat_find_stream_info(m_input.get(), nullptr));
    const AVCodec *decoder = nullptr;
    const int index = require(av_find_best_stream(m_input.get(), kind, -1, -1, &decoder, 0));
    m_stream = m_input->streams[index];
    m_codec.reset(avcodec_alloc_context3(decoder));
    require(avcodec_parameters_to_context(m_codec.get(), m_stream->codecpar));
    constexpr int pixelsPerThread = 1'000'000; // a small film is one of many
    m_codec->thread_count = std::clamp(m_codec->width * m_codec->height / pixelsPerThread, 1, 4);
    require(avcodec_open2(m_codec.get(), decoder, nullptr));
}

void StreamDecoder::seek(double seconds)
{
    // Where a format has no index, a place is found by its time, and the picture it builds on is passed by.
    const double lead = m_input->iformat->flags & AVFMT_TS_DISCONT ? 10 : 0;
    const auto place = int64_t((seconds - lead) / av_q2d(m_stream->time_base)) + beginning();
    if (av_seek_frame(m_input.get(), m_stream->index, place, AVSEEK_FLAG_BACKWARD) < 0)
        require(av_seek_frame(m_input.get(), m_stream->index, place, AVSEEK_FLAG_ANY));
    avcodec_flush_buffers(m_codec.get());
}

int64_t StreamDecoder::beginning() const
{
    const int64_t start = m_input->start_time;
    return start == AV_NOPTS_VALUE ? 0 : av_rescale_q(start, AV_TIME_BASE_Q, m_stream->time_base);
}

double StreamDecoder::time() const
{
    return double(m_frame->best_effort_timestamp - beginning()) * av_q2d(m_stream->time_base);
}

bool StreamDecoder::next()
{
    while (true) {
        const int result = avcodec_receive_frame(m_codec.get(), m_frame.get());
        if (result == AVERROR_EOF) {
            require(m_hasFrames ? 0 : m_damage);
            return false;
        }
        if (result != AVERROR(EAGAIN) && !passesOver(result)) {
            m_hasFrames = true;
            return true;
        }
        feed();
    }
}

// A damaged piece spoils nothing but itself, unless there are no others.
bool StreamDecoder::passesOver(int result)
{
    if (result != AVERROR_INVALIDDATA)
        return require(result) < 0;
    m_damage = result;
    return true;
}

// Hands the next piece of the file to the codec; after the last, word that there are no more.
void StreamDecoder::feed()
{
    while (true) {
        const int result = av_read_frame(m_input.get(), m_packet.get());
        if (result == AVERROR_EOF) {
            require(avcodec_send_packet(m_codec.get(), nullptr));
            return;
        }
        require(result);
        const bool isOurs = m_packet->stream_index == m_stream->index;
        if (isOurs)
            passesOver(avcodec_send_packet(m_codec.get(), m_packet.get()));
        av_packet_unref(m_packet.get());
        if (isOurs)
            return;
    }
}

} // namespace tindrel::ffmpeg
