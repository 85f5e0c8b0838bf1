#pragma once

#include <QProcess>

namespace tindrel::tests
{

// A sound server of the test's own, without any hardware. It starts with a loudspeaker that nobody hears; the
// microphone, once plugged in, hears what that plays.
class SoundDevices
{
public:
    SoundDevices();
    ~SoundDevices();

    void plugInMicrophone();
    void unplugMicrophone();

private:
    QByteArray control(const QStringList &command);

    QProcess m_server;
    QString m_microphone;
};

// The machine has no sound at all.
void useNoSoundDevices();

} // namespace tindrel::tests
