#pragma once

#include <QString>
#include <exception>

namespace tindrel
{

// What every operation of the application throws. `message()` is fit to be shown to the user.
class Error : public std::exception
{
public:
    enum class Kind {
        custom,
        noID,
        badURL,
        invalidPassword,
        invalidEmail,
        usernameUnavailable,
        siwaEmailMissing,
        siwaInvalidState,
        noUsername,
    };

    explicit Error(Kind kind);
    explicit Error(QString message);

    Kind kind() const { return m_kind; }
    const QString &message() const { return m_message; }
    const char *what() const noexcept override { return m_utf8.constData(); }

protected:
    void setMessage(const QString &message);

private:
    Kind m_kind;
    QString m_message;
    QByteArray m_utf8;
};

} // namespace tindrel
