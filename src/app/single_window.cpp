#include "app/single_window.h"

#include "core/error.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QLocalSocket>
#include <QThread>
#include <QWindow>
#include <fcntl.h>

namespace tindrel
{
namespace
{

bool isShownByOther(const QString &address, const QDeadlineTimer &patience)
{
    QLocalSocket other;
    other.connectToServer(address);
    return other.waitForConnected(int(patience.remainingTime())) &&
           other.waitForReadyRead(int(patience.remainingTime()));
}

void bringToFront(QWindow &window)
{
    window.setWindowStates(window.windowStates() & ~Qt::WindowMinimized);
    window.raise();
    window.requestActivate();
}

} // namespace

SingleWindow::SingleWindow(const QString &folder, std::chrono::milliseconds patience)
    : m_address(folder + "/window")
    , m_patience(patience)
    , m_lock(open(QFile::encodeName(folder + "/window.lock"), O_RDWR | O_CREAT | O_CLOEXEC, 0600))
{
}

bool SingleWindow::claim()
{
    const QDeadlineTimer patience(m_patience);
    while (const auto process = otherProcess()) {
        if (isShownByOther(m_address, patience))
            return false;
        if (patience.hasExpired())
            throw Error(
                QString("Tindrel is open already, but does not answer. End the process %1, then start "
                        "Tindrel again.")
                    .arg(*process));
        QThread::msleep(50);
    }
    return true;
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
    QObject::connect(&m_server, &QLocalServer::newConnection, &window, [this, &window] {
        const std::unique_ptr<QLocalSocket> other(m_server.nextPendingConnection());
        if (!window.isVisible())
            return; // this process is about to end, and the other one waits for that
        bringToFront(window);
        other->write("shown");
        other->waitForBytesWritten();
    });
    QLocalServer::removeServer(m_address); // of a process that was killed
    if (!m_server.listen(m_address))
        qWarning().noquote() << "Another start cannot show this window:" << m_server.errorString();
}

} // namespace tindrel
