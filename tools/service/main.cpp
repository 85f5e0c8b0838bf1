/*
 * Starts the service and keeps it running until its event loop ends. The state folder is opened
 * first, then paths are added and the game is set going, and only then does it listen, so that no
 * request meets a half-built service. A port given as an option is used as it is; otherwise the
 * last one is tried again. An Error on the way is printed and ends the program with 1.
 */
#include "core/log.h"
#include "service/accounts.h"
#include "service/companies.h"
#include "service/game.h"
#include "service/service.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <cstdio>

static constexpr int usualPort = 7341;

static quint16 portFrom(const QString &text)
{
    bool isPort = false;
    // Fails for words, negative numbers and anything above 65535, such as 70000.
    const quint16 port = text.toUShort(&isPort);
    if (!isPort)
        throw tindrel::Error(QString("\"%1\" is no port: those go from 0 to 65535.").arg(text));
    return port;
}

// Published addresses and the keychain hold the port: the one that was found is kept for the next start.
static void listenAsBefore(tindrel::service::Service &service)
{
    const QJsonObject last = service.state().find("service", "last").value_or(QJsonObject());
    try {
        // On the first start nothing is stored, and the usual port is tried.
        service.listen(quint16(last.value("port").toInt(usualPort)));
    } catch (const tindrel::Error &) {
        service.listen();
    }
    // Stores the port in use, which after the fallback is another than the one asked for.
    service.state().put("service", "last", {{"port", int(service.port())}});
}

int main(int argc, char **argv)
{
    using namespace tindrel;
    // Must come before the application is made, which chooses its platform then.
    qputenv("QT_QPA_PLATFORM", "offscreen"); // it draws sample pictures, but shows nothing
    QGuiApplication application(argc, argv);
    installLogFormat();

    QCommandLineParser options;
    options.setApplicationDescription("A local partner for Tindrel, with sample content.");
    options.addHelpOption();
    const QCommandLineOption port("port", "The port on this machine; usually 7341, or one that was free.",
                                  "number");
    const QCommandLineOption state("state", "The folder that keeps what the service knows.", "folder",
                                   "service-state");
    options.addOptions({port, state});
    options.process(application);

    try {
        service::Service service(options.value(state));
        service::addAllPaths(service);
        service.forgetRequests();
        // The game is looked up among the service's children, so it has to exist by now.
        service::Game::of(service)->run();
        if (options.isSet(port))
            service.listen(portFrom(options.value(port)));
        else
            listenAsBefore(service);
        std::printf("Service at %s, sample account %s, password %s, ticker symbol %s\n",
                    qPrintable(service.origin()), service::sampleEmail, service::samplePassword,
                    service::companies().front().symbol);
        // Into a pipe the line would otherwise wait in the buffer while exec() runs.
        std::fflush(stdout);
        return QGuiApplication::exec();
    } catch (const Error &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
