/*
 * Links the microphone, the beat detector and the QML page. Sound arrives on the microphone's
 * thread, where the detector runs; tempo and beats are handed to this object's thread before any
 * signal of theirs is sent. Because the sound has its own time, hear keeps an estimate of its
 * delay against m_clock, and announceBeat uses it to time each beat.
 */
#include "features/visualize/cadrelle_engine.h"

#include "services/diffusion/diffusion_engine.h"

#include <QFile>
#include <QRandomGenerator>
#include <QTimer>

namespace tindrel
{

CadrelleEngine::CadrelleEngine(QObject *parent)
    : QObject(parent)
    , m_input([this](double time, std::span<const float> samples) { hear(time, samples); },
              BeatDetector::sampleRate)
{
    m_clock.start();
    m_detector.minTempo = 70;
    m_detector.beatDetectionHandler = [this](double, float tempo) {
        // Moves to this object's thread, where the page reads m_bpm.
        QMetaObject::invokeMethod(this, [this, tempo] {
            m_bpm = tempo;
            emit tempoChanged();
        });
    };
    m_detector.beatPredictionHandler = [this](double time, float) { announceBeat(time); };
    connect(&m_input, &MicrophoneInput::problemChanged, this, &CadrelleEngine::problemChanged);
}

void CadrelleEngine::classBegin()
{
    m_diffusion = provided<DiffusionEngine>(qmlEngine(this));
    launch(m_diffusion->videos()->load(), "loading of videos");
}

void CadrelleEngine::setListening(bool isListening)
{
    if (m_isListening == isListening)
        return;
    m_isListening = isListening;
    if (isListening) {
        // Before capture starts, while no buffers come in that would use the same state.
        m_detector.resetAnalysis();
        m_input.startCapture();
    } else {
        m_input.stopCapture();
    }
    emit listeningChanged();
}

QUrl CadrelleEngine::randomClip() const
{
    QStringList files;
    for (const GeneratedVideo::Micro &video : m_diffusion->videos()->items()) {
        const auto file = video.videoFile();
        // A listed video whose file has gone is passed over.
        if (file && QFile::exists(*file))
            files.append(*file);
    }
    if (files.isEmpty())
        return {};
    return QUrl::fromLocalFile(files.at(QRandomGenerator::global()->bounded(files.size())));
}

// Buffers come in bursts: the shortest delay of late is that of the sound.
void CadrelleEngine::hear(double time, std::span<const float> samples)
{
    constexpr double drift = 0.001;      // that clocks may have, from one buffer to the next
    constexpr double interruption = 0.5; // the microphone was away
    const double now = double(m_clock.nsecsElapsed()) / 1e9;
    const double delay = now - time - double(samples.size()) / BeatDetector::sampleRate;
    // From a delay of 5.05, a buffer with 5.09 raises it only to 5.051, one with 5.03 lowers it at
    // once, and one with 5.6 is taken as it is.
    m_delay = delay > m_delay + interruption ? delay : std::min(delay, m_delay + drift);
    // Comes after the delay is set, since announceBeat is called from in here and reads it.
    m_detector.processSamples(time, samples);
}

void CadrelleEngine::announceBeat(double time)
{
    const double due = time + m_delay;
    QMetaObject::invokeMethod(this, [this, due] {
        // Measured on arrival, so the time spent between the threads is not added to the wait. A
        // beat already due fires at once.
        const double wait = due - double(m_clock.nsecsElapsed()) / 1e9;
        QTimer::singleShot(std::max(0, int(wait * 1000)), Qt::PreciseTimer, this, [this] {
            // Listening may have ended during the wait.
            if (m_isListening)
                emit beat();
        });
    });
}

} // namespace tindrel
