#pragma once

#include "services/microphone_input.h"

#include <QtQml/qqmlregistration.h>
#include <memory>

namespace tindrel
{

// Dictation: what is said goes behind what was typed before. Sound and words stay on this machine.
//
//   SpeechRecognizer { id: speech; onRecognized: text => field.text = text }
//   onClicked: speech.isRecording ? speech.stopRecording() : speech.startRecording(field.text)
class SpeechRecognizer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isRecording READ isRecording NOTIFY isRecordingChanged)

public:
    explicit SpeechRecognizer(QObject *parent = nullptr);
    ~SpeechRecognizer() override;

    Q_INVOKABLE void startRecording(const QString &preText);
    Q_INVOKABLE void stopRecording();   // the last words still arrive
    Q_INVOKABLE void cancelRecording(); // nothing arrives any more

    bool isRecording() const { return m_isRecording; }

signals:
    void isRecordingChanged();
    void recognized(const QString &text); // all of it: the text before and what was said so far
    void failed(const QString &reason);   // the recording has ended

private:
    class Recording;

    void fail(const QString &reason);
    void setRecording(bool isRecording);

    std::shared_ptr<Recording> m_recording; // also one that has ended and whose last words are on their way
    std::unique_ptr<MicrophoneInput> m_microphone;
    bool m_isRecording = false;
};

} // namespace tindrel
