#pragma once

#include <QLocalServer>
#include <chrono>

class QWindow;

namespace tindrel
{

// Also when it was minimised. False where the desktop leaves it behind the others, as it may without a token of its own.
bool bringToFront(QWindow &window, const QByteArray &token = {});

// The application runs once for a folder of data, as two would overwrite what the other saves. Another start
// brings the window to the front, and ends:
//
//   SingleWindow single(paths::state());
//   if (single.claim() != SingleWindow::First)
//       return 0;
//   …
//   single.answerWith(window);
class SingleWindow
{
public:
    enum Claim {
        First,
        ShownByOther, // in front of all others
        OpenAlready,  // but the desktop lets nobody bring it to the front
    };

    explicit SingleWindow(const QString &folder,
                          std::chrono::milliseconds patience = std::chrono::seconds(20));

    // Waits for another one that is just starting or closing. Throws an Error that names the process of one
    // that hangs.
    Claim claim();

    void answerWith(QWindow &window);

private:
    std::optional<qint64> otherProcess() const; // none when this one is the first from now on

    QString m_address;
    std::chrono::milliseconds m_patience;
    int m_lock; // never closed: the system frees it after the last words of this process
    QLocalServer m_server;
};

} // namespace tindrel
