#include "ui/keys/keys.h"

#include <QGuiApplication>

namespace tindrel
{

Keys::Keys()
{
    qGuiApp->installEventFilter(this);
}

bool Keys::eventFilter(QObject *receiver, QEvent *event)
{
    return m_lettersInTurn.takes(*event) || m_heldKeys.takes(*receiver, *event) ||
           m_lateQuestions.takes(*receiver, *event) || m_secondPresses.takes(*receiver, *event) ||
           m_deadKeys.takes(*receiver, *event);
}

} // namespace tindrel
