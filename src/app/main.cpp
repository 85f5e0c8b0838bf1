#include <QApplication>
#include <QQmlApplicationEngine>

int main(int argc, char **argv)
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // the web view needs it
    QCoreApplication::setApplicationName("tindrel");
    QApplication application(argc, argv);

    QQmlApplicationEngine engine;
    QObject::connect(
        &engine, &QQmlApplicationEngine::objectCreationFailed, &application,
        [] { QCoreApplication::exit(1); }, Qt::QueuedConnection);
    engine.load(QUrl("qrc:/qt-project.org/imports/Tindrel/App/MainWindow.qml"));
    return QApplication::exec();
}
