#include "core/log.h"
#include "service/accounts.h"
#include "service/service.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <cstdio>

int main(int argc, char **argv)
{
    using namespace tindrel;
    qputenv("QT_QPA_PLATFORM", "offscreen"); // it draws sample pictures, but shows nothing
    QGuiApplication application(argc, argv);
    installLogFormat();

    QCommandLineParser options;
    options.setApplicationDescription("A local partner for Tindrel, with sample content.");
    options.addHelpOption();
    const QCommandLineOption port("port", "The port on this machine; 0 takes any free one.", "number",
                                  "7341");
    const QCommandLineOption state("state", "The folder that keeps what the service knows.", "folder",
                                   "service-state");
    options.addOptions({port, state});
    options.process(application);

    try {
        service::Service service(options.value(state));
        service::addAllPaths(service);
        service.listen(quint16(options.value(port).toUInt()));
        std::printf("Service at %s, sample account %s, password %s\n", qPrintable(service.origin()),
                    service::sampleEmail, service::samplePassword);
        std::fflush(stdout);
        return QGuiApplication::exec();
    } catch (const Error &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
