#include "ui/keys/letters_in_turn.h"

#include "ui/keys/typing.h"

#include <QInputMethodEvent>
#include <QPointer>
#include <private/qguiapplication_p.h>
#include <private/qobject_p_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformintegration.h>
#include <qpa/qwindowsysteminterface.h>

namespace tindrel
{

// Letters wait for ibus one by one, or they overtake each other on a busy machine.
void LettersInTurn::prepare()
{
    if (!qEnvironmentVariableIsSet("IBUS_ENABLE_SYNC_MODE"))
        qputenv("IBUS_ENABLE_SYNC_MODE", "1");
}

LettersInTurn::LettersInTurn()
{
    if (qgetenv("QT_IM_MODULE") == "ibus")
        qGuiApp->installNativeEventFilter(this);
}

// What is written at once, as by Qt's own Compose, waits here for the keys before it. They may move the focus.
bool LettersInTurn::takes(QEvent &event)
{
    if (event.type() != QEvent::InputMethod)
        return false;
    const auto &text = static_cast<const QInputMethodEvent &>(event);
    const bool isEnd = std::exchange(m_isUnfinished, !text.preeditString().isEmpty());
    if (isEnd || !editsText(text) || QWindowSystemInterface::windowSystemEventsQueued() == 0)
        return false; // an unfinished text ends with a change of focus, too, which nothing may interrupt
    QWindowSystemInterface::sendWindowSystemEvents(QEventLoop::AllEvents);
    if (QObject *focused = QGuiApplication::focusObject())
        QCoreApplication::sendEvent(focused, &event);
    return true;
}

static QList<QPointer<QObject>> sendersTo(const QObject *receiver)
{
    QList<QPointer<QObject>> senders;
    const auto *connections = receiver ? QObjectPrivate::get(receiver)->connections.loadRelaxed() : nullptr;
    for (const auto *one = connections ? connections->senders : nullptr; one; one = one->next)
        senders.append(one->sender);
    return senders;
}

// What ibus writes is a message, which the letters behind it would overtake. Here it is delivered, after the keys before
// it, as soon as X tells more. The messages of others wait for their turn.
bool LettersInTurn::nativeEventFilter(const QByteArray &, void *, qintptr *)
{
    const QPlatformInputContext *ibus = QGuiApplicationPrivate::platformIntegration()->inputContext();
    for (const QPointer<QObject> &sender : sendersTo(ibus)) {
        if (sender && QObjectPrivate::get(sender)->postedEvents != 0)
            QWindowSystemInterface::sendWindowSystemEvents(QEventLoop::AllEvents);
        if (sender) // without one, everybody's messages would be delivered
            QCoreApplication::sendPostedEvents(sender, QEvent::MetaCall);
    }
    return false;
}

} // namespace tindrel
