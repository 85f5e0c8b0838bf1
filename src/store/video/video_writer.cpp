#include "store/video/video_writer.h"

#include "core/files.h"
#include "store/images/shape.h"
#include "store/media/ffmpeg.h"

#include <QFile>
#include <QFileInfo>
#include <QPainter>
#include <functional>
#include <vector>

namespace tindrel
{
namespace
{

// The frame's picture in the middle, as large as it fits.
QImage fitted(const QImage &image, QSize size)
{
    if (image.size() == size)
        return image.convertToFormat(QImage::Format_RGB32);
    QImage canvas(size, QImage::Format_RGB32);
    canvas.fill(Qt::black);
    QRect place({}, image.size().scaled(size, Qt::KeepAspectRatio));
    place.moveCenter(canvas.rect().center());
    QPainter painter(&canvas);
    painter.drawImage(place.topLeft(), images::resized(image, place.size()));
    return canvas;
}

QSize evenSize(QSize size)
{
    return {size.width() / 2 * 2, size.height() / 2 * 2};
}

// Turns pictures into the packets of a film.
class Encoder
{
public:
    using TakePacket = std::function<void(AVPacket &)>;

    Encoder(const RenderSettings &settings, bool isImmediate) : m_size(evenSize(settings.size))
    {
        if (settings.fps < 1)
            throw Error("A video needs at least one frame a second.");
        if (m_size.isEmpty())
            throw Error("A video needs frames of at least 2 × 2 pixels.");
        openCodec(settings, isImmediate);
        m_frame.reset(av_frame_alloc());
        m_frame->format = m_codec->pix_fmt;
        m_frame->width = m_size.width();
        m_frame->height = m_size.height();
        require(av_frame_get_buffer(m_frame.get(), 0));
        m_scaler.reset(sws_getContext(m_size.width(), m_size.height(), AV_PIX_FMT_BGRA, m_size.width(),
                                      m_size.height(), m_codec->pix_fmt, SWS_BICUBIC, nullptr, nullptr,
                                      nullptr));
        const int *colors = sws_getCoefficients(SWS_CS_ITU709);
        constexpr int fullRange = 1, videoRange = 0, unchanged = 1 << 16;
        sws_setColorspaceDetails(m_scaler.get(), colors, fullRange, colors, videoRange, 0, unchanged,
                                 unchanged);
    }

    const AVCodecContext &codec() const { return *m_codec; }

    void append(const QImage &image, const TakePacket &take)
    {
        const QImage picture = fitted(image, m_size);
        const uint8_t *const rows[] = {picture.constBits()};
        const int rowLengths[] = {int(picture.bytesPerLine())};
        require(av_frame_make_writable(m_frame.get()));
        sws_scale(m_scaler.get(), rows, rowLengths, 0, picture.height(), m_frame->data, m_frame->linesize);
        m_frame->pts = m_frameNumber++;
        encode(m_frame.get(), take);
    }

    void finish(const TakePacket &take) { encode(nullptr, take); }

private:
    static int require(int result) { return ffmpeg::require(result, "Could not encode the video"); }

    void openCodec(const RenderSettings &settings, bool isImmediate)
    {
        const bool isHevc = settings.codec == VideoCodec::hevc;
        const AVCodec *encoder = avcodec_find_encoder_by_name(isHevc ? "libx265" : "libx264");
        if (!encoder)
            throw Error("Could not encode the video: FFmpeg is installed without this encoder.");
        m_codec.reset(avcodec_alloc_context3(encoder));
        m_codec->width = m_size.width();
        m_codec->height = m_size.height();
        m_codec->pix_fmt = AV_PIX_FMT_YUV420P;
        m_codec->colorspace = AVCOL_SPC_BT709; // players disagree about anything else
        m_codec->color_primaries = AVCOL_PRI_BT709;
        m_codec->color_trc = AVCOL_TRC_BT709;
        m_codec->color_range = AVCOL_RANGE_MPEG;
        m_codec->time_base = {1, settings.fps};
        m_codec->framerate = {settings.fps, 1};
        m_codec->max_b_frames = 0; // the first frame is then shown at time zero by every player
        m_codec->codec_tag = isHevc ? MKTAG('h', 'v', 'c', '1') : 0; // some players ask for it
        m_codec->log_level_offset = AV_LOG_DEBUG - AV_LOG_INFO;      // its statistics are of no interest here
        m_codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        AVDictionary *options = nullptr;
        av_dict_set(&options, "crf", "18", 0);
        av_dict_set(&options, "preset", settings.isQuick ? "veryfast" : "medium", 0);
        if (isImmediate)
            av_dict_set(&options, "tune", "zerolatency", 0);
        if (isHevc)
            av_dict_set(&options, "x265-params", "log-level=error", 0);
        const int result = avcodec_open2(m_codec.get(), encoder, &options);
        av_dict_free(&options);
        require(result);
    }

