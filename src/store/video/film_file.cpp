#include "store/video/film_file.h"

#include "core/disk_space.h"
#include "core/task.h"
#include "store/media/ffmpeg.h"

#include <QElapsedTimer>
#include <QFileInfo>
#include <algorithm>

namespace tindrel
{
namespace
{

constexpr auto task = "The video could not be fetched";

int require(int result)
{
    return ffmpeg::require(result, task);
}

// Ends whatever FFmpeg waits for when nobody wants it any more, or when nothing moves.
class Watch
{
public:
    explicit Watch(const TransferControl &control) : m_control(control) { m_sinceLast.start(); }

    void moved() { m_sinceLast.restart(); }
    void requireInterest() const
    {
        if (m_control.stop.stop_requested())
            throw Cancelled();
    }
    AVIOInterruptCB callback()
    {
        const auto isOver = [](void *watch) { return int(static_cast<Watch *>(watch)->isOver()); };
        return {isOver, this};
    }

private:
    bool isOver() const
    {
        return m_control.stop.stop_requested() || m_sinceLast.hasExpired(m_control.patience.count());
    }

    const TransferControl &m_control;
    QElapsedTimer m_sinceLast;
};

ffmpeg::Input openPlaylist(const QUrl &address, Watch &watch)
{
    AVFormatContext *opened = avformat_alloc_context();
    opened->interrupt_callback = watch.callback();
    AVDictionary *options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "http,https,tcp,tls,crypto", 0);
    av_dict_set(&options, "extension_picky", "0", 0); // its parts may have any name, too
    const int result =
        avformat_open_input(&opened, address.toEncoded(), av_find_input_format("hls"), &options);
    av_dict_free(&options);
    require(result);
    ffmpeg::Input input(opened);
    require(avformat_find_stream_info(input.get(), nullptr));
    return input;
}

class Copy
{
public:
    Copy(const QUrl &playlist, const QString &film, const TransferControl &control)
        : m_control(control)
        , m_watch(control)
        , m_input(openPlaylist(playlist, m_watch))
        , m_film(film)
    {
        AVFormatContext *created = nullptr;
        require(avformat_alloc_output_context2(&created, nullptr, "mp4", film.toUtf8()));
        m_output.reset(created);
        chooseStreams();
        require(avio_open(&created->pb, film.toUtf8(), AVIO_FLAG_WRITE));
        require(avformat_write_header(created, nullptr));
    }

    void run()
    {
        const ffmpeg::Packet packet(av_packet_alloc());
        for (int result = 0; (result = av_read_frame(m_input.get(), packet.get())) != AVERROR_EOF;) {
            m_watch.requireInterest();
            require(result);
            m_watch.moved();
            if (m_places[size_t(packet->stream_index)] >= 0)
                write(*packet);
            av_packet_unref(packet.get());
        }
        m_watch.requireInterest(); // or what it takes for the end is only the interruption
        requireWhole();
        require(av_write_trailer(m_output.get()));
        require(avio_closep(&m_output->pb));
    }

private:
    // FFmpeg passes over the parts of a playlist that don't arrive. The lengths it states are rounded.
    void requireWhole() const
    {
        const int64_t stated = m_input->duration;
        if (stated > 0 && m_end + AV_TIME_BASE < stated / 10 * 9)
            throw Error("The video ended before the whole of it was there. Please try again.");
    }

    // One of each kind: a playlist offers the same film in several sizes.
    void chooseStreams()
    {
        m_places.assign(m_input->nb_streams, -1);
        for (unsigned i = 0; i < m_input->nb_streams; ++i)
            m_input->streams[i]->discard = AVDISCARD_ALL;
        const int picture =
            require(av_find_best_stream(m_input.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0));
        const int sound = av_find_best_stream(m_input.get(), AVMEDIA_TYPE_AUDIO, -1, picture, nullptr, 0);
        for (const int index : {picture, sound}) {
            if (index < 0)
                continue;
            AVStream *copy = avformat_new_stream(m_output.get(), nullptr);
            require(avcodec_parameters_copy(copy->codecpar, m_input->streams[index]->codecpar));
            copy->codecpar->codec_tag = 0; // the film's own
            m_input->streams[index]->discard = AVDISCARD_DEFAULT;
            m_places[size_t(index)] = copy->index;
        }
    }

    void write(AVPacket &packet)
    {
        const AVStream *from = m_input->streams[packet.stream_index];
        const AVStream *to = m_output->streams[m_places[size_t(packet.stream_index)]];
        if (m_input->start_time != AV_NOPTS_VALUE) {
            const int64_t start = av_rescale_q(m_input->start_time, AV_TIME_BASE_Q, from->time_base);
            packet.pts -= packet.pts == AV_NOPTS_VALUE ? 0 : start;
            packet.dts -= packet.dts == AV_NOPTS_VALUE ? 0 : start;
        }
        if (packet.pts != AV_NOPTS_VALUE)
            m_end = std::max(m_end, av_rescale_q(packet.pts, from->time_base, AV_TIME_BASE_Q));
        av_packet_rescale_ts(&packet, from->time_base, to->time_base);
        packet.stream_index = to->index;
        packet.pos = -1;
        require(av_interleaved_write_frame(m_output.get(), &packet));

        const int64_t size = avio_tell(m_output->pb);
        m_control.requireAllowed(size);
        if (size >= m_nextCheck) {
            requireSpace(QFileInfo(m_film).path(), 0, "the video");
            m_nextCheck = size + 8'000'000;
        }
    }

    const TransferControl &m_control;
    Watch m_watch;
    ffmpeg::Input m_input;
    ffmpeg::Output m_output;
    QString m_film;
    std::vector<int> m_places; // of the playlist's streams in the film; -1 for those left out
    int64_t m_end = 0;         // of what was copied, in microseconds
    int64_t m_nextCheck = 0;
};

} // namespace

FilmForm filmFormOf(const QString &file)
{
    // These read their own file only.
    static constexpr const char *films[] = {
        "mov,mp4,m4a,3gp,3g2,mj2", "matroska,webm", "avi", "mpegts", "mpeg", "ogg", "flv", "asf", "gif"};
    AVIOContext *opened = nullptr;
    require(avio_open(&opened, file.toUtf8(), AVIO_FLAG_READ));
    const AVInputFormat *format = nullptr;
    const char *name = "a.m3u8"; // without such a name FFmpeg 7 knows no playlist
    av_probe_input_buffer2(opened, &format, name, nullptr, 0, 0);
    avio_closep(&opened);
    const std::string_view found = format ? format->name : "";
    if (std::ranges::find(films, found) != std::end(films))
        return FilmForm::film;
    return found == "hls" ? FilmForm::playlist : FilmForm::other;
}

void copyPlaylist(const QUrl &playlist, const QString &film, const TransferControl &control)
{
    try {
        Copy(playlist, film, control).run();
    } catch (...) {
        QFile::remove(film);
        if (control.stop.stop_requested())
            throw Cancelled();
        throw;
    }
}

} // namespace tindrel
