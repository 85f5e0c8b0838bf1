#include "services/show_in_folder.h"

#include "services/open_with_desktop.h"

#include <QCoroDBusPendingCall>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingReply>
#include <QFileInfo>
#include <QUrl>

namespace tindrel
{

QCoro::Task<> showInFolder(QString path)
{
    const QFileInfo file(path);
    const QString folder = file.isDir() ? path : file.path();
    QDBusMessage call = QDBusMessage::createMethodCall(
        "org.freedesktop.FileManager1", "/org/freedesktop/FileManager1", "org.freedesktop.FileManager1",
        file.isDir() ? "ShowFolders" : "ShowItems");
    call << QStringList{QUrl::fromLocalFile(path).toString()} << QString();
    const QDBusPendingCall asked = QDBusConnection::sessionBus().asyncCall(call);
    const QDBusMessage answer = co_await asked;
    const bool isShown = answer.type() != QDBusMessage::ErrorMessage; // not every desktop can select
    if (!isShown && !openWithDesktop(QUrl::fromLocalFile(folder)))
        throw Error("This desktop has no file manager. The file is " + path);
}

} // namespace tindrel
