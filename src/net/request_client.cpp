#include "net/request_client.h"

#include "net/log.h"

#include <QCoreApplication>
#include <QNetworkCookieJar>
#include <QSysInfo>
#include <QVersionNumber>

namespace tindrel
{

// The service reads the version from this form.
static QByteArray operatingSystem()
{
    const auto version = QVersionNumber::fromString(QSysInfo::productVersion());
    return QString("macOS OperatingSystemVersion(majorVersion: %1, minorVersion: %2, patchVersion: %3)")
        .arg(version.majorVersion())
        .arg(version.minorVersion())
        .arg(version.microVersion())
        .toLatin1();
}

namespace
{

constexpr qint64 longestAnswer = 64 * 1024 * 1024; // a hundred times what the service sends

// The network library sends a call again when its line breaks, although the service may have acted on it,
// unless what it sends can be read only once.
class OneWayBody : public QIODevice
{
public:
    explicit OneWayBody(QByteArray bytes) : m_bytes(std::move(bytes)) { open(ReadOnly | Unbuffered); }

    qint64 size() const override { return m_bytes.size(); }
    bool reset() override { return false; }

protected:
    qint64 readData(char *data, qint64 most) override
    {
        const qint64 count = std::min(most, m_bytes.size() - m_read);
        std::copy_n(m_bytes.constData() + m_read, count, data);
        m_read += count;
        return count;
    }
    qint64 writeData(const char *, qint64) override { return -1; }

private:
    QByteArray m_bytes;
    qint64 m_read = 0;
};

QNetworkReply *start(QNetworkAccessManager &manager, const Request &request, const QNetworkRequest &prepared)
{
    const QByteArray bytes = request.body.value_or(QByteArray());
    if (request.mayRepeat)
        return manager.sendCustomRequest(prepared, request.method, bytes);
    auto *body = new OneWayBody(bytes);
    QNetworkReply *reply = manager.sendCustomRequest(prepared, request.method, body);
    body->setParent(reply);
    return reply;
}

// Handlers of the reply's own signals may ask for it.
void abortSoon(QNetworkReply *reply)
{
    QMetaObject::invokeMethod(reply, &QNetworkReply::abort, Qt::QueuedConnection);
}

// Goes on while the reply ends: afterwards it may be gone. QCoro's own waits for the event loop since version 0.12.
struct Ended {
    QNetworkReply *reply;

