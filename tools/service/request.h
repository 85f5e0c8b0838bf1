#pragma once

#include "core/record.h"

#include <QUrlQuery>

namespace tindrel::service
{

struct Request {
    QByteArray method;
    QString path;          // decoded, without the query
    QStringList arguments; // the segments that the route's "*" took
    QUrlQuery query;
    QMap<QByteArray, QByteArray> headers; // names in lower case
    QByteArray body;
    QString account; // id of the signed-in account; empty without a valid token

    // Throws a CodingError, which the service answers with 400 and the reason.
    template <typename T>
    T read() const
    {
        return fromJson<T>(body);
    }
};

// The number, from 0 on, that a part of a path or a query is. Throws an Error for anything else.
int numberFrom(const QString &text);

struct Response {
    int status = 200;
    QByteArray body;
    QByteArray type = "application/json";
    QList<std::pair<QByteArray, QByteArray>> headers = {};

    static Response refuse(int status, const QString &reason);

    // A file, or the part of it that the request's "Range" asks for.
    static Response file(const Request &request, const QByteArray &bytes, const QByteArray &type);

    template <typename T>
    static Response json(const T &value)
    {
        return {200, toJson(value)};
    }
};

} // namespace tindrel::service
