#include "app/application.h"

#include <QApplication>

int main(int argc, char **argv)
{
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND"))
        qputenv("QT_MEDIA_BACKEND", "ffmpeg"); // the other one crashes where a GStreamer element is missing
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // the web view needs it
    QCoreApplication::setApplicationName("tindrel");
    QCoreApplication::setApplicationVersion(TINDREL_VERSION);
    QApplication application(argc, argv);
    tindrel::installLogFormat();

    tindrel::Application tindrel;
    return tindrel.open() ? QApplication::exec() : 1;
}
