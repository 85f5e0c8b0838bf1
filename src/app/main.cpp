#include "app/application.h"
#include "app/single_window.h"
#include "core/paths.h"

#include <QAbstractNativeEventFilter>
#include <QAccessible>
#include <QApplication>
#include <QDir>
#include <QIcon>
#include <QMessageBox>
#include <QPointingDevice>
#include <QQuickStyle>
#include <QQuickWindow>
#include <QStandardPaths>
#include <QThreadPool>
#include <clocale>
#include <fcntl.h>
#include <private/qguiapplication_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformintegration.h>
#include <qpa/qwindowsysteminterface.h>

// The web engine tells a page's content to a screen reader only if it started that way, with the first page.
struct SpokenWebPages : QAccessible::ActivationObserver {
    void accessibilityActiveChanged(bool isActive) override
    {
        if (isActive)
            tindrel::startPagesWith("--force-renderer-accessibility");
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

// What ibus makes of a key, such as â, is a message of its own, and the letters behind it would overtake that. Here it is
// delivered, after the keys before it, as soon as X tells more. The messages of others wait for their turn.
struct IbusInTurn : QAbstractNativeEventFilter {
    bool nativeEventFilter(const QByteArray &, void *, qintptr *) override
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
};

// The end of the desktop's session waits for no answer. Qt would close the window first, which may ask.
class SessionProgram : public QApplication
{
public:
    using QApplication::QApplication;

    // Qt does so, too, but only once no event loop gets any event: a transfer would never hear that it is to end.
    ~SessionProgram() override { QThreadPool::globalInstance()->waitForDone(); }

protected:
    bool event(QEvent *event) override
    {
        return event->type() == QEvent::Quit ? QCoreApplication::event(event) : QApplication::event(event);
    }
};

int main(int argc, char **argv)
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // the web view needs it
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORMTHEME"))
        qputenv("QT_QPA_PLATFORMTHEME",
                "xdgdesktopportal"); // the desktop's own panel for files, where it has one
    // Letters wait for ibus one by one, or they overtake each other on a busy machine.
    if (!qEnvironmentVariableIsSet("IBUS_ENABLE_SYNC_MODE"))
        qputenv("IBUS_ENABLE_SYNC_MODE", "1");
    QQuickStyle::setStyle("Fusion"); // of Qt's own panel, which takes its place elsewhere
    QCoreApplication::setApplicationName("tindrel");
    QCoreApplication::setApplicationVersion(TINDREL_VERSION);
    SpokenWebPages spokenWebPages;
    QAccessible::installActivationObserver(&spokenWebPages);
    SessionProgram application(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // Qt took the desktop's, where libraries may read "1.3" as 1
    QGuiApplication::setDesktopFileName("tindrel");
    QGuiApplication::setWindowIcon(QIcon(":/qt-project.org/imports/Tindrel/Ui/brand/tindrel.svg"));
    tindrel::installLogFormat();

    IbusInTurn ibusInTurn;
    if (qgetenv("QT_IM_MODULE") == "ibus")
        application.installNativeEventFilter(&ibusInTurn);
    registerMouse();
    makeRoomForShaders();
    tindrel::SingleWindow single(tindrel::paths::state());
    std::optional<tindrel::Application> tindrel;
    try {
        if (const auto claim = single.claim(); claim != tindrel::SingleWindow::First) {
            qInfo(claim == tindrel::SingleWindow::ShownByOther
                      ? "Tindrel is open already: its window is in front now."
                      : "Tindrel is open already: choose its window on your desktop.");
            return 0;
        }
        tindrel.emplace();
    } catch (const tindrel::Error &error) {
        qCritical().noquote() << error.message();
        QMessageBox::critical(nullptr, "Tindrel", error.message());
        return 1;
    }
    QQuickWindow *window = tindrel->open();
    if (!window)
        return 1;
    single.answerWith(*window);
    return QApplication::exec();
}
