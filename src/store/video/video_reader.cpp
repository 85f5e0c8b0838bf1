#include "store/video/video_reader.h"

#include "store/media/stream_decoder.h"

namespace tindrel
{
namespace
{

class Decoder
{
public:
    explicit Decoder(const QString &file)
        : m_task(QString("Could not read the video %1").arg(file))
        , m_decoder(file, AVMEDIA_TYPE_VIDEO, m_task)
    {
    }

    VideoFacts facts() const
    {
        const AVStream &stream = m_decoder.stream();
        const double seconds = stream.duration > 0 ? double(stream.duration) * av_q2d(stream.time_base)
                                                   : double(m_decoder.file().duration) / AV_TIME_BASE;
        return {std::max(seconds, 0.0),
                int(stream.nb_frames),
                {m_decoder.codec().width, m_decoder.codec().height}};
    }

    bool next() { return m_decoder.next(); }

    double time()
    {
        const AVStream &stream = m_decoder.stream();
        const int64_t start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
        return double(m_decoder.frame().best_effort_timestamp - start) * av_q2d(stream.time_base);
    }

    QImage image()
    {
        const AVFrame &frame = m_decoder.frame();
        QImage image(frame.width, frame.height, QImage::Format_RGB32);
        m_scaler.reset(sws_getCachedContext(m_scaler.release(), frame.width, frame.height,
                                            AVPixelFormat(frame.format), image.width(), image.height(),
                                            AV_PIX_FMT_BGRA, SWS_BICUBIC, nullptr, nullptr, nullptr));
        if (!m_scaler || image.isNull())
            throw Error(m_task + ": its frames have an unknown form.");
        uint8_t *const rows[] = {image.bits()};
        const int rowLengths[] = {int(image.bytesPerLine())};
        sws_scale(m_scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, rowLengths);
        return image;
    }

private:
    QString m_task;
    ffmpeg::StreamDecoder m_decoder;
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
