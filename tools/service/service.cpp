#include "service/service.h"

#include "core/web_address.h"
#include "service/accounts.h"

#include <QCryptographicHash>
#include <QTcpSocket>
#include <QTimer>
#include <boost/beast/http/parser.hpp>
#include <boost/beast/http/string_body.hpp>

namespace tindrel::service
{

namespace http = boost::beast::http;

constexpr qint64 largestHead = 1 << 16; // of a request
constexpr quint64 largestBody = 1 << 30;

struct Service::Connection {
    QTcpSocket *socket;
    std::optional<http::request_parser<http::string_body>> parser; // once there is a whole head
};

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

static QByteArray bytesOf(boost::beast::string_view text)
{
    return QByteArray(text.data(), qsizetype(text.size()));
}

static Request requestOf(const http::request<http::string_body> &message)
{
    const QUrl address = QUrl::fromEncoded(bytesOf(message.target()));
    Request request{.method = bytesOf(message.method_string()),
                    .path = address.path(QUrl::FullyEncoded),
                    .query = QUrlQuery(address),
                    .body = bytesOf(message.body())};
    for (const auto &field : message) {
        QByteArray &value = request.headers[bytesOf(field.name_string()).toLower()];
        value += (value.isEmpty() ? "" : ", ") + bytesOf(field.value());
    }
    return request;
}

Service::Service(const QString &stateFolder, QObject *parent) : QObject(parent), m_state(stateFolder)
{
    connect(&m_server, &QTcpServer::newConnection, this, [this] {
        while (QTcpSocket *socket = m_server.nextPendingConnection()) {
            connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
            connect(socket, &QTcpSocket::readyRead, this,
                    [this, connection = std::make_shared<Connection>(socket)] { read(*connection); });
        }
    });
    connect(&m_webSockets, &QWebSocketServer::newConnection, this, [this] {
        QWebSocket *socket = m_webSockets.nextPendingConnection();
        socket->setParent(this);
        connect(socket, &QWebSocket::disconnected, socket, &QObject::deleteLater);
        const SocketHandler handler = m_sockets.value(socket->requestUrl().path());
        if (handler && isForThisMachine(socket->requestUrl()))
            handler(socket);
        else
            socket->close(QWebSocketProtocol::CloseCodePolicyViolated);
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
    if (!m_server.listen(QHostAddress::LocalHost, port))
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

static void send(QTcpSocket &socket, const Response &response, bool isCutOff)
{
    QByteArray text = "HTTP/1.1 " + QByteArray::number(response.status) +
                      " Answer\r\nContent-Type: " + response.type +
                      "\r\nContent-Length: " + QByteArray::number(response.body.size()) + "\r\n";
    for (const auto &[name, value] : response.headers)
        text += name + ": " + value + "\r\n";
    text += "\r\n" + response.body;
    socket.write(isCutOff ? text.chopped(std::max<qsizetype>(1, response.body.size() / 2)) : text);
    if (isCutOff)
        socket.disconnectFromHost();
}

void Service::read(Connection &connection)
{
    auto &[socket, parser] = connection;
    while (socket->bytesAvailable() > 0) {
        if (!parser) {
            parser.emplace();
            parser->header_limit(largestHead);
            parser->body_limit(largestBody);
        }
        const bool isHead = !parser->is_header_done();
        const QByteArray text = socket->peek(largestHead);
        boost::system::error_code error;
        const size_t taken = parser->put(boost::asio::buffer(text.data(), size_t(text.size())), error);
        if (error == http::error::need_more && text.size() < largestHead) {
            if (isHead)
                parser.reset(); // what there is of it stays in the socket, and is read again
            return;
        }
        if (error) {
            socket->disconnect(this);
            send(*socket, Response::refuse(400, QString::fromStdString(error.message())), false);
            socket->disconnectFromHost();
            return;
        }
        const auto &message = parser->get();
        if (isHead && boost::beast::iequals(message[http::field::upgrade], "websocket")) {
            socket->disconnect();
            m_webSockets.handleConnection(socket); // which reads the head itself
            return;
        }
        socket->skip(qint64(taken));
        if (isHead && boost::beast::iequals(message[http::field::expect], "100-continue"))
            socket->write("HTTP/1.1 100 Continue\r\n\r\n");
        if (parser->is_done()) {
            answer(socket, requestOf(message));
            parser.reset();
        }
    }
}

void Service::answer(QTcpSocket *socket, Request request)
{
    request.account = accountOf(m_state, request.headers.value("authorization"));
    const auto fault = takeFault(request.path);
    const Response response =
        fault && fault->status ? Response::refuse(*fault->status, "Refused") : answer(request);
    if (m_remembers)
        m_received.append(request);
    const bool isCutOff = fault && fault->cutOff;
    if (fault && fault->delay.count() > 0)
        QTimer::singleShot(fault->delay, socket, [=] { send(*socket, response, isCutOff); });
    else
        send(*socket, response, isCutOff);
}

} // namespace tindrel::service
