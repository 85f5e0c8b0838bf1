// How long people wait after the start of the process, against an empty window that imports the same modules:
// a new user for the first frame, one who was here before for the home page, with a service that answers at
// once. Needs a display; without one: xvfb-run build/release/bench/first_frame

#include "app/application.h"
#include "service/fresh_service.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QQuickWindow>
#include <QTemporaryDir>
#include <QTest>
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

static int showOnce(int argc, char **argv, const QByteArray &what)
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    const auto quitAfterFrame = [](QQuickWindow *window) {
        QObject::connect(
            window, &QQuickWindow::frameSwapped, window, [] { std::_Exit(0); }, Qt::DirectConnection);
    };
    if (what == "empty") {
        QQmlApplicationEngine engine;
        engine.loadData(emptyWindow);
        quitAfterFrame(qobject_cast<QQuickWindow *>(engine.rootObjects().value(0)));
        return QApplication::exec();
    }
    tindrel::Application tindrel;
    QQuickWindow *window = tindrel.open();
    if (what == "home")
        QObject::connect(&tindrel.network.session, &tindrel::Session::began, window,
                         [&] { quitAfterFrame(window); });
    else
        quitAfterFrame(window);
    return QApplication::exec();
}

static double medianSeconds(const char *program, const QString &window)
{
    std::vector<double> times;
    for (int i = 0; i < 11; ++i) {
        QElapsedTimer clock;
        clock.start();
        QProcess process;
        QEventLoop untilItEnds; // the service answers meanwhile
        QObject::connect(&process, &QProcess::finished, &untilItEnds, &QEventLoop::quit);
        process.start(program, {window});
        untilItEnds.exec();
        times.push_back(double(clock.nsecsElapsed()) / 1e9);
    }
    std::ranges::nth_element(times, times.begin() + 5);
    return times[5];
}

int main(int argc, char **argv)
{
    if (argc > 1)
        return showOnce(argc, argv, argv[1]);
    QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    for (const char *variable : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, folder.path().toUtf8());
    const double empty = medianSeconds(argv[0], "empty");
    const double firstFrame = medianSeconds(argv[0], "application");
    std::printf("empty window %.3f s, first frame %.3f s: %.2f times\n", empty, firstFrame,
                firstFrame / empty);

    tindrel::tests::useKeychain();
    tindrel::service::FreshService service;
    {
        tindrel::Network network;
        tindrel::tests::outcome(
            network.session.signIn(tindrel::service::sampleEmail, tindrel::service::samplePassword));
        QTest::qWait(500); // the keychain takes the token
    }
    tindrel::SettingsStore::standard().flush();
    const double home = medianSeconds(argv[0], "home");
    std::printf("home page %.3f s: %.2f times\n", home, home / empty);
}
