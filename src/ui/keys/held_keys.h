#pragma once

#include "ui/keys/moment.h"

#include <QPointer>

class QEvent;
class QKeyEvent;
class QObject;
class QQuickItem;

namespace tindrel
{

// One press is one action: a key that is held goes on only with what moves, scrolls, edits text or undoes. For all
// windows, their shortcuts and whatever has the focus.
class HeldKeys
{
public:
    bool takes(QObject &receiver, QEvent &event);

private:
    bool isRepeated(const QKeyEvent &key);
    bool isLate() const;

    quint32 m_released = 0; // the last key that was, by its scan code: none when a program presses it
    Moment m_release;
    int m_repetitions = 0;               // of the key that was pressed last
    bool m_goesOn = false;               // the last press is none of its own
    QPointer<const QObject> m_pressedIn; // what had the focus when the key went down
};

} // namespace tindrel