    bool await_ready() const { return reply->isFinished(); }
    void await_suspend(std::coroutine_handle<> flow) const
    {
        QObject::connect(reply, &QNetworkReply::finished, reply, [flow] { flow.resume(); });
    }
    void await_resume() const {}
};

// Tells afterwards whether the answer was longer than anybody's memory should hold.
std::shared_ptr<const bool> limitSize(QNetworkReply *reply)
{
    const auto isTooLong = std::make_shared<bool>(false);
    QObject::connect(reply, &QNetworkReply::readyRead, reply, [reply, isTooLong] {
        if (reply->bytesAvailable() > longestAnswer && !std::exchange(*isTooLong, true))
            abortSoon(reply);
    });
    return isTooLong;
}

} // namespace

RequestClient::RequestClient(QUrl origin, std::chrono::milliseconds patience, QObject *parent)
    : QObject(parent)
    , m_origin(std::move(origin))
    , m_patience(patience)
{
}

RequestClient::~RequestClient()
{
    endSession();
}

QNetworkRequest RequestClient::prepare(const Request &request) const
{
    const bool authorized = request.token != Request::Token::never && !m_token.isEmpty();
    const bool isOptional =
        request.token == Request::Token::ifSignedIn || request.token == Request::Token::never;
    if (!authorized && !isOptional)
        throw NotSignedIn();

    QNetworkRequest prepared(request.address(m_origin));
    prepared.setRawHeader("Binary-Version", QCoreApplication::applicationVersion().toUtf8());
    prepared.setRawHeader("Operating-System", operatingSystem());
    prepared.setRawHeader("Content-Type", "application/json");
    for (const auto &[name, value] : request.headers)
        prepared.setRawHeader(name, value);
    if (authorized)
        prepared.setRawHeader("Authorization", "Bearer " + m_token.toUtf8());

    prepared.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    prepared.setTransferTimeout(int(request.patience.value_or(m_patience).count()));
    return prepared;
}

QCoro::Task<RequestClient::Answer> RequestClient::exchange(Request request)
{
    const quint64 session = m_session;
    const QString token = m_token;
    Answer answer = co_await alive(this, deliver(request));

    const bool carriedToken = !token.isEmpty() && request.token != Request::Token::never;
    if (answer.status == 401 && carriedToken && request.token != Request::Token::renewed && m_renewal) {
        if (token == m_token) // nobody has renewed it meanwhile
            co_await alive(this, m_renewal());
        requireSession(session);
        answer = co_await alive(this, deliver(request));
    }
    if (answer.status / 100 != 2)
        throw RequestError::refused(answer.status, answer.body);
    co_return answer;
}

static bool isSameOrigin(const QUrl &one, const QUrl &other)
{
    const auto portOf = [](const QUrl &url) { return url.port(url.scheme() == "https" ? 443 : 80); };
    return one.scheme() == other.scheme() && one.host() == other.host() && portOf(one) == portOf(other);
}

QCoro::Task<RequestClient::Answer> RequestClient::deliver(Request request)
{
    constexpr int mostRedirects = 10;
    QNetworkRequest prepared = prepare(request);
    for (int redirects = 0; redirects <= mostRedirects; ++redirects) {
        const Answer answer = co_await alive(this, transmit(request, prepared));
        if (answer.elsewhere.isEmpty())
            co_return answer;

        // What is sent to the service stays with it.
        const QUrl here = prepared.url();
        const bool isSecret = prepared.hasRawHeader("Authorization") || request.body;
        const bool isSafe =
            answer.elsewhere.scheme() == "https" || answer.elsewhere.scheme() == here.scheme();
        if (isSecret ? !isSameOrigin(here, answer.elsewhere) : !isSafe)
            throw RequestError::unanswered(QNetworkReply::InsecureRedirectError);
        prepared.setUrl(answer.elsewhere);
        if (answer.status != 307 && answer.status != 308) {
            request.method = "GET";
            request.body.reset();
            request.mayRepeat = true;
        }
    }
    throw RequestError::unanswered(QNetworkReply::TooManyRedirectsError);
}

QCoro::Task<RequestClient::Answer> RequestClient::transmit(Request request, QNetworkRequest prepared,
                                                           bool isRepeated)
{
    const quint64 session = m_session;
    const QPointer<RequestClient> self(this);
    const QString call =
        QString("%1 %2%3").arg(QString::fromLatin1(request.method), m_origin.authority(), request.path);
    qCDebug(lcNetwork).noquote() << "dataTasking" << call;

    QNetworkReply *reply = start(m_manager, request, prepared);
    const auto isTooLong = limitSize(reply);
    m_running.append(reply);
    {
        const std::stop_callback cancel(request.stop, [reply] { abortSoon(reply); });
        co_await Ended{reply};
    }
    // One that is aborted before it has started ends a second time.
    disconnect(reply, &QNetworkReply::finished, nullptr, nullptr);
    reply->deleteLater();
    if (!self)
        throw Cancelled();
    m_running.removeOne(reply);
    requireSession(session);
    if (request.stop.stop_requested())
        throw Cancelled();

    const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status != 0)
        emit answered();
    const QNetworkReply::NetworkError error = reply->error();
    const bool isWhole = status / 100 == 2 ? error == QNetworkReply::NoError : status != 0;
    if (!isWhole || status >= 400)
        qCWarning(lcNetwork).noquote() << "DataTask Data Error:" << call << "status" << status << error;
    if (*isTooLong)
        throw RequestError::tooLong(status);
    if (!isWhole && error == QNetworkReply::RemoteHostClosedError && request.mayRepeat && !isRepeated)
        co_return co_await alive(this, transmit(request, prepared, true));
    if (!isWhole)
        throw RequestError::unanswered(error, !request.mayRepeat);
    const QUrl target = reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
    const QUrl elsewhere = target.isEmpty() ? QUrl() : prepared.url().resolved(target);
    co_return Answer{status, reply->readAll(), session, elsewhere};
}

QCoro::Task<> RequestClient::send(Request request)
{
    co_await exchange(std::move(request));
}

void RequestClient::endSession()
{
    ++m_session;
    m_token.clear();
    const QList<QNetworkReply *> running = std::exchange(m_running, {});
    for (QNetworkReply *reply : running)
        reply->abort();
    m_manager.setCookieJar(new QNetworkCookieJar);
    m_manager.clearConnectionCache();
}

void RequestClient::requireSession(quint64 session) const
{
    if (session != m_session)
        throw Cancelled();
}

} // namespace tindrel
