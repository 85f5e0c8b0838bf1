#pragma once

#include "records/user.h"
#include "services/route.h"

namespace tindrel
{

// What is typed into the screens of signing in, and when each may be sent.
struct SignInForm {
    // What a registration asks for beside e-mail and password.
    bool asksForUsername = User::CreateData::collectsUsername;
    bool asksForFirstAndLastName = User::CreateData::collectsFirstAndLastName; // else one name

    QString email;
    QString username;
    QString name;
    QString firstName;
    QString lastName;
    QString password;
    QString code;
    bool accepted = false; // terms of service and privacy policy
    bool usernameIsTaken = false;

    QString address() const { return email.trimmed().toLower(); } // by which the service knows an account
    bool hasEmail() const { return email.contains('@') && email.contains('.'); }
    bool hasPassword() const;
    bool hasCode() const;
    bool hasUsername() const { return !asksForUsername || (!username.isEmpty() && !usernameIsTaken); }
    bool isComplete(AuthScreen screen) const;

    bool operator==(const SignInForm &) const = default;
};

} // namespace tindrel
