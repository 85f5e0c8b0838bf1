#pragma once

#include "features/visualize/beat/beat_detector.h"
#include "services/microphone_input.h"

#include <QElapsedTimer>
#include <QQmlParserStatus>
#include <QUrl>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

class DiffusionEngine;

// What the beat page goes by: the music that the microphone hears, and the videos that the user has made.
class CadrelleEngine : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(bool listening MEMBER m_isListening WRITE setListening NOTIFY listeningChanged)
    Q_PROPERTY(float bpm READ bpm NOTIFY tempoChanged) // 0 before there is a tempo
    Q_PROPERTY(QString problem READ problem NOTIFY problemChanged)

public:
    explicit CadrelleEngine(QObject *parent = nullptr);

    void setListening(bool isListening);
    float bpm() const { return m_bpm; }
    const QString &problem() const { return m_input.problem(); }

    Q_INVOKABLE QUrl randomClip() const; // empty when there is none

signals:
    void beat();
    void tempoChanged();
    void listeningChanged();
    void problemChanged();

private:
    void classBegin() override;
    void componentComplete() override {}

    // On the microphone's thread
    void hear(double time, std::span<const float> samples);
    void announceBeat(double time);

    DiffusionEngine *m_diffusion = nullptr;
    bool m_isListening = false;
    float m_bpm = 0;

    BeatDetector m_detector;
    QElapsedTimer m_clock;
    double m_delay = 0;      // seconds from the sound's own time to the clock's
    MicrophoneInput m_input; // goes first: it calls the others
};

} // namespace tindrel
