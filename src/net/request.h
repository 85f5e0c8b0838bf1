#pragma once

// A call of the service. What varies in a path stands in braces: it is encoded as one segment, and only its
// name reaches the log.
//
//   Request::get("/v1/auth/verify/{code}", {code}).needsToken()
//   Request::post("/v1/auth/password/code").with(AuthPasswordCodeRequest{email}).withoutToken()
//   Request::get("/v1/dream/images").query("page", "2")
//   Request::post("/v1/chat").with(question).waiting(std::chrono::minutes(5))
//   Request::post("/v1/media").with(upload).until(job.stopToken())      // ends as Cancelled then

#include "core/id.h"
#include "core/record.h"

#include <QUrlQuery>
#include <chrono>
#include <stop_token>

namespace tindrel
{

struct Request {
    enum class Token { ifSignedIn, needed, renewed, never };
    using Header = std::pair<QByteArray, QByteArray>;

    QByteArray method;
    QString path;
    QStringList segments; // for the braces in the path, in their order
    QUrlQuery parameters = {};
    std::optional<QByteArray> body = {};
    QList<Header> headers = {};
    Token token = Token::ifSignedIn;
    std::optional<std::chrono::milliseconds> patience = {}; // instead of the client's
    std::stop_token stop = {};
    bool mayRepeat = method == "GET"; // when the answer is lost: it does no harm to have it done twice

    static Request get(QString path, QStringList segments = {})
    {
        return {"GET", std::move(path), std::move(segments)};
    }
    static Request post(QString path, QStringList segments = {})
    {
        return {"POST", std::move(path), std::move(segments)};
    }
    static Request put(QString path, QStringList segments = {})
    {
        return {"PUT", std::move(path), std::move(segments)};
    }
    static Request remove(QString path, QStringList segments = {})
    {
        return {"DELETE", std::move(path), std::move(segments)};
    }

    template <typename T>
    Request with(const T &record, DateForm dates = DateForm::iso8601) const
    {
        Request request = *this;
        request.body = toJson(record, dates);
        return request;
    }
    Request query(const QString &name, const QString &value) const;
    Request header(const QByteArray &name, const QByteArray &value) const; // throws at a line break
    Request needsToken() const;
    Request renewsToken() const; // needs the old one
    Request withoutToken() const;
    Request waiting(std::chrono::milliseconds patience) const; // for an answer that takes longer
    Request until(std::stop_token stop) const;
    Request repeatable() const;

    // Throws Error::badURL when a segment is empty: the path would name something else.
    QUrl address(const QUrl &origin) const;
};

} // namespace tindrel
