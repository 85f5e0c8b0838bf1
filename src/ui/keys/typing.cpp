#include "ui/keys/typing.h"

#include <QInputMethodEvent>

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

static QVariant ask(QObject &focused, Qt::InputMethodQuery question)
{
    QInputMethodQueryEvent event(question);
    focused.event(&event);
    return event.value(question);
}

bool isInText(QObject *focused)
{
    return focused && ask(*focused, Qt::ImEnabled).toBool();
}

bool editsText(const QKeyEvent &key, QObject *focused)
{
    if (!isInText(focused))
        return false;
    switch (key.key()) {
    case Qt::Key_Escape:
        return false;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return ask(*focused, Qt::ImHints).toInt() & Qt::ImhMultiLine;
    default:
        return true;
    }
}

bool editsText(const QInputMethodEvent &event)
{
    return !event.commitString().isEmpty() || !event.preeditString().isEmpty();
}

} // namespace tindrel
