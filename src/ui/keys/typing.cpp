#include "ui/keys/typing.h"

#include <QInputMethodEvent>
#include <QQuickItem>

namespace tindrel
{

bool isModifier(int key)
{
    return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock) || key == Qt::Key_AltGr;
}

bool isCommand(const QKeyEvent &key)
{
    return key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
}

bool isInText(const QQuickItem *focused)
{
    return focused && focused->inputMethodQuery(Qt::ImEnabled).toBool();
}

bool editsText(const QKeyEvent &key, const QQuickItem *focused)
{
    if (!isInText(focused))
        return false;
    switch (key.key()) {
    case Qt::Key_Escape:
        return false;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return focused->inputMethodQuery(Qt::ImHints).toInt() & Qt::ImhMultiLine;
    default:
        return true;
    }
}

bool editsText(const QInputMethodEvent &event)
{
    return !event.commitString().isEmpty() || !event.preeditString().isEmpty();
}

} // namespace tindrel