    // Null ends the stream.
    void encode(const AVFrame *picture, const TakePacket &take)
    {
        require(avcodec_send_frame(m_codec.get(), picture));
        while (true) {
            const int result = avcodec_receive_packet(m_codec.get(), m_packet.get());
            if (result == AVERROR(EAGAIN) || result == AVERROR_EOF)
                return;
            require(result);
            m_packet->duration = 1;
            take(*m_packet);
        }
    }

    QSize m_size;
    ffmpeg::Codec m_codec;
    ffmpeg::Frame m_frame;
    ffmpeg::Packet m_packet{av_packet_alloc()};
    ffmpeg::Scaler m_scaler;
    int64_t m_frameNumber = 0;
};

// An MP4 file that appears when it is whole.
class FilmFile
{
public:
    FilmFile(const QString &file, const AVCodecContext &codec)
        : m_file(file)
        , m_growingFile(file + ".part")
        , m_task(QString("Could not write the video %1").arg(shortPath(file)))
        , m_packetTime(codec.time_base)
    {
        makeFolder(QFileInfo(file).path());
        AVFormatContext *opened = nullptr;
        require(avformat_alloc_output_context2(&opened, nullptr, "mp4", nullptr));
        m_output.reset(opened);
        m_stream = avformat_new_stream(opened, nullptr);
        m_stream->time_base = codec.time_base;
        m_stream->avg_frame_rate = codec.framerate;
        require(avcodec_parameters_from_context(m_stream->codecpar, &codec));
        require(avio_open(&opened->pb, m_growingFile.toUtf8(), AVIO_FLAG_WRITE));
        require(avformat_write_header(opened, nullptr));
    }

    ~FilmFile()
    {
        m_output.reset();
        QFile::remove(m_growingFile);
    }

    // Takes the packet's content.
    void write(AVPacket &packet)
    {
        av_packet_rescale_ts(&packet, m_packetTime, m_stream->time_base);
        require(av_interleaved_write_frame(m_output.get(), &packet));
    }

    void finish()
    {
        require(av_write_trailer(m_output.get()));
        require(avio_closep(&m_output->pb)); // tells of a disk that is full
        moveIntoPlace(m_growingFile, m_file);
    }

private:
    int require(int result) const { return ffmpeg::require(result, m_task); }

    QString m_file;
    QString m_growingFile;
    QString m_task;
    AVRational m_packetTime;
    ffmpeg::Output m_output;
    AVStream *m_stream = nullptr;
};

} // namespace

struct VideoWriter::Parts {
    explicit Parts(const RenderSettings &settings)
        : encoder(settings, false)
        , file(settings.file, encoder.codec())
    {
    }

    Encoder encoder;
    FilmFile file;
    Encoder::TakePacket write = [this](AVPacket &packet) { file.write(packet); };
};

VideoWriter::VideoWriter(const RenderSettings &settings) : m(std::make_unique<Parts>(settings)) {}

VideoWriter::~VideoWriter() = default;

void VideoWriter::append(const QImage &frame)
{
    m->encoder.append(frame, m->write);
}

void VideoWriter::finish()
{
    m->encoder.finish(m->write);
    m->file.finish();
}

struct GrowingVideo::Parts {
    Encoder encoder;
    std::vector<ffmpeg::Packet> packets;
};

GrowingVideo::GrowingVideo(QSize size, int fps)
    : m(new Parts{.encoder = Encoder({.size = size, .fps = fps, .isQuick = true}, true)})
{
}

GrowingVideo::~GrowingVideo() = default;

void GrowingVideo::append(const QImage &frame)
{
    m->encoder.append(frame, [this](AVPacket &packet) {
        m->packets.emplace_back(av_packet_alloc());
        av_packet_move_ref(m->packets.back().get(), &packet);
    });
}

void GrowingVideo::write(const QString &file) const
{
    FilmFile film(file, m->encoder.codec());
    for (const ffmpeg::Packet &packet : m->packets)
        film.write(*ffmpeg::Packet(av_packet_clone(packet.get())));
    film.finish();
}

} // namespace tindrel
