#include "app/application.h"
#include "app/desktop_program.h"
#include "app/single_window.h"
#include "core/paths.h"

#include <QMessageBox>
#include <QQuickWindow>

int main(int argc, char **argv)
{
    tindrel::DesktopProgram::prepare();
    const tindrel::DesktopProgram program(argc, argv);
    tindrel::installLogFormat();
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
