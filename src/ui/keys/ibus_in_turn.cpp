#include "ui/keys/ibus_in_turn.h"

#include <QPointer>
#include <private/qguiapplication_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformintegration.h>
#include <qpa/qwindowsysteminterface.h>

namespace tindrel
{

// Letters wait for ibus one by one, or they overtake each other on a busy machine.
void IbusInTurn::prepare()
{
    if (!qEnvironmentVariableIsSet("IBUS_ENABLE_SYNC_MODE"))
        qputenv("IBUS_ENABLE_SYNC_MODE", "1");
}

IbusInTurn::IbusInTurn()
{
    if (qgetenv("QT_IM_MODULE") == "ibus")
        qGuiApp->installNativeEventFilter(this);
}

bool IbusInTurn::nativeEventFilter(const QByteArray &, void *, qintptr *)
{
    const QPlatformInputContext *ibus = QGuiApplicationPrivate::platformIntegration()->inputContext();
    const QObjectList senders = ibus ? QObjectPrivate::get(ibus)->senderList() : QObjectList();
    for (const QPointer<QObject> &sender : QList<QPointer<QObject>>(senders.begin(), senders.end())) {
        if (sender && QObjectPrivate::get(sender)->postedEvents != 0)
            QWindowSystemInterface::sendWindowSystemEvents(QEventLoop::AllEvents);
        if (sender) // without one, everybody's messages would be delivered
            QCoreApplication::sendPostedEvents(sender, QEvent::MetaCall);
    }
    return false;
}

} // namespace tindrel
