// How long a new user waits for the window: from the start of the process to the first frame, against an
// empty window that imports the same modules. Needs a display; without one: xvfb-run
// build/release/bench/first_frame

#include "app/application.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QQuickWindow>
#include <QTemporaryDir>
#include <algorithm>
#include <cstdio>

static constexpr auto emptyWindow = R"(
import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Tindrel.Ui
import Tindrel.Services
Window { width: 1280; height: 800; visible: true }
)";

static int showOnce(int argc, char **argv, bool isEmpty)
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    const auto quitAfterFrame = [](QQuickWindow *window) {
        QObject::connect(
            window, &QQuickWindow::frameSwapped, window, [] { std::_Exit(0); }, Qt::DirectConnection);
    };
    if (isEmpty) {
        QQmlApplicationEngine engine;
        engine.loadData(emptyWindow);
        quitAfterFrame(qobject_cast<QQuickWindow *>(engine.rootObjects().value(0)));
        return QApplication::exec();
    }
    tindrel::Application tindrel;
    quitAfterFrame(tindrel.open());
    return QApplication::exec();
}

static double medianSeconds(const char *program, const QString &window)
{
    std::vector<double> times;
    for (int i = 0; i < 11; ++i) {
        QElapsedTimer clock;
        clock.start();
        QProcess::execute(program, {window});
        times.push_back(double(clock.nsecsElapsed()) / 1e9);
    }
    std::ranges::nth_element(times, times.begin() + 5);
    return times[5];
}

int main(int argc, char **argv)
{
    if (argc > 1)
        return showOnce(argc, argv, qstrcmp(argv[1], "empty") == 0);
    const QTemporaryDir home;
    for (const char *variable : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, home.path().toUtf8());
    const double empty = medianSeconds(argv[0], "empty");
    const double tindrel = medianSeconds(argv[0], "application");
    std::printf("empty window %.3f s, Tindrel %.3f s: %.2f times\n", empty, tindrel, tindrel / empty);
}
