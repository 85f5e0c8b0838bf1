#include "store/video/video_reader.h"

#include "core/files.h"
#include "store/media/stream_decoder.h"

#include <QTransform>
#include <cmath>

extern "C" {
#include <libavutil/display.h>
}

namespace tindrel
{

// What FFmpeg 5 keeps with a stream, FFmpeg 7 keeps with its parameters.
static const uint8_t *sideData(const auto &stream, AVPacketSideDataType type)
{
    if constexpr (requires { stream.codecpar->coded_side_data; }) {
        const auto &parameters = *stream.codecpar;
        const auto *found =
            av_packet_side_data_get(parameters.coded_side_data, parameters.nb_coded_side_data, type);
        return found ? found->data : nullptr;
    } else {
        return av_stream_get_side_data(&stream, type, nullptr);
    }
}

// By how many degrees a film is to be turned clockwise: a camera that was held upright says so.
static int turnOf(const AVStream &stream)
{
    const auto *matrix = reinterpret_cast<const int32_t *>(sideData(stream, AV_PKT_DATA_DISPLAYMATRIX));
    const double turn = matrix ? 360 - av_display_rotation_get(matrix) : 0;
    return std::isfinite(turn) ? int(std::lround(turn / 90)) % 4 * 90 : 0;
}

// Some forms say once more that a film uses the full range of values, which the scaler doesn't like.
static AVPixelFormat withoutRange(int form)
{
    switch (form) {
    case AV_PIX_FMT_YUVJ411P:
        return AV_PIX_FMT_YUV411P;
    case AV_PIX_FMT_YUVJ420P:
        return AV_PIX_FMT_YUV420P;
    case AV_PIX_FMT_YUVJ422P:
        return AV_PIX_FMT_YUV422P;
    case AV_PIX_FMT_YUVJ440P:
        return AV_PIX_FMT_YUV440P;
    case AV_PIX_FMT_YUVJ444P:
        return AV_PIX_FMT_YUV444P;
    default:
        return AVPixelFormat(form);
    }
}

struct VideoReader::Decoder {
    explicit Decoder(const QString &file)
        : task(QString("Could not read the video %1").arg(shortPath(file)))
        , stream(file, AVMEDIA_TYPE_VIDEO, task)
        , turn(turnOf(stream.stream()))
    {
    }

    QImage image(const AVFrame &frame)
    {
        constexpr int block = 16; // pixels that the scaler writes at a time, also past the end of a row
        const QRect picture(0, 0, frame.width, frame.height);
        QImage image((frame.width + block - 1) / block * block, frame.height, QImage::Format_RGB32);
        const AVPixelFormat form = withoutRange(frame.format);
        scaler.reset(sws_getCachedContext(scaler.release(), frame.width, frame.height, form, frame.width,
                                          frame.height, AV_PIX_FMT_BGRA, SWS_BICUBIC, nullptr, nullptr,
                                          nullptr));
        if (!scaler || image.isNull())
            throw Error(task + ": its frames have an unknown form.");
        constexpr int fullRange = 1, unchanged = 1 << 16;
        const int range = frame.color_range == AVCOL_RANGE_JPEG || form != frame.format ? fullRange : 0;
        sws_setColorspaceDetails(scaler.get(), sws_getCoefficients(frame.colorspace), range,
                                 sws_getCoefficients(SWS_CS_DEFAULT), fullRange, 0, unchanged, unchanged);
        uint8_t *const rows[] = {image.bits()};
        const int rowLengths[] = {int(image.bytesPerLine())};
        sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, rowLengths);
        if (image.rect() != picture)
            image = image.copy(picture);
        return turn == 0 ? image : image.transformed(QTransform().rotate(turn));
    }

    QString task;
    ffmpeg::StreamDecoder stream;
    int turn;
    ffmpeg::Frame passed{av_frame_alloc()};
    bool isAhead = false; // the stream's frame comes next
    ffmpeg::Scaler scaler;
};

VideoReader::VideoReader(const QString &file) : m(std::make_unique<Decoder>(file)) {}

VideoReader::~VideoReader() = default;

VideoFacts VideoReader::facts() const
{
    const AVStream &stream = m->stream.stream();
    const double seconds =
        stream.duration > 0 ? double(stream.duration) * av_q2d(stream.time_base) : length();
    return {seconds, int(stream.nb_frames), {m->stream.codec().width, m->stream.codec().height}};
}

double VideoReader::length() const
{
    return std::max(double(m->stream.file().duration) / AV_TIME_BASE, 0.0);
}

bool VideoReader::hasSound() const
{
    const AVFormatContext &file = m->stream.file();
    return std::any_of(file.streams, file.streams + file.nb_streams, [](const AVStream *stream) {
        return stream->codecpar->codec_type == AVMEDIA_TYPE_AUDIO;
    });
}

std::optional<VideoFrame> VideoReader::next(double time, const std::stop_token &stop)
{
    std::optional<double> passed;
    while (std::exchange(m->isAhead, false) || m->stream.next()) {
        if (stop.stop_requested())
            return std::nullopt;
        if (m->stream.time() > time) {
            if (!passed)
                return VideoFrame{m->image(m->stream.frame()), m->stream.time()};
            m->isAhead = true;
            break;
        }
        passed = m->stream.time();
        av_frame_unref(m->passed.get());
        av_frame_move_ref(m->passed.get(), &m->stream.frame());
    }
    if (passed) // it stays until the next one comes
        return VideoFrame{m->image(*m->passed), *passed};
    return std::nullopt;
}

void VideoReader::seek(double time)
{
    m->stream.seek(time);
    m->isAhead = false;
}

VideoFacts factsOfVideo(const QString &file)
{
    return VideoReader(file).facts();
}

void requireWholeVideo(const QString &file)
{
    VideoReader video(file);
    const VideoFacts facts = video.facts();
    const double late = 0.9 * facts.seconds;
    const double fewFrames = 2 * facts.seconds / std::max(facts.frameCount, 1);
    video.seek(late);
    const auto frame = video.next(late);
    if (!frame || frame->time + fewFrames < late)
        throw Error("The video ends in the middle.");
}

void readVideo(const QString &file, const std::function<bool(const QImage &, double)> &show)
{
    VideoReader video(file);
    while (const auto frame = video.next()) {
        if (!show(frame->image, frame->time))
            return;
    }
}

} // namespace tindrel
