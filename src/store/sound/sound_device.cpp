/*
 * Plays and records through PulseAudio on the caller's thread. Server owns a main loop and a
 * connection, and its step() drives both, so PulseAudio's callbacks run inside it and need no
 * locks. Playing and recording connect first, then open a Stream, which must go before its Server,
 * and pass samples between it and the caller's functions. A wait ends with an Error after five
 * seconds or when the connection fails, and with Cancelled when a stop is noticed.
 */
#include "store/sound/sound_device.h"

#include "core/task.h"

#include <QElapsedTimer>
#include <condition_variable>
#include <mutex>
#include <pulse/pulseaudio.h>

namespace tindrel
{
namespace
{

constexpr auto noSpeaker = "This machine has nothing to play sound with.";
constexpr auto noMicrophone = "No microphone was found.";

// A connection to the sound server that belongs to one thread. Nothing but step() waits, and that shortly.
class Server
{
public:
    Server(const std::stop_token &stop, QString problem)
        : m_stop(stop)
        , m_problem(std::move(problem))
        , m_loop(pa_mainloop_new())
        , m_context(pa_context_new(pa_mainloop_get_api(m_loop), "Tindrel"))
    {
    }
    ~Server()
    {
        pa_context_disconnect(m_context);
        pa_context_unref(m_context);
        pa_mainloop_free(m_loop);
    }
    Q_DISABLE_COPY_MOVE(Server)

    void connect()
    {
        // Connecting goes on in the background, so success here means only that it began.
        // NOAUTOSPAWN makes a missing server a failure instead of starting one.
        require(pa_context_connect(m_context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr) >= 0);
        waitUntil([this] { return pa_context_get_state(m_context) == PA_CONTEXT_READY; });
    }

    void setProblem(const QString &problem) { m_problem = problem; }
    void require(bool isGood) const
    {
        if (!isGood)
            throw Error(m_problem);
    }

    // Takes in what the server has to say, for which it waits a moment.
    void step()
    {
        constexpr int moment = 10'000; // microseconds
        if (m_stop.stop_requested())
            throw Cancelled();
        // The poll lasts at most 10 ms, so a stop is soon noticed while waiting.
        pa_mainloop_prepare(m_loop, moment);
        pa_mainloop_poll(m_loop);
        pa_mainloop_dispatch(m_loop);
        require(PA_CONTEXT_IS_GOOD(pa_context_get_state(m_context)));
    }

    // Asks the condition before the first step. The limit of 5000 ms starts anew with each call,
    // so it bounds one wait and not a whole playback.
    template <typename Condition>
    void waitUntil(const Condition &condition)
    {
        constexpr qint64 patience = 5000;
        QElapsedTimer waiting;
        waiting.start();
        while (!condition()) {
            require(!waiting.hasExpired(patience));
            step();
        }
    }

    // Takes over the operation, which is null when it could not be started, and releases it even
    // when waiting throws. A cancelled one counts as finished too.
    void finish(pa_operation *operation)
    {
        require(operation);
        const std::unique_ptr<pa_operation, decltype(&pa_operation_unref)> running(operation,
                                                                                   pa_operation_unref);
        waitUntil([=] { return pa_operation_get_state(operation) != PA_OPERATION_RUNNING; });
    }

    pa_context *context() const { return m_context; }

private:
    const std::stop_token m_stop;
    QString m_problem; // what it means that the server has failed
    pa_mainloop *const m_loop;
    pa_context *const m_context;
};

class Stream
{
public:
    Stream(Server &server, const SoundForm &form) : m_server(server)
    {
        const pa_sample_spec samples{PA_SAMPLE_FLOAT32NE, uint32_t(form.sampleRate), uint8_t(form.channels)};
        m_stream = pa_stream_new(server.context(), "Tindrel", &samples, nullptr);
        server.require(m_stream);
    }
    ~Stream()
    {
        pa_stream_disconnect(m_stream);
        pa_stream_unref(m_stream);
    }
    Q_DISABLE_COPY_MOVE(Stream)

    // With what connecting it gave.
    void waitUntilReady(int result)
    {
        m_server.require(result >= 0);
        m_server.waitUntil([this] {
            // A stream can fail while the connection stays good; asking here ends the wait at once
            // instead of after five seconds.
            requireGood();
            return pa_stream_get_state(m_stream) == PA_STREAM_READY;
        });
    }
    void requireGood() const { m_server.require(PA_STREAM_IS_GOOD(pa_stream_get_state(m_stream))); }

