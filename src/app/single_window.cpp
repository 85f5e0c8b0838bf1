#include "app/single_window.h"

#include "core/error.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QGuiApplication>
#include <QLocalSocket>
#include <QThread>
#include <QWindow>
#include <fcntl.h>
#include <qpa/qplatformnativeinterface.h>

namespace tindrel
{
namespace
{

// On Wayland a window comes to the front for whoever has a token of the desktop's. It gives one to each program
// that it starts.
constexpr char activationToken[] = "XDG_ACTIVATION_TOKEN";

QByteArray tokenOfThisStart()
{
    const QByteArray token = qgetenv(activationToken);
    return token.isEmpty() ? qgetenv("DESKTOP_STARTUP_ID") : token; // as GNOME 43 calls it
}

bool isOnWayland()
{
    return QGuiApplication::platformName().startsWith("wayland");
}

// The desktop shows that a program starts until it hears more of it. On Wayland that is when a window uses the token.
void endStart(QWindow &window)
{
    const QByteArray token = tokenOfThisStart();
    if (token.isEmpty() || !isOnWayland())
        return;
    qputenv(activationToken, token);
    window.requestActivate();
}

// On X11 it is when a window is shown: here is one that nobody sees.
void endStartWithoutWindow()
{
    if (isOnWayland())
        return;
    QWindow window;
    window.setFlags(Qt::BypassWindowManagerHint);
    window.setGeometry(-1, -1, 1, 1);
    window.show();
}

constexpr char inFront[] = "in front";
constexpr char behind[] = "behind others";

// What the other process says of its window. Nothing, when it doesn't answer.
QByteArray askOther(const QString &address, const QDeadlineTimer &patience)
{
    QLocalSocket other;
    other.connectToServer(address);
    if (!other.waitForConnected(int(patience.remainingTime())))
        return {};
    other.write(tokenOfThisStart() + '\n');
    return other.waitForReadyRead(int(patience.remainingTime())) ? other.readAll() : QByteArray();
}

// On X11 a window comes to the front for the program that was used last, as the time tells that it gives.
void countAsUsed(QScreen *screen)
{
    using SetTime = void (*)(QScreen *, quint32);
    QPlatformNativeInterface &x11 = *QGuiApplication::platformNativeInterface();
    auto *const function = reinterpret_cast<void *>(x11.nativeResourceFunctionForScreen("setapptime"));
    const auto now = quintptr(x11.nativeResourceForScreen("gettimestamp", screen));
    if (function)
        reinterpret_cast<SetTime>(function)(screen, quint32(now));
}

} // namespace

bool bringToFront(QWindow &window, const QByteArray &token)
{
    if (!token.isEmpty())
        qputenv(activationToken, token);
    countAsUsed(window.screen());
    window.setWindowStates(window.windowStates() & ~Qt::WindowMinimized);
    window.raise();
    window.requestActivate();
    return !token.isEmpty() || !isOnWayland();
}

SingleWindow::SingleWindow(const QString &folder, std::chrono::milliseconds patience)
    : m_address(folder + "/window")
    , m_patience(patience)
    , m_lock(open(QFile::encodeName(folder + "/window.lock"), O_RDWR | O_CREAT | O_CLOEXEC, 0600))
{
}

SingleWindow::Claim SingleWindow::claim()
{
    const QDeadlineTimer patience(m_patience);
    while (const auto process = otherProcess()) {
        const QByteArray answer = askOther(m_address, patience);
        if (!answer.isEmpty()) {
            endStartWithoutWindow();
            return answer == inFront ? ShownByOther : OpenAlready;
        }
        if (patience.hasExpired())
            throw Error(
                QString("Tindrel is open already, but does not answer. End the process %1, then start "
                        "Tindrel again.")
                    .arg(*process));
        QThread::msleep(50);
    }
    return First;
}

std::optional<qint64> SingleWindow::otherProcess() const
{
    struct flock lock = {.l_type = F_WRLCK, .l_whence = SEEK_SET};
    while (fcntl(m_lock, F_SETLK, &lock) != 0) {
        if (errno != EACCES && errno != EAGAIN)
            return std::nullopt; // a folder without locks is no reason to stay closed
        if (fcntl(m_lock, F_GETLK, &lock) == 0 && lock.l_type != F_UNLCK)
            return lock.l_pid;
        lock.l_type = F_WRLCK; // it has just ended
    }
    return std::nullopt;
}

void SingleWindow::answerWith(QWindow &window)
{
    endStart(window);
    QObject::connect(&m_server, &QLocalServer::newConnection, &window, [this, &window] {
        QLocalSocket *other = m_server.nextPendingConnection();
        QObject::connect(other, &QLocalSocket::disconnected, other, &QObject::deleteLater);
        QObject::connect(other, &QLocalSocket::readyRead, &window, [other, &window] {
            if (window.isVisible()) // else this process is about to end, and the other one waits for that
                other->write(bringToFront(window, other->readLine().trimmed()) ? inFront : behind);
        });
    });
    QLocalServer::removeServer(m_address); // of a process that was killed
    if (!m_server.listen(m_address))
        qWarning().noquote() << "Another start cannot show this window:" << m_server.errorString();
}

} // namespace tindrel
