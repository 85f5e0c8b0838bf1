#include "service/service.h"

#include "core/web_address.h"
#include "service/accounts.h"

#include <QCryptographicHash>
#include <QHttpServerResponder>
#include <QPointer>
#include <QTcpSocket>
#include <QTimer>

namespace tindrel::service
{

int numberFrom(const QString &text)
{
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    if (!isNumber || number < 0)
        throw Error(QString("\"%1\" is no number from 0 on").arg(text));
    return number;
}

Response Response::refuse(int status, const QString &reason)
{
    return {status, jsonText(QJsonObject{{"error", true}, {"reason", reason}})};
}

// Where "bytes=START-" begins. Whoever asks for a part in other words gets the whole file.
static qint64 startOf(const QByteArray &range)
{
    const QByteArray unit = "bytes=";
    const bool isOpen = range.startsWith(unit) && range.endsWith('-');
    return isOpen ? std::max(0LL, range.mid(unit.size()).chopped(1).toLongLong()) : 0;
}

Response Response::file(const Request &request, const QByteArray &bytes, const QByteArray &type)
{
    const QByteArray mark = '"' + QCryptographicHash::hash(bytes, QCryptographicHash::Sha256).toHex() + '"';
    const qint64 start = startOf(request.headers.value("range"));
    if (start == 0 || request.headers.value("if-range", mark) != mark)
        return {200, bytes, type, {{"ETag", mark}}};
    if (start >= bytes.size())
        return refuse(416, "Nothing is left of this file");
    const QByteArray part =
        QString("bytes %1-%2/%3").arg(start).arg(bytes.size() - 1).arg(bytes.size()).toUtf8();
    return {206, bytes.mid(start), type, {{"ETag", mark}, {"Content-Range", part}}};
}

// Segments are split before they are decoded: an encoded slash belongs to its segment.
static QStringList segmentsOf(const QString &encodedPath)
{
    QStringList segments;
    for (const QString &segment : encodedPath.split('/', Qt::SkipEmptyParts))
        segments.append(QUrl::fromPercentEncoding(segment.toUtf8()));
    return segments;
}

static std::optional<QStringList> match(const QStringList &pattern, const QStringList &segments)
{
    QStringList taken;
    for (qsizetype i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == "**")
            return taken + QStringList{segments.mid(i).join('/')};
        if (i >= segments.size() || (pattern[i] != "*" && pattern[i] != segments[i]))
            return std::nullopt;
        if (pattern[i] == "*")
            taken.append(segments[i]);
    }
    return pattern.size() == segments.size() ? std::optional(taken) : std::nullopt;
}

// A web page elsewhere may have a name that leads to this machine: by that its requests are known.
static bool isForThisMachine(const QUrl &address)
{
    return isLoopback(address) || address.host().endsWith(".localhost");
}

static QByteArray nameOf(QHttpServerRequest::Method method)
{
    switch (method) {
    case QHttpServerRequest::Method::Get:
        return "GET";
    case QHttpServerRequest::Method::Put:
        return "PUT";
    case QHttpServerRequest::Method::Delete:
        return "DELETE";
    case QHttpServerRequest::Method::Post:
        return "POST";
    case QHttpServerRequest::Method::Head:
        return "HEAD";
    case QHttpServerRequest::Method::Patch:
        return "PATCH";
    default:
        return "OTHER";
    }
}

static Request readRequest(const QHttpServerRequest &request)
{
    Request read;
    read.method = nameOf(request.method());
    read.path = request.url().path();
    read.query = request.query();
    read.body = request.body();
    for (const auto &[name, value] : request.headers())
        read.headers.insert(name.toLower(), value);
    return read;
}

Service::Service(const QString &stateFolder, QObject *parent) : QObject(parent), m_state(stateFolder)
{
    m_server.setMissingHandler([this](const QHttpServerRequest &request, QHttpServerResponder &&responder) {
        handle(request, std::move(responder));
    });
    connect(&m_server, &QHttpServer::newWebSocketConnection, this, [this] {
        while (m_server.hasPendingWebSocketConnections()) {
            QWebSocket *socket = m_server.nextPendingWebSocketConnection().release();
            socket->setParent(this);
            connect(socket, &QWebSocket::disconnected, socket, &QObject::deleteLater);
            const SocketHandler handler = m_sockets.value(socket->requestUrl().path());
            if (handler && isForThisMachine(socket->requestUrl()))
                handler(socket);
            else // the server takes "/v1/game%0A" for "/v1/game"
                socket->close(QWebSocketProtocol::CloseCodePolicyViolated);
        }
    });
}

