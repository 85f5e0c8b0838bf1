#pragma once

#include <QPointer>

class QEvent;
class QKeyEvent;
class QObject;
class QQuickItem;

namespace tindrel
{

// One press is one action: a key that is held goes on only with what moves, scrolls or edits text. For all
// windows, their shortcuts and whatever has the focus.
class HeldKeys
{
public:
    bool takes(QObject &receiver, QEvent &event);

private:
    bool isRepeated(const QKeyEvent &key);

    struct Moment {
        quint32 scanCode = 0; // none when a program presses the key
        quint64 time = 0;
        bool operator==(const Moment &) const = default;
    };
    Moment m_released;
    bool m_goesOn = false;                  // the last press is none of its own
    QPointer<const QQuickItem> m_pressedIn; // what had the focus when the key went down
};

} // namespace tindrel
