/*
 * Reads the sound of a file as float samples in a wanted rate, channel count and speed. Frames
 * from StreamDecoder go through the filter graph in Converter, and next() hands out what comes, an
 * empty piece meaning the end. After a seek the decoder may stand before or after the wanted time,
 * so the first frame's time decides how many samples are dropped or how much silence goes first.
 */
#include "store/sound/sound_reader.h"

#include "core/files.h"
#include "store/media/stream_decoder.h"

#include <cmath>
#include <optional>

extern "C" {
#include <libavfilter/avfilter.h>
#include <libavfilter/buffersink.h>
#include <libavfilter/buffersrc.h>
}

namespace tindrel
{
namespace
{

// Turns decoded sound into the form that is wanted.
class Converter
{
public:
    Converter(const AVCodecContext &sound, const QString &form, QString task) : m_task(std::move(task))
    {
        AVChannelLayout layout = sound.ch_layout;
        // Sound may come with a number of channels but no word on which they are; the filter is
        // given a usual layout then, such as stereo for two.
        if (layout.order == AV_CHANNEL_ORDER_UNSPEC)
            av_channel_layout_default(&layout, layout.nb_channels);
        char channels[64] = {};
        av_channel_layout_describe(&layout, channels, sizeof channels);
        const QString source = QString("sample_rate=%1:sample_fmt=%2:channel_layout=%3")
                                   .arg(sound.sample_rate)
                                   .arg(av_get_sample_fmt_name(sound.sample_fmt), channels);
        m_source = add("abuffer", source);
        m_sink = add("abuffersink", {});

        // Named from the chain's point of view: what enters it is what leaves the source.
        AVFilterInOut *in = end("in", m_source);
        AVFilterInOut *out = end("out", m_sink);
        const int parsed = avfilter_graph_parse_ptr(m_graph.get(), form.toUtf8(), &out, &in, nullptr);
        // Freed before the check, so that a form that cannot be parsed leaks neither.
        avfilter_inout_free(&in);
        avfilter_inout_free(&out);
        require(parsed);
        require(avfilter_graph_config(m_graph.get(), nullptr));
    }

    // Nothing at all ends the sound, and brings out what was held back.
    void convert(AVFrame *frame, std::vector<float> &samples)
    {
        // Takes over the frame's data and leaves the frame empty, so its time must be read before.
        require(av_buffersrc_add_frame(m_source, frame));
        while (true) {
            const int result = av_buffersink_get_frame(m_sink, m_frame.get());
            if (result == AVERROR(EAGAIN) || result == AVERROR_EOF)
                return;
            require(result);
            // Packed samples all lie in the first plane, and nb_samples counts per channel: 1024
            // with two channels are 2048 floats.
            const auto *first = reinterpret_cast<const float *>(m_frame->data[0]);
            samples.insert(samples.end(), first,
                           first + m_frame->nb_samples * m_frame->ch_layout.nb_channels);
            av_frame_unref(m_frame.get());
        }
    }

private:
    int require(int result) const { return ffmpeg::require(result, m_task); }

    AVFilterContext *add(const char *filter, const QString &options)
    {
        AVFilterContext *added = nullptr;
        require(avfilter_graph_create_filter(&added, avfilter_get_by_name(filter), filter, options.toUtf8(),
                                             nullptr, m_graph.get()));
        return added;
    }

    static AVFilterInOut *end(const char *name, AVFilterContext *filter)
    {
        AVFilterInOut *end = avfilter_inout_alloc();
        *end = {av_strdup(name), filter, 0, nullptr};
        return end;
    }

