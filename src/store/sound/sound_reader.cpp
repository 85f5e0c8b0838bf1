#include "store/sound/sound_reader.h"

#include "store/media/stream_decoder.h"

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
        avfilter_inout_free(&in);
        avfilter_inout_free(&out);
        require(parsed);
        require(avfilter_graph_config(m_graph.get(), nullptr));
    }

    // Nothing at all ends the sound, and brings out what was held back.
    void convert(AVFrame *frame, std::vector<float> &samples)
    {
        require(av_buffersrc_add_frame(m_source, frame));
        while (true) {
            const int result = av_buffersink_get_frame(m_sink, m_frame.get());
            if (result == AVERROR(EAGAIN) || result == AVERROR_EOF)
                return;
            require(result);
            const auto *first = reinterpret_cast<const float *>(m_frame->data[0]);
            samples.insert(samples.end(), first, first + m_frame->nb_samples);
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

} // namespace

std::vector<float> readSound(const QString &file, int sampleRate, double speed)
{
    const QString task = QString("Could not read the sound %1").arg(file);
    const QString form = QString("atempo=%1,aformat=sample_fmts=flt:channel_layouts=mono:sample_rates=%2")
                             .arg(speed)
                             .arg(sampleRate);
    ffmpeg::StreamDecoder decoder(file, AVMEDIA_TYPE_AUDIO, task);
    Converter converter(decoder.codec(), form, task);
    std::vector<float> samples;
    while (decoder.next())
        converter.convert(&decoder.frame(), samples);
    converter.convert(nullptr, samples);
    return samples;
}

} // namespace tindrel
