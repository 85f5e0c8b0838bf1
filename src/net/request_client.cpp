#include "net/request_client.h"

#include "net/log.h"

#include <QCoreApplication>
#include <QCoroNetworkReply>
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
    if (request.token == Request::Token::needed && !authorized)
        throw NotSignedIn();

    QNetworkRequest prepared(request.address(m_origin));
    prepared.setRawHeader("Binary-Version", QCoreApplication::applicationVersion().toUtf8());
    prepared.setRawHeader("Operating-System", operatingSystem());
    prepared.setRawHeader("Content-Type", "application/json");
    for (const auto &[name, value] : request.headers)
        prepared.setRawHeader(name, value);
    if (authorized)
        prepared.setRawHeader("Authorization", "Bearer " + m_token.toUtf8());

    // What is sent to the service stays with it.
    const bool secret = prepared.hasRawHeader("Authorization") || request.body;
    prepared.setAttribute(QNetworkRequest::RedirectPolicyAttribute,
                          secret ? QNetworkRequest::SameOriginRedirectPolicy
                                 : QNetworkRequest::NoLessSafeRedirectPolicy);
    prepared.setTransferTimeout(int(request.patience.value_or(m_patience).count()));
    return prepared;
}

QCoro::Task<RequestClient::Answer> RequestClient::exchange(Request request)
{
    const QNetworkRequest prepared = prepare(request);
    const quint64 session = m_session;
    const QPointer<RequestClient> self(this);
    const QString call =
        QString("%1 %2%3").arg(QString::fromLatin1(request.method), m_origin.authority(), request.path);
    qCDebug(lcNetwork).noquote() << "dataTasking" << call;

    QNetworkReply *reply =
        m_manager.sendCustomRequest(prepared, request.method, request.body.value_or(QByteArray()));
    m_running.append(reply);
    co_await reply;
    // One that is aborted before it has started ends a second time.
    disconnect(reply, &QNetworkReply::finished, nullptr, nullptr);
    reply->deleteLater();
    if (!self)
        throw Cancelled();
    m_running.removeOne(reply);
    requireSession(session);

    const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    const QNetworkReply::NetworkError error = reply->error();
    if (status / 100 == 2 && error == QNetworkReply::NoError)
        co_return Answer{status, reply->readAll(), session};

    qCWarning(lcNetwork).noquote() << "DataTask Data Error:" << call << "status" << status << error;
    if (status == 0 || status / 100 == 2 || status / 100 == 3)
        throw RequestError::unanswered(error);
    throw RequestError::refused(status);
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