Service::~Service() = default;

void readFrames(QWebSocket *socket, std::function<void(const QByteArray &)> read)
{
    QObject::connect(socket, &QWebSocket::binaryMessageReceived, socket,
                     [socket, read = std::move(read)](const QByteArray &frame) {
                         try {
                             read(frame);
                         } catch (const std::exception &) {
                             socket->close(QWebSocketProtocol::CloseCodeWrongDatatype);
                         }
                     });
}

void Service::listen(quint16 port)
{
    m_port = m_server.listen(QHostAddress::LocalHost, port);
    if (m_port == 0)
        throw Error(
            QString("Port %1 on this machine is taken: stop what uses it, or name another.").arg(port));
}

void Service::on(const QByteArray &method, const QString &path, Handler handler, Access access)
{
    m_routes.append({method, path.split('/', Qt::SkipEmptyParts), std::move(handler), access});
}

void Service::onSocket(const QString &path, SocketHandler handler)
{
    m_sockets.insert(path, std::move(handler));
    m_server.route(path, [](QHttpServerResponder &&) {}); // without a route there is no upgrade
}

void Service::inject(const QString &path, Fault fault)
{
    m_faults.append({path.split('/', Qt::SkipEmptyParts), fault});
}

std::optional<Fault> Service::takeFault(const QString &path)
{
    for (auto &[pattern, fault] : m_faults) {
        if (fault.times == 0 || !match(pattern, segmentsOf(path)))
            continue;
        if (fault.times > 0)
            --fault.times;
        return fault;
    }
    return std::nullopt;
}

Response Service::answer(Request &request) const
{
    if (!isForThisMachine(QUrl("http://" + QString::fromLatin1(request.headers.value("host")))))
        return Response::refuse(421, "This service has another name");
    const QStringList segments = segmentsOf(request.path);
    for (const Route &route : m_routes) {
        const auto arguments = match(route.path, segments);
        if (route.method != request.method || !arguments)
            continue;
        if (route.access == Access::signedIn && request.account.isEmpty())
            return Response::refuse(401, "Unauthorized");
        request.arguments = *arguments;
        try {
            return route.handler(request);
        } catch (const std::exception &error) {
            return Response::refuse(400, QString::fromUtf8(error.what()));
        }
    }
    qInfo("404 %s %s: no such path", request.method.constData(), qPrintable(request.path));
    return Response::refuse(404, "Not Found");
}

static QByteArray wireForm(const Response &response)
{
    QByteArray text = "HTTP/1.1 " + QByteArray::number(response.status) +
                      " Answer\r\nContent-Type: " + response.type +
                      "\r\nContent-Length: " + QByteArray::number(response.body.size()) + "\r\n";
    for (const auto &[name, value] : response.headers)
        text += name + ": " + value + "\r\n";
    return text + "\r\n" + response.body;
}

void Service::handle(const QHttpServerRequest &httpRequest, QHttpServerResponder &&httpResponder)
{
    Request request = readRequest(httpRequest);
    request.path = httpRequest.url().path(QUrl::FullyEncoded);
    request.account = accountOf(m_state, request.headers.value("authorization"));
    const auto fault = takeFault(request.path);
    const Response response =
        fault && fault->status ? Response::refuse(*fault->status, "Refused") : answer(request);
    if (m_remembers)
        m_received.append(request);

    // The client may be gone by the time of a late answer: its socket tells.
    const auto responder = std::make_shared<QHttpServerResponder>(std::move(httpResponder));
    const QPointer<QTcpSocket> socket = responder->socket();
    const auto send = [response, responder, socket, cutOff = fault && fault->cutOff] {
        if (!socket || socket->state() != QAbstractSocket::ConnectedState)
            return;
        if (cutOff) {
            const QByteArray whole = wireForm(response);
            socket->write(whole.left(whole.size() - std::max<qsizetype>(1, response.body.size() / 2)));
            socket->disconnectFromHost();
            return;
        }
        responder->writeStatusLine(QHttpServerResponder::StatusCode(response.status));
        responder->writeHeader("Content-Type", response.type);
        responder->writeHeader("Content-Length", QByteArray::number(response.body.size()));
        for (const auto &[name, value] : response.headers)
            responder->writeHeader(name, value);
        responder->writeBody(response.body);
    };
    if (fault && fault->delay.count() > 0)
        QTimer::singleShot(fault->delay, this, send);
    else
        send();
}

} // namespace tindrel::service
