#include "app/desktop_program.h"

#include "features/browser/web_engine.h"
#include "ui/keys/letters_in_turn.h"

#include <QAccessible>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDir>
#include <QIcon>
#include <QPointingDevice>
#include <QQuickStyle>
#include <QStandardPaths>
#include <clocale>
#include <fcntl.h>
#include <qpa/qwindowsysteminterface.h>

namespace tindrel
{

// The web engine tells a page's content to a screen reader only if it started that way, with the first page.
struct SpokenWebPages : QAccessible::ActivationObserver {
    void accessibilityActiveChanged(bool isActive) override
    {
        if (isActive)
            startPagesWith("--force-renderer-accessibility");
    }
};

// Mesa maps the index of its compiled shaders into memory, a file with holes. On a full disk the first shader
// that falls into one would end the process: the index gets its room before, or there is none.
static void makeRoomForShaders()
{
    constexpr off_t size = 8 + 65536 * 20; // as Mesa makes it
    const QDir cache(QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation));
    cache.mkpath("mesa_shader_cache");
    QFile index(cache.filePath("mesa_shader_cache/index"));
    if (!index.open(QIODevice::ReadWrite) || posix_fallocate(index.handle(), 0, size) != 0)
        qputenv("MESA_SHADER_CACHE_DISABLE", "true");
}

// On Wayland a touchpad may be all that Qt knows of, and every click would be a finger's: the same, whichever
// button it was.
static void registerMouse()
{
    const auto isMouse = [](const QInputDevice *device) {
        return device->type() == QInputDevice::DeviceType::Mouse;
    };
    if (std::ranges::any_of(QInputDevice::devices(), isMouse))
        return;
    constexpr auto abilities = QInputDevice::Capability::Position | QInputDevice::Capability::Scroll |
                               QInputDevice::Capability::Hover;
    static QPointingDevice mouse("mouse", 1, QInputDevice::DeviceType::Mouse,
                                 QPointingDevice::PointerType::Generic, abilities, 1, 3);
    QWindowSystemInterface::registerInputDevice(&mouse);
}

// Qt asks the desktop's portal for its colours before there is a window, and would wait 25 s for one that hangs.
static bool portalHangs()
{
    auto question =
        QDBusMessage::createMethodCall("org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop",
                                       "org.freedesktop.portal.Settings", "Read");
    question << "org.freedesktop.appearance"
             << "color-scheme";
    constexpr int patience = 5000; // milliseconds, in which a slow machine starts the portal
    const QString name = "start";
    const QDBusMessage answer = QDBusConnection::connectToBus(QDBusConnection::SessionBus, name)
                                    .call(question, QDBus::Block, patience);
    QDBusConnection::disconnectFromBus(name);
    return answer.errorName() == "org.freedesktop.DBus.Error.NoReply";
}

void DesktopProgram::prepare()
{
    setAttribute(Qt::AA_ShareOpenGLContexts); // the web view needs it
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORMTHEME") && !portalHangs())
        qputenv("QT_QPA_PLATFORMTHEME",
                "xdgdesktopportal"); // the desktop's own panel for files, where it has one
    LettersInTurn::prepare();
    QQuickStyle::setStyle("Fusion"); // of the panels that web pages open
    setApplicationName("tindrel");
    setApplicationVersion(TINDREL_VERSION);
    static SpokenWebPages spokenWebPages;
    QAccessible::installActivationObserver(&spokenWebPages);
}

DesktopProgram::DesktopProgram(int &argc, char **argv) : QApplication(argc, argv)
{
    std::setlocale(LC_NUMERIC, "C"); // Qt took the desktop's, where libraries may read "1.3" as 1
    setDesktopFileName("tindrel");
    setWindowIcon(QIcon(":/qt-project.org/imports/Tindrel/Ui/brand/tindrel.svg"));
    registerMouse();
    makeRoomForShaders();
}

// The end of the desktop's session waits for no answer. Qt would close the window first, which may ask.
bool DesktopProgram::event(QEvent *event)
{
    return event->type() == QEvent::Quit ? QCoreApplication::event(event) : QApplication::event(event);
}

} // namespace tindrel
