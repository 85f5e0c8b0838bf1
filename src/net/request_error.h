#pragma once

#include "core/error.h"

#include <QNetworkReply>

namespace tindrel
{

// A call that did not succeed: refused with a status, or ended without an answer.
class RequestError : public Error
{
public:
    static RequestError refused(int status);
    static RequestError unanswered(QNetworkReply::NetworkError cause);
    static RequestError unreadable(int status, const Error &cause);

    int status() const { return m_status; } // 0 without an answer
    bool isUnauthorized() const { return m_status == 401 || m_status == 403; }
    bool isUnanswered() const { return m_status == 0; }

private:
    template <typename Reason>
    RequestError(int status, const Reason &reason) : Error(reason)
                                                   , m_status(status)
    {
    }

    int m_status;
};

// No session is open, and the call makes no sense without one.
class NotSignedIn : public Error
{
public:
    NotSignedIn() : Error("Please sign in first.") {}
};

} // namespace tindrel
