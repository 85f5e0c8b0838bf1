#include "store/video/video_reader.h"

#include "store/video/ffmpeg.h"

namespace tindrel
{
namespace
{

class Decoder
{
public:
    explicit Decoder(const QString &file) : m_task(QString("Could not read the video %1").arg(file))
    {
        AVFormatContext *opened = nullptr;
        require(avformat_open_input(&opened, file.toUtf8(), nullptr, nullptr));
        m_input.reset(opened);
        require(avformat_find_stream_info(m_input.get(), nullptr));
        const AVCodec *decoder = nullptr;
        const int index =
            require(av_find_best_stream(m_input.get(), AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0));
        m_stream = m_input->streams[index];
        m_codec.reset(avcodec_alloc_context3(decoder));
        require(avcodec_parameters_to_context(m_codec.get(), m_stream->codecpar));
        require(avcodec_open2(m_codec.get(), decoder, nullptr));
    }

    VideoFacts facts() const
    {
        const double seconds = m_stream->duration > 0
                                   ? double(m_stream->duration) * av_q2d(m_stream->time_base)
                                   : double(m_input->duration) / AV_TIME_BASE;
        return {std::max(seconds, 0.0), int(m_stream->nb_frames), {m_codec->width, m_codec->height}};
    }

    // False after the last frame.
    bool next()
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

    double time() const
    {
        const int64_t start = m_stream->start_time == AV_NOPTS_VALUE ? 0 : m_stream->start_time;
        return double(m_frame->best_effort_timestamp - start) * av_q2d(m_stream->time_base);
    }

    QImage image()
    {
        QImage image(m_frame->width, m_frame->height, QImage::Format_RGB32);
        m_scaler.reset(sws_getCachedContext(m_scaler.release(), m_frame->width, m_frame->height,
                                            AVPixelFormat(m_frame->format), image.width(), image.height(),
                                            AV_PIX_FMT_BGRA, SWS_BICUBIC, nullptr, nullptr, nullptr));
        if (!m_scaler || image.isNull())
            throw Error(m_task + ": its frames have an unknown form.");
        uint8_t *const rows[] = {image.bits()};
        const int rowLengths[] = {int(image.bytesPerLine())};
        sws_scale(m_scaler.get(), m_frame->data, m_frame->linesize, 0, m_frame->height, rows, rowLengths);
        return image;
    }

private:
    int require(int result) const { return ffmpeg::require(result, m_task); }

    // Hands the next piece of the file to the codec; after the last, word that there are no more.
    void feed()
    {
        while (true) {
            const int result = av_read_frame(m_input.get(), m_packet.get());
            if (result == AVERROR_EOF) {
                require(avcodec_send_packet(m_codec.get(), nullptr));
                return;
            }
            require(result);
            const bool isVideo = m_packet->stream_index == m_stream->index;
            if (isVideo)
                require(avcodec_send_packet(m_codec.get(), m_packet.get()));
            av_packet_unref(m_packet.get());
            if (isVideo)
                return;
        }
    }

    QString m_task;
    ffmpeg::Input m_input;
    AVStream *m_stream = nullptr;
    ffmpeg::Codec m_codec;
    ffmpeg::Frame m_frame{av_frame_alloc()};
    ffmpeg::Packet m_packet{av_packet_alloc()};
    ffmpeg::Scaler m_scaler;
};

} // namespace

VideoFacts factsOfVideo(const QString &file)
{
    return Decoder(file).facts();
}

void readVideo(const QString &file, const std::function<bool(const QImage &, double)> &show)
{
    Decoder decoder(file);
    while (decoder.next()) {
        if (!show(decoder.image(), decoder.time()))
            return;
    }
}

} // namespace tindrel
