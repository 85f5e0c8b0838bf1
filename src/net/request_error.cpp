#include "net/request_error.h"

namespace tindrel
{

RequestError RequestError::refused(int status)
{
    switch (status) {
    case 400:
        return {status, QString("Bad Request")};
    case 401:
    case 403:
        return {status, Kind::invalidPassword};
    case 404:
        return {status, QString("Resource not found")};
    default:
        return {status,
                QString("The service could not do this (status %1). Please try again later.").arg(status)};
    }
}

RequestError RequestError::unanswered(QNetworkReply::NetworkError cause)
{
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

} // namespace tindrel
