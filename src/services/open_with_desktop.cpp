#include "services/open_with_desktop.h"

#include <QDesktopServices>
#include <QStandardPaths>
#include <QUrl>
#include <memory>

#undef signals // a name in the headers of GLib
#include <gio/gio.h>

namespace tindrel
{

bool openWithDesktop(const QUrl &url)
{
    // It knows more programs than GLib, which finds none on a KDE desktop as Debian installs it. Qt 6.8 also brings the
    // program's window to the front on Wayland.
    if (!QStandardPaths::findExecutable("xdg-open").isEmpty())
        return QDesktopServices::openUrl(url);
    const std::unique_ptr<GAppInfo, void (*)(void *)> program(
        url.isLocalFile() ? g_app_info_get_default_for_type("inode/directory", false)
                          : g_app_info_get_default_for_uri_scheme(url.scheme().toUtf8().constData()),
        g_object_unref);
    if (!program)
        return false;
    QByteArray address = url.toEncoded();
    GList addresses{address.data(), nullptr, nullptr};
    return g_app_info_launch_uris(program.get(), &addresses, nullptr, nullptr);
}

} // namespace tindrel