    QString m_task;
    std::unique_ptr<AVFilterGraph, ffmpeg::Release<avfilter_graph_free>> m_graph{avfilter_graph_alloc()};
    AVFilterContext *m_source = nullptr;
    AVFilterContext *m_sink = nullptr;
    ffmpeg::Frame m_frame{av_frame_alloc()};
};

// A header may state anything, and both ends would take more memory than there is.
void requireUsualRate(int rate, const QString &task)
{
    constexpr int lowest = 4000, highest = 192'000;
    if (rate < lowest || rate > highest)
        throw Error(QString("%1: it has %2 samples a second, which is no sound.").arg(task).arg(rate));
}

} // namespace

struct SoundReader::Decoder {
    // Speed 1.5 and one channel at 44100 make the filter
    // "atempo=1.5,aformat=sample_fmts=flt:channel_layouts=1c:sample_rates=44100", where atempo
    // changes the tempo but keeps the pitch.
    Decoder(const QString &file, const SoundForm &form, double speed)
        : task(QString("Could not read the sound %1").arg(shortPath(file)))
        , form(form)
        , filter(QString("atempo=%1,aformat=sample_fmts=flt:channel_layouts=%2c:sample_rates=%3")
                     .arg(speed)
                     .arg(form.channels)
                     .arg(form.sampleRate))
        , stream(file, AVMEDIA_TYPE_AUDIO, task)
    {
        restart();
    }

    // A converter that was told of the end takes no more frames, and one in mid-sound may hold
    // back old samples, so a new one is made.
    void restart()
    {
        requireUsualRate(stream.codec().sample_rate, task);
        converter = std::make_unique<Converter>(stream.codec(), filter, task);
        held.clear();
        silence = excess = 0;
        isOver = false;
    }

    // Lets the sound begin at the wanted time: what is before it goes, or there is silence.
    void align()
    {
        // With 10 seconds wanted at 44100 and one channel, a frame at 9.5 gives an excess of
        // 22050, one at 10.5 as much silence. Emptying `wanted` keeps later frames from being
        // aligned again. Channels are multiplied in after rounding, so that they keep their turns.
        const double early = *std::exchange(wanted, {}) - stream.time();
        const long samples = std::lround(early * form.sampleRate) * form.channels;
        excess = std::max(samples, 0L);
        silence = std::max(-samples, 0L);
    }

    QString task;
    SoundForm form;
    QString filter;
    ffmpeg::StreamDecoder stream;
    std::unique_ptr<Converter> converter;
    std::optional<double> wanted; // where the sound is to begin
    long excess = 0;              // samples still to be dropped
    long silence = 0;             // samples still to come before `held`
    std::vector<float> held;
    bool isOver = false;
};

SoundReader::SoundReader(const QString &file, const SoundForm &form, double speed)
    : m(std::make_unique<Decoder>(file, form, speed))
{
}

SoundReader::~SoundReader() = default;

std::vector<float> SoundReader::next()
{
    // A silence of 22050 goes out as five pieces of 4096 and one of 1570.
    if (m->silence > 0) {
        const long piece = std::min(m->silence, 4096L);
        m->silence -= piece;
        return std::vector<float>(size_t(piece));
    }
    std::vector<float> samples = std::exchange(m->held, {});
    // The filter may hold back a whole frame, so this goes on until there are samples: an empty
    // result would mean the end.
    while (samples.empty() && !m->isOver) {
        m->isOver = !m->stream.next();
        if (!m->isOver && m->wanted)
            m->align();
        m->converter->convert(m->isOver ? nullptr : &m->stream.frame(), samples);
        // The excess may span several pieces: 22050 over pieces of 1024 takes 21 whole ones and
        // 546 samples of the next.
        const long dropped = std::min(m->excess, long(samples.size()));
        samples.erase(samples.begin(), samples.begin() + dropped);
        m->excess -= dropped;
        if (m->silence > 0) {
            // Kept until the silence is used up; the call below returns the first piece of that.
            m->held = std::move(samples);
            return next();
        }
    }
    return samples;
}

void SoundReader::seek(double seconds)
{
    m->stream.seek(seconds);
    // Also clears isOver, so reading can go on after the end was reached.
    m->restart();
    m->wanted = seconds;
}

std::vector<float> readSound(const QString &file, int sampleRate)
{
    SoundReader sound(file, {sampleRate});
    std::vector<float> samples;
    for (std::vector<float> piece = sound.next(); !piece.empty(); piece = sound.next())
        samples.insert(samples.end(), piece.begin(), piece.end());
    return samples;
}

} // namespace tindrel
