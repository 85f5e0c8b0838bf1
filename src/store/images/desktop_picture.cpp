/*
 * Asks the desktop's portal over D-Bus to show a picture: saves it as a PNG, passes the open file
 * along and waits for two answers. The reply to the call tells whether the portal accepts the
 * request at all. The Response signal then carries the decision, which DesktopRequest stores until
 * the coroutine looks at it.
 */
#include "store/images/desktop_picture.h"

#include "core/id.h"
#include "store/images/desktop_request.h"

#include <QCoroSignal>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusUnixFileDescriptor>
#include <QDir>
#include <QFile>

namespace tindrel::images
{

namespace
{

constexpr auto portal = "org.freedesktop.portal.Desktop";

// A file of its own each time: some desktops go on using it.
QString writeForDesktop(const QImage &image)
{
    const QString path = QDir::temp().filePath(idText(QUuid::createUuid()) + ".png");
    if (!image.save(path, "PNG"))
        throw Error("Could not convert to png representation");
    return path;
}

} // namespace

DesktopRequest::DesktopRequest(QDBusConnection bus, const QString &token)
{
    // The portal promises this path, so that no answer can be missed.
    const QString sender = bus.baseService().mid(1).replace('.', '_');
    // For a connection named ":1.42" the sender in the path is "1_42".
    bus.connect(portal, QString("/org/freedesktop/portal/desktop/request/%1/%2").arg(sender, token),
                "org.freedesktop.portal.Request", "Response", this, SLOT(onResponse(uint, QVariantMap)));
}

QCoro::Task<> setAsDesktopPicture(QImage image, QDBusConnection bus)
{
    QFile file(writeForDesktop(image));
    if (!file.open(QIODevice::ReadOnly))
        throw Error(file.errorString());

    // Id128 gives bare hex digits. The token becomes part of an object path, which allows no
    // hyphens or braces.
    const QString token = "tindrel" + QUuid::createUuid().toString(QUuid::Id128);
    // Has to listen before the call is sent, as the response may follow the reply at once.
    DesktopRequest request(bus, token);
    auto call = QDBusMessage::createMethodCall(portal, "/org/freedesktop/portal/desktop",
                                               "org.freedesktop.portal.Wallpaper", "SetWallpaperFile");
    // Without a preview the desktop would ask once for good, and a "no" would hold for ever.
    const QVariantMap options{{"handle_token", token}, {"set-on", "background"}, {"show-preview", true}};
    call << QString() << QVariant::fromValue(QDBusUnixFileDescriptor(file.handle())) << options;
    QDBusPendingCallWatcher watcher(bus.asyncCall(call));
    if (!watcher.isFinished())
        co_await qCoro(&watcher, &QDBusPendingCallWatcher::finished);
    if (watcher.isError()) {
        qWarning("Desktop picture: %s", qPrintable(watcher.error().message()));
        throw Error("This desktop lets no application set its picture.");
    }

    // The response may have come while the reply was awaited. Its signal is not repeated, so
    // waiting for it then would never end.
    if (!request.answer())
        co_await qCoro(&request, &DesktopRequest::answered);
    if (request.answer() == DesktopRequest::cancelled)
        throw Cancelled();
    if (request.answer() != DesktopRequest::done)
        throw Error("The desktop did not take the picture. Its settings tell which applications may set it.");
}

} // namespace tindrel::images
