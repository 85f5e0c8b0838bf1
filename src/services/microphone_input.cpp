#include "services/microphone_input.h"

#include "core/error.h"
#include "store/sound/sound_reader.h"

#include <QAudioSource>
#include <QElapsedTimer>
#include <QMediaDevices>
#include <QTimer>
#include <cstring>

namespace tindrel
{
namespace
{

using Deliver = std::function<void(std::span<float>)>;
using Fail = std::function<void(const QString &)>;

class DeviceSound : public QObject
{
public:
    DeviceSound(const QAudioDevice &device, int rate, Deliver deliver, const Fail &fail, QObject *parent)
        : QObject(parent)
        , m_deliver(std::move(deliver))
        , m_source(device, format(rate))
        , m_device(m_source.start())
    {
        const QString problem = QString("The microphone \"%1\" cannot be used.").arg(device.description());
        if (!m_device || m_source.error() != QAudio::NoError)
            throw Error(problem);
        connect(m_device, &QIODevice::readyRead, this, &DeviceSound::read);
        connect(&m_source, &QAudioSource::stateChanged, this, [=](QAudio::State state) {
            if (state == QAudio::StoppedState)
                fail(problem);
        });
    }

private:
    static QAudioFormat format(int rate)
    {
        QAudioFormat format;
        format.setSampleRate(rate);
        format.setChannelCount(1);
        format.setSampleFormat(QAudioFormat::Float);
        return format;
    }

    void read()
    {
        const QByteArray sound = m_device->readAll(); // bytesAvailable() is 0 even where there is something
        std::vector<float> samples(size_t(sound.size()) / sizeof(float));
        std::memcpy(samples.data(), sound.constData(), samples.size() * sizeof(float));
        m_deliver(samples);
    }

    Deliver m_deliver;
    QAudioSource m_source;
    QIODevice *m_device;
};

// Plays at the pace of a microphone, and is quiet after its end.
class FileSound : public QObject
{
public:
    FileSound(const QString &file, int rate, Deliver deliver, QObject *parent)
        : QObject(parent)
        , m_rate(rate)
        , m_deliver(std::move(deliver))
        , m_sound(readSound(file, rate))
    {
        m_timer.callOnTimeout(this, &FileSound::play);
        m_timer.start(10);
        m_clock.start();
    }

private:
    void play()
    {
        const auto due = size_t(m_clock.elapsed() * m_rate / 1000);
        std::vector<float> samples(due - m_played);
        if (m_played < m_sound.size()) {
            const auto first = m_sound.begin() + std::ptrdiff_t(m_played);
            std::copy(first, first + std::ptrdiff_t(std::min(samples.size(), m_sound.size() - m_played)),
                      samples.begin());
        }
        m_played = due;
        m_deliver(samples);
    }

    const int m_rate;
    Deliver m_deliver;
    std::vector<float> m_sound;
    size_t m_played = 0;
    QTimer m_timer;
    QElapsedTimer m_clock;
};

} // namespace

MicrophoneInput::MicrophoneInput(AudioInputCallback callback, int sampleRate, QObject *parent)
    : QObject(parent)
    , m_callback(std::move(callback))
    , m_sampleRate(sampleRate)
    , m_listener(new QObject)
{
    m_watch.callOnTimeout(this, &MicrophoneInput::lookForDevice);
    m_thread.setObjectName("microphone");
    m_listener->moveToThread(&m_thread);
    connect(&m_thread, &QThread::finished, m_listener, &QObject::deleteLater);
    m_thread.start();
}

MicrophoneInput::~MicrophoneInput()
{
    stopCapture();
    m_thread.quit();
    m_thread.wait();
}

void MicrophoneInput::startCapture()
{
    if (m_capture == 0)
        open();
}

void MicrophoneInput::stopCapture()
{
    {
        const std::lock_guard lock(m_delivery);
        m_capture = 0;
    }
    m_watch.stop();
    setProblem({});
    QMetaObject::invokeMethod(m_listener, [listener = m_listener] { qDeleteAll(listener->children()); });
}

void MicrophoneInput::open()
{
    const QString file = qEnvironmentVariable("TINDREL_MICROPHONE");
    QAudioDevice device;
    if (file.isEmpty()) {
        device = QMediaDevices::defaultAudioInput();
        m_watch.start(std::chrono::seconds(1));
    }
    m_device = device.id();

    int capture = 0;
    {
        const std::lock_guard lock(m_delivery);
        capture = m_capture = ++m_lastCapture;
    }
    if (file.isEmpty() && device.isNull()) {
        setProblem("No microphone was found.");
        return;
    }
    const Deliver deliver = [=, this, rejects = shouldPerformDCOffsetRejection](std::span<float> samples) {
        if (rejects)
            rejectDCOffset(samples);
        this->deliver(capture, samples);
    };
    const Fail fail = [=, this](const QString &problem) { report(capture, problem); };
    QMetaObject::invokeMethod(m_listener, [=, rate = m_sampleRate, listener = m_listener] {
        qDeleteAll(listener->children());
        try {
            if (file.isEmpty())
                new DeviceSound(device, rate, deliver, fail, listener);
            else
                new FileSound(file, rate, deliver, listener);
        } catch (const Error &error) {
            fail(error.message());
        }
    });
    setProblem({});
}

void MicrophoneInput::lookForDevice()
{
    const auto isOurs = [this](const QAudioDevice &device) { return device.id() == m_device; };
    const QList<QAudioDevice> devices = QMediaDevices::audioInputs();
    const bool isGone = std::ranges::none_of(devices, isOurs);
    if (m_device.isEmpty() ? !devices.isEmpty() : isGone)
        open();
}

void MicrophoneInput::deliver(int capture, std::span<float> samples)
{
    const std::lock_guard lock(m_delivery);
    if (capture != m_capture || samples.empty())
        return;
    m_callback(double(m_delivered) / m_sampleRate, samples);
    m_delivered += qint64(samples.size());
}

void MicrophoneInput::report(int capture, const QString &problem)
{
    QMetaObject::invokeMethod(this, [=, this] {
        if (capture == m_capture)
            setProblem(problem);
    });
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
        filtered = sample - heard + 0.975F * filtered;
        heard = std::exchange(sample, filtered);
    }
}

} // namespace tindrel
