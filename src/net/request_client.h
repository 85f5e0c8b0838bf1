#pragma once

#include "core/background.h"
#include "core/task.h"
#include "net/request.h"
#include "net/request_error.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <functional>

namespace tindrel
{

// Every call of the service's API passes here, and ends exactly once: with a value or with a thrown Error.
//
//   const auto terms = co_await client.request<ComplianceResponse>(Request::get("/v1/compliance/terms"));
//   co_await client.send(Request::put("/v1/message/{id}/view", {idText(id)}));
//
// Any status of 2xx is success, everything else a RequestError. Nothing is shown to the user here. What
// changes something leaves once: when its answer is lost, the error says that the outcome is unknown. What
// only asks is asked again.
class RequestClient : public QObject
{
    Q_OBJECT

public:
    // A call is given up after this time without any progress, however long it takes in all. Its request may
    // ask for more.
    explicit RequestClient(QUrl origin, std::chrono::milliseconds patience = std::chrono::minutes(1),
                           QObject *parent = nullptr);
    ~RequestClient() override;

    // The bearer token of the open session; read when a request leaves. Empty without a session.
    void setToken(const QString &token) { m_token = token; }
    const QString &token() const { return m_token; }

    // Gets a new token, or throws. When the service refuses the old one, the calls that carried it wait for
    // this and leave once more.
    using Renewal = std::function<QCoro::Task<>()>;
    void setRenewal(Renewal renewal) { m_renewal = std::move(renewal); }

    template <typename T>
    QCoro::Task<T> request(Request request);

    QCoro::Task<> send(Request request);

    // The session is over: its calls end as Cancelled, also those already answered, and its cookies are gone.
    void endSession();

signals:
    void answered(); // also by a refusal: there is a way to the service

private:
    struct Answer {
        int status;
        QByteArray body;
        quint64 session;
        QUrl elsewhere; // where the service sends the call instead
    };

    QCoro::Task<Answer> exchange(Request request);
    QCoro::Task<Answer> deliver(Request request); // gives refusals too
    QCoro::Task<Answer> transmit(Request request, QNetworkRequest prepared, bool isRepeated = false);
    QNetworkRequest prepare(const Request &request) const;
    void requireSession(quint64 session) const; // throws Cancelled in a later one

    static constexpr qsizetype quickToRead = 64 * 1024;

    QUrl m_origin;
    std::chrono::milliseconds m_patience;
    QString m_token;
    Renewal m_renewal;
    QNetworkAccessManager m_manager;
    QList<QNetworkReply *> m_running;
    quint64 m_session = 0;
};

template <typename T>
QCoro::Task<T> RequestClient::request(Request request)
{
    const Answer answer = co_await exchange(std::move(request));
    try {
        if (answer.body.size() <= quickToRead)
            co_return fromJson<T>(answer.body);
        auto reading = inBackground([text = answer.body] { return fromJson<T>(text); });
        T value = co_await alive(this, std::move(reading));
        requireSession(answer.session);
        co_return value;
    } catch (const CodingError &error) {
        throw RequestError::unreadable(answer.status, error);
    }
}

} // namespace tindrel
