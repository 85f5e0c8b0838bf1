#pragma once

#include "core/error.h"

#include <QNetworkReply>

namespace tindrel
{

// A call that did not succeed: refused with a status, or ended without an answer.
class RequestError : public Error
{
public:
    // `answer` may hold the service's own words for it.
    static RequestError refused(int status, const QByteArray &answer = {});
    // `mayHaveActed` of a call that changes something.
    static RequestError unanswered(QNetworkReply::NetworkError cause, bool mayHaveActed = false);
    static RequestError unreadable(int status, const Error &cause);
    static RequestError tooLong(int status);

    int status() const { return m_status; } // 0 without an answer
    bool isUnauthorized() const { return m_status == 401 || m_status == 403; }
    bool isNotFound() const { return m_status == 404; }
    bool isRefusal() const { return m_status / 100 == 4; } // nothing was done
    bool isUnanswered() const { return m_status == 0; }
    bool isOutcomeUnknown() const { return m_isOutcomeUnknown; } // the service may have done it

private:
    template <typename Reason>
    RequestError(int status, const Reason &reason, bool isOutcomeUnknown = false)
        : Error(reason)
        , m_status(status)
        , m_isOutcomeUnknown(isOutcomeUnknown)
    {
    }

    int m_status;
    bool m_isOutcomeUnknown;
};

// No session is open, and the call makes no sense without one.
class NotSignedIn : public Error
{
public:
    NotSignedIn() : Error("Please sign in first.") {}
};

} // namespace tindrel
