/*
 * Runs pulseaudio as a child process and steers it with one pactl call per command; the module
 * number kept from plugging in is what unplugging needs.
 */
#include "support/sound_devices.h"

#include <QTest>
#include <csignal>
#include <sys/prctl.h>

namespace tindrel::tests
{

SoundDevices::SoundDevices()
{
    // Runs in the child before pulseaudio does: the kernel ends the server even when a test
    // crashes and the destructor never runs.
    m_server.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
    m_server.start("pulseaudio", {"-n", "--daemonize=no", "--use-pid-file=no", "--exit-idle-time=-1",
                                  "--realtime=no", "--high-priority=no", "--load=module-native-protocol-unix",
                                  "--load=module-null-sink sink_name=speaker"});
    if (!m_server.waitForStarted())
        qFatal("pulseaudio did not start; tools/install-packages installs it.");
    // A started process may not listen yet. The sink's name in the answer shows that it does and
    // that the speaker is loaded.
    if (!QTest::qWaitFor([this] { return control({"info"}).contains("speaker"); }, 20'000))
        qFatal("The sound server did not come up: %s", m_server.readAllStandardError().constData());
}

SoundDevices::~SoundDevices()
{
    m_server.terminate();
    m_server.waitForFinished();
}

void SoundDevices::plugInMicrophone()
{
    // pactl prints the number of the module it loaded.
    m_microphone = control({"load-module", "module-remap-source", "master=speaker.monitor",
                            "source_name=microphone", "source_properties=device.description=Microphone"});
    control({"set-default-source", "microphone"});
}

void SoundDevices::unplugMicrophone()
{
    control({"unload-module", m_microphone});
}

QByteArray SoundDevices::control(const QStringList &command)
{
    QProcess control;
    control.start("pactl", command);
    control.waitForFinished();
    return control.readAllStandardOutput().trimmed();
}

void useNoSoundDevices()
{
    qputenv("PULSE_SERVER", "unix:/nowhere");
}

} // namespace tindrel::tests
