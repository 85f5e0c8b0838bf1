#pragma once

// A small service on loopback that speaks the product's API: the application's partner on a new machine and
// in tests. See README.md beside this file.

#include "service/request.h"
#include "service/state.h"

#include <QTcpServer>
#include <QWebSocket>
#include <QWebSocketServer>
#include <functional>

namespace tindrel::service
{

enum class Access { everyone, signedIn };

// What a test makes of the answers to a path: late, refused or cut off.
struct Fault {
    std::chrono::milliseconds delay{0};
    std::optional<int> status; // answer with this status instead
    bool cutOff = false;       // send half of the body, then hang up
    int times = -1;            // how many requests it meets; -1 for all
};

// Hands each frame that arrives to `read`. One that it can't read closes the socket.
void readFrames(QWebSocket *socket, std::function<void(const QByteArray &frame)> read);

class Service : public QObject
{
    Q_OBJECT

public:
    using Handler = std::function<Response(const Request &)>;
    using SocketHandler = std::function<void(QWebSocket *)>; // owns the socket from then on

    explicit Service(const QString &stateFolder, QObject *parent = nullptr);
    ~Service() override;

    // 0 takes any free port. Loopback only. Throws an Error when the port is taken.
    void listen(quint16 port = 0);
    quint16 port() const { return m_server.serverPort(); }
    QString origin() const { return QString("http://127.0.0.1:%1").arg(port()); }

    // A path is matched by its segments: "*" takes one, which the handler finds decoded in `arguments`, and a final
    // "**" takes the rest. The path declared first wins.
    void on(const QByteArray &method, const QString &path, Handler handler, Access access = Access::signedIn);
    void onSocket(const QString &path, SocketHandler handler);

    void inject(const QString &path, Fault fault);
    void clearFaults() { m_faults.clear(); }

    // What arrived, oldest first: tests look at headers and bodies as the peer saw them.
    const QList<Request> &received() const { return m_received; }
    void forgetRequests() { m_remembers = false; } // for a service that runs for days

    State &state() { return m_state; }
    const State &state() const { return m_state; }

private:
    struct Route {
        QByteArray method;
        QStringList path;
        Handler handler;
        Access access;
    };

    struct Connection; // a socket, and what has arrived of its next request

    void read(Connection &connection);
    void answer(QTcpSocket *socket, Request request);
    Response answer(Request &request) const;
    std::optional<Fault> takeFault(const QString &path);

    QTcpServer m_server;
    QWebSocketServer m_webSockets{{}, QWebSocketServer::NonSecureMode}; // takes connections from m_server
    State m_state;
    QList<Route> m_routes;
    QMap<QString, SocketHandler> m_sockets;
    QList<std::pair<QStringList, Fault>> m_faults;
    QList<Request> m_received;
    bool m_remembers = true;
};

// The API of the product, with sample content and the sample account.
void addAllPaths(Service &service);

} // namespace tindrel::service
