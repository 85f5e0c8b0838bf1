#include "store/media/stream_decoder.h"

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
    require(avcodec_open2(m_codec.get(), decoder, nullptr));
}

bool StreamDecoder::next()
{
    while (true) {
        const int result = avcodec_receive_frame(m_codec.get(), m_frame.get());
        if (result == AVERROR_EOF)
            return false;
        if (result != AVERROR(EAGAIN)) {
            require(result);
            return true;
        }
        feed();
    }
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
            require(avcodec_send_packet(m_codec.get(), m_packet.get()));
        av_packet_unref(m_packet.get());
        if (isOurs)
            return;
    }
}

} // namespace tindrel::ffmpeg
