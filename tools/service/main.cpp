#include "core/log.h"
#include "service/accounts.h"
#include "service/companies.h"
#include "service/game.h"
#include "service/service.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <cstdio>

// Published addresses hold the port: it should be the same at every start.
static constexpr quint16 usualPort = 7341;

static void listen(tindrel::service::Service &service, const QString &port)
{
    if (!port.isEmpty())
        return service.listen(port.toUShort());
    try {
        service.listen(usualPort);
    } catch (const tindrel::Error &) {
        service.listen();
    }
}

int main(int argc, char **argv)
{
    using namespace tindrel;
    qputenv("QT_QPA_PLATFORM", "offscreen"); // it draws sample pictures, but shows nothing
    QGuiApplication application(argc, argv);
    installLogFormat();

    QCommandLineParser options;
    options.setApplicationDescription("A local partner for Tindrel, with sample content.");
    options.addHelpOption();
    const QCommandLineOption port("port", "The port on this machine; usually 7341, or any that is free.",
                                  "number");
    const QCommandLineOption state("state", "The folder that keeps what the service knows.", "folder",
                                   "service-state");
    options.addOptions({port, state});
    options.process(application);

    try {
        service::Service service(options.value(state));
        service::addAllPaths(service);
        service.forgetRequests();
        service::Game::of(service)->run();
        listen(service, options.value(port));
        std::printf("Service at %s, sample account %s, password %s, ticker symbol %s\n",
                    qPrintable(service.origin()), service::sampleEmail, service::samplePassword,
                    service::companies().front().symbol);
        std::fflush(stdout);
        return QGuiApplication::exec();
    } catch (const Error &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
