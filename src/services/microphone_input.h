#pragma once

#include <QObject>
#include <QThread>
#include <QTimer>
#include <functional>
#include <mutex>
#include <span>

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
    ~MicrophoneInput() override;

    bool shouldPerformDCOffsetRejection = false; // from the next start on

    void startCapture();
    void stopCapture();

    // Why nothing is heard although it should be: there is no microphone, or it was refused. One that is
    // plugged in later is taken by itself.
    const QString &problem() const { return m_problem; }

signals:
    void problemChanged(const QString &problem);

private:
    void open();
    void lookForDevice();
    void deliver(int capture, std::span<float> samples); // on the thread
    void report(int capture, const QString &problem);    // from any thread
    void setProblem(const QString &problem);

    const AudioInputCallback m_callback;
    const int m_sampleRate;
    QByteArray m_device; // that is listened to
    QTimer m_watch;      // of the devices: Qt 6.4 doesn't tell when they change
    QString m_problem;
    int m_lastCapture = 0;

    // What the two threads share.
    std::mutex m_delivery;  // held while the callback runs
    int m_capture = 0;      // 0: none; what an earlier one still brings is dropped
    qint64 m_delivered = 0; // samples

    QThread m_thread;
    QObject *const m_listener; // lives on the thread, and holds what is listened to
};

// Takes a constant offset out of a buffer.
void rejectDCOffset(std::span<float> samples);

} // namespace tindrel