    operator pa_stream *() const { return m_stream; }

private:
    Server &m_server;
    pa_stream *m_stream = nullptr;
};

// Sizes are in bytes: 0.1 seconds at 44100 with one channel are 4410 samples, so 17640. Fractions
// are cut off before the channels are multiplied in, which keeps frames whole. Playback goes by
// tlength, recording by fragsize; the rest is left to the server.
pa_buffer_attr buffer(const SoundForm &form, double seconds)
{
    constexpr auto any = uint32_t(-1);
    const auto size = uint32_t(seconds * form.sampleRate) * uint32_t(form.channels) * sizeof(float);
    return {.maxlength = any,
            .tlength = uint32_t(size),
            .prebuf = any,
            .minreq = any,
            .fragsize = uint32_t(size)};
}

struct Microphone {
    QByteArray id;
    QString name;
};

// The one that the desktop prefers, or the first. What a loudspeaker plays is on the server's list, too.
Microphone findMicrophone(Server &server)
{
    struct Found {
        QByteArray preferred;
        std::vector<Microphone> microphones;
    } found;
    const auto readPreferred = [](pa_context *, const pa_server_info *info, void *found) {
        if (info)
            static_cast<Found *>(found)->preferred = info->default_source_name;
    };
    const auto readMicrophone = [](pa_context *, const pa_source_info *info, int, void *found) {
        // The list ends with a call without info. A source that monitors a sink is a loudspeaker's
        // output and is left out, so if the desktop prefers one of those, the first microphone is
        // taken.
        if (info && info->monitor_of_sink == PA_INVALID_INDEX)
            static_cast<Found *>(found)->microphones.push_back({info->name, info->description});
    };
    server.finish(pa_context_get_server_info(server.context(), readPreferred, &found));
    server.finish(pa_context_get_source_info_list(server.context(), readMicrophone, &found));
    server.require(!found.microphones.empty());
    const auto preferred = std::ranges::find(found.microphones, found.preferred, &Microphone::id);
    return preferred == found.microphones.end() ? found.microphones.front() : *preferred;
}

} // namespace

void playSound(const SoundForm &form, const std::stop_token &stop,
               const std::function<std::vector<float>()> &next, const std::function<void(double)> &heard)
{
    Server server(stop, noSpeaker);
    server.connect();
    Stream stream(server, form);
    const pa_buffer_attr delay = buffer(form, 0.1);
    constexpr auto timing = pa_stream_flags_t(PA_STREAM_INTERPOLATE_TIMING | PA_STREAM_AUTO_TIMING_UPDATE |
                                              PA_STREAM_ADJUST_LATENCY);
    stream.waitUntilReady(pa_stream_connect_playback(stream, nullptr, &delay, timing, nullptr, nullptr));

    const auto takesMore = [&] {
        stream.requireGood();
        pa_usec_t time = 0;
        // Until the first timing has arrived there is no time to tell, and `heard` isn't called.
        if (heard && pa_stream_get_time(stream, &time) == 0)
            heard(double(time) / PA_USEC_PER_SEC);
        return pa_stream_writable_size(stream) > 0;
    };
    for (std::vector<float> samples = next(); !samples.empty(); samples = next()) {
        // Any room will do, even less than the piece. As no function to free them is given, the
        // samples are copied, and the next piece can replace them.
        server.waitUntil(takesMore);
        server.require(pa_stream_write(stream, samples.data(), samples.size() * sizeof(float), nullptr, 0,
                                       PA_SEEK_RELATIVE) >= 0);
    }
    server.finish(pa_stream_drain(stream, nullptr, nullptr));
}

void requireSpeaker()
{
    Server({}, noSpeaker).connect();
}

void recordSound(int sampleRate, const std::stop_token &stop,
                 const std::function<void(std::span<float>)> &hear)
{
    Server server(stop, noMicrophone);
    server.connect();
    const Microphone microphone = findMicrophone(server);
    server.setProblem(QString("The microphone \"%1\" cannot be used.").arg(microphone.name));
    const SoundForm form{sampleRate};
    Stream stream(server, form);
    const pa_buffer_attr delay = buffer(form, 0.01);
    // A stream that may not move ends with its microphone, and requireGood() then throws;
    // otherwise it could go on with another one.
    constexpr auto untilItGoes = pa_stream_flags_t(PA_STREAM_DONT_MOVE | PA_STREAM_ADJUST_LATENCY);
    stream.waitUntilReady(pa_stream_connect_record(stream, microphone.id, &delay, untilItGoes));
    // Left only by an exception, be it from a stop, a failure or `hear`.
    while (true) {
        const void *data = nullptr;
        size_t size = 0;
        // Size 0 means that nothing is waiting. A hole has a size but no data, and must be dropped
        // like any other piece. Samples are copied first, since dropping gives up their memory.
        while (pa_stream_peek(stream, &data, &size) == 0 && size > 0) {
            std::vector<float> samples(size / sizeof(float)); // silence where there is a hole
            if (data)
                std::copy_n(static_cast<const float *>(data), samples.size(), samples.begin());
            pa_stream_drop(stream);
            hear(samples);
        }
        server.step();
        stream.requireGood();
    }
}

void waitForDevices(const std::stop_token &stop)
{
    // Nobody else knows this mutex or notifies: either the stop ends the wait, or it gives false
    // after a second and the function returns normally.
    std::mutex mutex;
    std::condition_variable_any stopped;
    std::unique_lock lock(mutex);
    if (stopped.wait_for(lock, stop, std::chrono::seconds(1), [&] { return stop.stop_requested(); }))
        throw Cancelled();
}

} // namespace tindrel
