#include "app/application.h"
#include "app/single_window.h"
#include "core/paths.h"

#include <QAccessible>
#include <QApplication>
#include <QDir>
#include <QIcon>
#include <QMessageBox>
#include <QQuickStyle>
#include <QQuickWindow>
#include <QStandardPaths>
#include <fcntl.h>

// The web engine tells a page's content to a screen reader only if it started that way, with the first page.
struct SpokenWebPages : QAccessible::ActivationObserver {
    void accessibilityActiveChanged(bool isActive) override
    {
        const QByteArray flags = qgetenv("QTWEBENGINE_CHROMIUM_FLAGS");
        if (isActive && !flags.contains("--force-renderer-accessibility"))
            qputenv("QTWEBENGINE_CHROMIUM_FLAGS", flags + " --force-renderer-accessibility");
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

int main(int argc, char **argv)
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // the web view needs it
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORMTHEME"))
        qputenv("QT_QPA_PLATFORMTHEME",
                "xdgdesktopportal"); // the desktop's own panel for files, where it has one
    QQuickStyle::setStyle("Fusion"); // of Qt's own panel, which takes its place elsewhere
    QCoreApplication::setApplicationName("tindrel");
    QCoreApplication::setApplicationVersion(TINDREL_VERSION);
    SpokenWebPages spokenWebPages;
    QAccessible::installActivationObserver(&spokenWebPages);
    QApplication application(argc, argv);
    QGuiApplication::setDesktopFileName("tindrel");
    QGuiApplication::setWindowIcon(QIcon(":/qt-project.org/imports/Tindrel/Ui/brand/tindrel.svg"));
    tindrel::installLogFormat();

    makeRoomForShaders();
    tindrel::SingleWindow single(tindrel::paths::state());
    std::optional<tindrel::Application> tindrel;
    try {
        if (!single.claim()) {
            qInfo("Tindrel is open already: its window is in front now.");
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
