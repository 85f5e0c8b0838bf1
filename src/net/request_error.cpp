#include "net/request_error.h"

#include <QJsonDocument>

namespace tindrel
{

// Why the service refused, in its own words: a short line of plain text, or nothing.
static QString reasonIn(const QByteArray &answer)
{
    constexpr int longest = 200;
    const QString reason = QJsonDocument::fromJson(answer)["reason"].toString().simplified();
    return reason.size() > longest ? reason.left(longest) + "…" : reason;
}

RequestError RequestError::refused(int status, const QByteArray &answer)
{
    const bool isForPeople = status / 100 == 4 && status != 401;
    if (const QString reason = reasonIn(answer); isForPeople && !reason.isEmpty())
        return {status, reason};
    switch (status) {
    case 400:
        return {status, QString("Bad Request")};
    case 401:
    case 403:
        return {status, Kind::invalidPassword};
    case 404:
        return {status, QString("Resource not found")};
    default:
        const bool isGateway = status == 502 || status == 504; // which lost the service's answer
        return {status,
                QString("The service could not do this (status %1). Please try again later.").arg(status),
                isGateway};
    }
}

// Whether the call ended before it could reach the service.
static bool neverArrived(QNetworkReply::NetworkError cause)
{
    switch (cause) {
    case QNetworkReply::ConnectionRefusedError:
    case QNetworkReply::HostNotFoundError:
    case QNetworkReply::SslHandshakeFailedError:
    case QNetworkReply::InsecureRedirectError:
    case QNetworkReply::TooManyRedirectsError:
        return true;
    default:
        return cause >= QNetworkReply::ProxyConnectionRefusedError &&
               cause <= QNetworkReply::UnknownProxyError;
    }
}

RequestError RequestError::unanswered(QNetworkReply::NetworkError cause, bool mayHaveActed)
{
    if (mayHaveActed && !neverArrived(cause))
        return {0,
                QString("The connection ended before the service answered. It may have done this all the "
                        "same: please look before you try again."),
                true};
    switch (cause) {
    case QNetworkReply::OperationCanceledError:
    case QNetworkReply::TimeoutError:
        return {0, QString("The service did not answer in time. Please try again.")};
    case QNetworkReply::SslHandshakeFailedError:
        return {0, QString("A secure connection to the service could not be made.")};
    case QNetworkReply::RemoteHostClosedError:
        return {0, QString("The connection ended before the whole answer was there. Please try again.")};
    case QNetworkReply::InsecureRedirectError:
    case QNetworkReply::TooManyRedirectsError:
        return {0, QString("The service sent this call somewhere else, which was not followed.")};
    default:
        return {0, QString("The service cannot be reached. Please check your connection.")};
    }
}

RequestError RequestError::unreadable(int status, const Error &cause)
{
    return {status, "The service's answer could not be read: " + cause.message()};
}

RequestError RequestError::tooLong(int status)
{
    return {status, QString("The service's answer was too long to be read.")};
}

} // namespace tindrel
