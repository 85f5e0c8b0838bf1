/*
 * Starts a message bus for the tests alone and, on request, a keychain on it. Each daemon belongs
 * to a static made at the first call, so it starts once and is stopped at exit; the keychain asks
 * for the bus first, so it is destroyed before the bus. The address travels through the
 * environment, which has to be set before Qt connects to the session bus.
 */
#include "support/secret_service.h"

#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusInterface>
#include <QDBusObjectPath>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>
#include <csignal>
#include <cstdlib>
#include <sys/prctl.h>

namespace tindrel::tests
{

// Nothing is started on demand: a missing service stays missing.
static const QByteArray busRules =
    R"(<!DOCTYPE busconfig PUBLIC "-//freedesktop//DTD D-Bus Bus Configuration 1.0//EN"
 "http://www.freedesktop.org/standards/dbus/1.0/busconfig.dtd">
<busconfig>
  <type>session</type>
  <listen>unix:tmpdir=/tmp</listen>
  <auth>EXTERNAL</auth>
  <policy context="default">
    <allow send_destination="*" eavesdrop="true"/>
    <allow eavesdrop="true"/>
    <allow own="*"/>
  </policy>
</busconfig>)";

static void start(QProcess &process, const QString &program, const QStringList &arguments)
{
    // Runs in the child before the program is loaded, so that the daemon ends even when the tests
    // crash.
    process.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
    process.start(program, arguments);
    if (!process.waitForStarted())
        qFatal("%s did not start; tools/install-packages installs it.", qPrintable(program));
}

static void stop(QProcess &process)
{
    process.terminate();
    process.waitForFinished();
}

namespace
{

struct Bus {
    QTemporaryDir folder;
    QProcess daemon;

    Bus()
    {
        QFile rules(folder.filePath("bus.conf"));
        if (!rules.open(QIODevice::WriteOnly) || rules.write(busRules) < 0)
            qFatal("The rules of the message bus could not be written.");
        // Writes the buffered rules out before the daemon reads them.
        rules.close();
        start(daemon, "dbus-daemon", {"--nofork", "--print-address", "--config-file=" + rules.fileName()});
        // The address is printed once the bus listens, so this also waits for it to be ready.
        if (!daemon.waitForReadyRead())
            qFatal("The message bus did not answer: %s", daemon.readAllStandardError().constData());
        qputenv("DBUS_SESSION_BUS_ADDRESS", daemon.readLine().trimmed());
    }
    ~Bus() { stop(daemon); }
};

Bus &privateBus()
{
    static Bus bus;
    return bus;
}

} // namespace

void usePrivateBus()
{
    privateBus();
}

void endBus()
{
    // The static remains, so a later usePrivateBus does not start the bus again.
    stop(privateBus().daemon);
}

void useKeychain()
{
    struct Keychain {
        QProcess daemon;

        Keychain()
        {
            start(daemon, "gnome-keyring-daemon", {"--foreground", "--unlock", "--components=secrets"});
            daemon.write("test");
            // The password ends with the input, so the daemon waits until this is closed.
            daemon.closeWriteChannel();
            const auto *bus = QDBusConnection::sessionBus().interface();
            // Being started is not enough: the service is there once its name is registered.
            if (!QTest::qWaitFor(
                    [bus] { return bus->isServiceRegistered("org.freedesktop.secrets").value(); }, 20'000))
                qFatal("The keychain did not come up: %s", daemon.readAllStandardError().constData());
        }
        ~Keychain() { stop(daemon); }
    };
    usePrivateBus();
    static Keychain keychain;
}

void lockKeychain()
{
    QDBusInterface secrets("org.freedesktop.secrets", "/org/freedesktop/secrets",
                           "org.freedesktop.Secret.Service");
    const QDBusObjectPath collection("/org/freedesktop/secrets/collection/login");
    secrets.call("Lock", QVariant::fromValue(QList<QDBusObjectPath>{collection}));
}

} // namespace tindrel::tests
