#pragma once

#include <QObject>
#include <functional>
#include <span>
#include <thread>

namespace tindrel
{

// What the microphone hears: one channel of samples from -1 to 1, at the rate asked for.
//
//   MicrophoneInput input([this](double time, std::span<const float> samples) { … }, 16000);
//   connect(&input, &MicrophoneInput::problemChanged, this, …);
//   input.startCapture();
//
// The callback runs on a thread of the input's own, one buffer at a time, each with the time of its first
// sample in seconds, which never goes back. Once stopCapture() has returned, it isn't called any more.
//
// A sound file named by TINDREL_MICROPHONE stands in for the microphone; after its end it is quiet.
class MicrophoneInput : public QObject
{
    Q_OBJECT

public:
    using AudioInputCallback = std::function<void(double time, std::span<const float> samples)>;

    MicrophoneInput(AudioInputCallback callback, int sampleRate, QObject *parent = nullptr);

    bool shouldPerformDCOffsetRejection = false; // from the next start on

    void startCapture();
    void stopCapture();

    // Why nothing is heard although it should be: there is no microphone, or it was refused. One that comes
    // later is taken by itself.
    const QString &problem() const { return m_problem; }

signals:
    void problemChanged(const QString &problem);

private:
    void listen(const std::stop_token &stop, bool rejects); // on the thread
    void setProblem(const QString &problem);

    const AudioInputCallback m_callback;
    const int m_sampleRate;
    QString m_problem;
    qint64 m_delivered = 0; // samples
    std::jthread m_thread;  // while it listens: goes first
};

// Takes a constant offset out of a buffer.
void rejectDCOffset(std::span<float> samples);

} // namespace tindrel
