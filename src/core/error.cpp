/*
 * Gives errors their text, either fixed by kind or supplied by the thrower. The text is kept
 * twice, as QString for message() and as UTF-8 for what(), which returns a pointer and so needs
 * bytes that live as long as the error.
 */
#include "core/error.h"

#include "core/endpoints.h"

namespace tindrel
{

static QString fixedMessage(Error::Kind kind)
{
    // Without a default case, compilers can warn when a new kind has no text. The return after the
    // switch serves values outside the enumeration.
    switch (kind) {
    case Error::Kind::custom:
        return {};
    case Error::Kind::noID:
        return "No ID was found.";
    case Error::Kind::badURL:
        return "URL could not be parsed.";
    case Error::Kind::invalidPassword:
        return "Invalid Password";
    case Error::Kind::invalidEmail:
        return "Invalid Email";
    case Error::Kind::usernameUnavailable:
        return "Username Unavailable";
    case Error::Kind::siwaEmailMissing:
        return QString(
                   "The email is missing from Apple Identity Token. Revoke access for this application on "
                   "%1 and try again.")
            .arg(Endpoints::appleAccounts);
    case Error::Kind::siwaInvalidState:
        return "Invalid state for Sign in With Apple.";
    case Error::Kind::noUsername:
        return "Please set up a username.";
    }
    return {};
}

Error::Error(Kind kind) : m_kind(kind), m_message(fixedMessage(kind)), m_utf8(m_message.toUtf8()) {}

// The parameter has been moved from by the time the bytes are made, so they come from m_message,
// which is declared and initialised before m_utf8.
Error::Error(QString message)
    : m_kind(Kind::custom)
    , m_message(std::move(message))
    , m_utf8(m_message.toUtf8())
{
}

// Changes both forms together and leaves the kind. A pointer obtained from what() earlier must not
// be used afterwards.
void Error::setMessage(const QString &message)
{
    m_message = message;
    m_utf8 = message.toUtf8();
}

} // namespace tindrel
