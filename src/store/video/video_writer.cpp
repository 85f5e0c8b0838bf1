#include "store/video/video_writer.h"

#include "store/images/shape.h"
#include "store/media/ffmpeg.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QPainter>
#include <filesystem>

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

} // namespace

struct VideoWriter::Encoder {
    explicit Encoder(const RenderSettings &settings)
        : settings(settings)
        , growingFile(settings.file + ".part")
        , task(QString("Could not write the video %1").arg(settings.file))
    {
        if (settings.fps < 1)
            throw Error("A video needs at least one frame a second.");
        const QSize size = this->settings.size = evenSize(settings.size);
        if (size.isEmpty())
            throw Error("A video needs frames of at least 2 × 2 pixels.");
        QDir().mkpath(QFileInfo(settings.file).path());
        openCodec();
        openFile();
        frame.reset(av_frame_alloc());
        frame->format = codec->pix_fmt;
        frame->width = size.width();
        frame->height = size.height();
        require(av_frame_get_buffer(frame.get(), 0));
        scaler.reset(sws_getContext(size.width(), size.height(), AV_PIX_FMT_BGRA, size.width(), size.height(),
                                    codec->pix_fmt, SWS_BICUBIC, nullptr, nullptr, nullptr));
        const int *colors = sws_getCoefficients(SWS_CS_ITU709);
        constexpr int fullRange = 1, videoRange = 0, unchanged = 1 << 16;
        sws_setColorspaceDetails(scaler.get(), colors, fullRange, colors, videoRange, 0, unchanged,
                                 unchanged);
    }

    ~Encoder()
    {
        output.reset();
        QFile::remove(growingFile);
    }

    int require(int result) const { return ffmpeg::require(result, task); }

    void openCodec()
    {
        const bool isHevc = settings.codec == VideoCodec::hevc;
        const AVCodec *encoder = avcodec_find_encoder_by_name(isHevc ? "libx265" : "libx264");
        if (!encoder)
            throw Error(task + ": FFmpeg is installed without this encoder.");
        codec.reset(avcodec_alloc_context3(encoder));
        codec->width = settings.size.width();
        codec->height = settings.size.height();
        codec->pix_fmt = AV_PIX_FMT_YUV420P;
        codec->colorspace = AVCOL_SPC_BT709; // players disagree about anything else
        codec->color_primaries = AVCOL_PRI_BT709;
        codec->color_trc = AVCOL_TRC_BT709;
        codec->color_range = AVCOL_RANGE_MPEG;
        codec->time_base = {1, settings.fps};
        codec->framerate = {settings.fps, 1};
        codec->max_b_frames = 0; // the first frame is then shown at time zero by every player
        codec->codec_tag = isHevc ? MKTAG('h', 'v', 'c', '1') : 0; // some players ask for it
        codec->log_level_offset = AV_LOG_DEBUG - AV_LOG_INFO;      // its statistics are of no interest here
        codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        AVDictionary *options = nullptr;
        av_dict_set(&options, "crf", "18", 0);
        av_dict_set(&options, "preset", settings.isQuick ? "veryfast" : "medium", 0);
        if (isHevc)
            av_dict_set(&options, "x265-params", "log-level=error", 0);
        const int result = avcodec_open2(codec.get(), encoder, &options);
        av_dict_free(&options);
        require(result);
    }

    void openFile()
    {
        AVFormatContext *opened = nullptr;
        require(avformat_alloc_output_context2(&opened, nullptr, "mp4", nullptr));
        output.reset(opened);
        stream = avformat_new_stream(output.get(), nullptr);
        stream->time_base = codec->time_base;
        stream->avg_frame_rate = codec->framerate;
        require(avcodec_parameters_from_context(stream->codecpar, codec.get()));
        require(avio_open(&output->pb, growingFile.toUtf8(), AVIO_FLAG_WRITE));
        require(avformat_write_header(output.get(), nullptr));
    }

    // Null ends the stream.
    void encode(const AVFrame *picture)
    {
        require(avcodec_send_frame(codec.get(), picture));
        while (true) {
            const int result = avcodec_receive_packet(codec.get(), packet.get());
            if (result == AVERROR(EAGAIN) || result == AVERROR_EOF)
                return;
            require(result);
            packet->duration = 1;
            av_packet_rescale_ts(packet.get(), codec->time_base, stream->time_base);
            require(av_interleaved_write_frame(output.get(), packet.get()));
        }
    }

    RenderSettings settings;
    QString growingFile;
    QString task;
    ffmpeg::Codec codec;
    ffmpeg::Output output;
    AVStream *stream = nullptr;
    ffmpeg::Frame frame;
    ffmpeg::Packet packet{av_packet_alloc()};
    ffmpeg::Scaler scaler;
    int64_t frameNumber = 0;
};

VideoWriter::VideoWriter(const RenderSettings &settings) : m(std::make_unique<Encoder>(settings)) {}

VideoWriter::~VideoWriter() = default;

void VideoWriter::append(const QImage &image)
{
    const QImage picture = fitted(image, m->settings.size);
    const uint8_t *const rows[] = {picture.constBits()};
    const int rowLengths[] = {int(picture.bytesPerLine())};
    m->require(av_frame_make_writable(m->frame.get()));
    sws_scale(m->scaler.get(), rows, rowLengths, 0, picture.height(), m->frame->data, m->frame->linesize);
    m->frame->pts = m->frameNumber++;
    m->encode(m->frame.get());
}

void VideoWriter::finish()
{
    m->encode(nullptr);
    m->require(av_write_trailer(m->output.get()));
    m->require(avio_closep(&m->output->pb)); // tells of a disk that is full
    std::error_code error;
    std::filesystem::rename(m->growingFile.toStdString(), m->settings.file.toStdString(), error);
    if (error)
        throw Error(m->task + ": " + QString::fromStdString(error.message()));
}

} // namespace tindrel
