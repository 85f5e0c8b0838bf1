#include "features/assistant/speech_recognizer.h"

#include "core/error.h"
#include "features/assistant/speech_decoder.h"

#include <QThreadPool>
#include <condition_variable>

namespace tindrel
{

// The microphone fills it, a thread of its own empties it. It outlives its owner until that thread is done.
class SpeechRecognizer::Recording : public std::enable_shared_from_this<Recording>
{
public:
    Recording(SpeechRecognizer &owner, QString preText) : m_owner(&owner), m_preText(std::move(preText))
    {
        if (!m_preText.isEmpty() && !m_preText.back().isSpace())
            m_preText += ' ';
    }

    void hear(std::span<const float> samples)
    {
        const std::lock_guard lock(m_mutex);
        m_heard.insert(m_heard.end(), samples.begin(), samples.end());
        if (m_heard.size() >= piece)
            m_changed.notify_one();
    }

    void end()
    {
        const std::lock_guard lock(m_mutex);
        m_hasEnded = true;
        m_changed.notify_one();
    }

    void drop()
    {
        const std::lock_guard lock(m_mutex);
        m_owner = nullptr;
        m_hasEnded = true;
        m_changed.notify_one();
    }

    void understand()
    {
        try {
            SpeechDecoder decoder;
            QString words;
            while (const auto samples = next()) {
                const QString newest = decoder.hear(*samples);
                if (std::exchange(words, newest) != newest)
                    report(newest);
            }
            report(decoder.finish());
        } catch (const Error &error) {
            tell([reason = error.message()](SpeechRecognizer &owner) { owner.fail(reason); });
        }
    }

private:
    static constexpr size_t piece = SpeechDecoder::sampleRate / 10;

    // Nothing once the recording has ended and all of it was heard.
    std::optional<std::vector<float>> next()
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return m_hasEnded || m_heard.size() >= piece; });
        if (m_heard.empty() || !m_owner)
            return std::nullopt;
        return std::exchange(m_heard, {});
    }

    void report(const QString &words)
    {
        if (!words.isEmpty())
            tell([text = m_preText + words](SpeechRecognizer &owner) { emit owner.recognized(text); });
    }

    // On the owner's thread, unless this recording doesn't count any more by then.
    void tell(const std::function<void(SpeechRecognizer &)> &news)
    {
        const std::lock_guard lock(m_mutex);
        if (!m_owner)
            return;
        QMetaObject::invokeMethod(m_owner, [recording = shared_from_this(), owner = m_owner, news] {
            if (owner->m_recording == recording)
                news(*owner);
        });
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    SpeechRecognizer *m_owner;
    QString m_preText;
    std::vector<float> m_heard;
    bool m_hasEnded = false;
};

SpeechRecognizer::SpeechRecognizer(QObject *parent) : QObject(parent) {}

SpeechRecognizer::~SpeechRecognizer()
{
    cancelRecording();
}

void SpeechRecognizer::startRecording(const QString &preText)
{
    if (m_isRecording)
        return;
    cancelRecording();
    static QThreadPool threads; // recordings mostly wait
    m_recording = std::make_shared<Recording>(*this, preText);
    threads.start([recording = m_recording] { recording->understand(); });

    const auto hear = [recording = m_recording](double, std::span<const float> samples) {
        recording->hear(samples);
    };
    m_microphone = std::make_unique<MicrophoneInput>(hear, SpeechDecoder::sampleRate);
    connect(m_microphone.get(), &MicrophoneInput::problemChanged, this, [this](const QString &problem) {
        if (!problem.isEmpty())
            fail(problem);
    });
    setRecording(true);
    m_microphone->startCapture();
}

void SpeechRecognizer::stopRecording()
{
    if (!m_isRecording)
        return;
    m_microphone->stopCapture();
    m_recording->end();
    setRecording(false);
}

void SpeechRecognizer::cancelRecording()
{
    stopRecording();
    if (m_recording)
        m_recording->drop();
    m_recording.reset();
}

void SpeechRecognizer::fail(const QString &reason)
{
    cancelRecording();
    emit failed(reason);
}

void SpeechRecognizer::setRecording(bool isRecording)
{
    m_isRecording = isRecording;
    emit isRecordingChanged();
}

} // namespace tindrel
