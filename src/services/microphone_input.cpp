/*
 * Hands sound to a callback from a thread of its own, recorded from a device or played from a
 * file. The thread records until that ends or fails, waits for devices and tries again, until a
 * stop ends it. Each buffer clears the last problem, is filtered if wanted and gets its time from
 * the count of samples so far. That count carries on over restarts, while problems are passed to
 * the object's own thread.
 */
#include "services/microphone_input.h"

#include "core/task.h"
#include "store/sound/sound_reader.h"

#include <QElapsedTimer>
#include <pthread.h>

namespace tindrel
{
namespace
{

using Hear = std::function<void(std::span<float>)>;

// Plays at the pace of a microphone, and is quiet after its end.
void hearFile(const QString &file, int rate, const std::stop_token &stop, const Hear &hear)
{
    const std::vector<float> sound = readSound(file, rate);
    size_t played = 0;
    QElapsedTimer clock;
    clock.start();
    while (!stop.stop_requested()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        // Reckoned from the start, so that sleeping too long doesn't add up: after 25 ms at 16000
        // Hz, 400 samples are due.
        const auto due = size_t(clock.elapsed() * rate / 1000);
        // Starts as zeros, which is the quiet after the end: with 400 due and 100 left, 300 stay
        // zero.
        std::vector<float> samples(due - played);
        if (played < sound.size())
            std::copy_n(sound.begin() + std::ptrdiff_t(played),
                        std::min(samples.size(), sound.size() - played), samples.begin());
        played = due;
        hear(samples);
    }
}

} // namespace

MicrophoneInput::MicrophoneInput(AudioInputCallback callback, int sampleRate, QObject *parent)
    : QObject(parent)
    , m_callback(std::move(callback))
    , m_sampleRate(sampleRate)
{
}

void MicrophoneInput::startCapture()
{
    if (m_thread.joinable())
        return;
    // The flag is copied here, so that the thread never reads a member that may be changed
    // meanwhile.
    m_thread = std::jthread([this, rejects = shouldPerformDCOffsetRejection](const std::stop_token &stop) {
        pthread_setname_np(pthread_self(), "microphone");
        try {
            listen(stop, rejects);
        } catch (const Cancelled &) {
        }
    });
}

void MicrophoneInput::stopCapture()
{
    // Assigning an empty thread asks the old one to stop and joins it, so the callback must not
    // wait for the caller.
    m_thread = {}; // waits for a callback at most
    setProblem({});
}

void MicrophoneInput::listen(const std::stop_token &stop, bool rejects)
{
    QString told;
    const auto tell = [&](const QString &problem) {
        // Called for each buffer, but only a change is passed on.
        if (std::exchange(told, problem) == problem)
            return;
        // May run after a stop, or even after the next start. The copied token still belongs to
        // the old capture and drops the message.
        QMetaObject::invokeMethod(this, [=, this] {
            if (!stop.stop_requested())
                setProblem(problem);
        });
    };
    const Hear hear = [&](std::span<float> samples) {
        if (samples.empty() || stop.stop_requested())
            return;
        tell({});
        if (rejects)
            rejectDCOffset(samples);
        // After 8000 samples at 16000 Hz this is 0.5. Time without a device isn't counted.
        m_callback(double(m_delivered) / m_sampleRate, samples);
        m_delivered += qint64(samples.size());
    };
    const QString file = qEnvironmentVariable("TINDREL_MICROPHONE");
    while (true) {
        try {
            if (file.isEmpty())
                recordSound(m_sampleRate, stop, hear);
            else
                hearFile(file, m_sampleRate, stop, hear);
        } catch (const Cancelled &) {
            // A stop is no problem to tell; it ends the thread's function.
            throw;
        } catch (const Error &error) {
            tell(error.message());
        }
        waitForDevices(stop);
    }
}

void MicrophoneInput::setProblem(const QString &problem)
{
    if (m_problem == problem)
        return;
    m_problem = problem;
    emit problemChanged(problem);
}

void rejectDCOffset(std::span<float> samples)
{
    float heard = 0;
    float filtered = 0;
    for (float &sample : samples) {
        // Passes changes and lets a constant fade: 1, 1, 1 becomes 1, 0.975, 0.950625.
        filtered = sample - heard + 0.975F * filtered;
        heard = std::exchange(sample, filtered);
    }
}

} // namespace tindrel
