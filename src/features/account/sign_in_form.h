#pragma once

#include "services/route.h"

namespace tindrel
{

// What is typed into the screens of signing in, and when each may be sent.
struct SignInForm {
    QString email;
    QString username;
    QString name;
    QString password;
    QString code;
    bool accepted = false; // terms of service and privacy policy
    bool usernameIsTaken = false;

    bool hasEmail() const { return email.contains('@') && email.contains('.'); }
    bool hasPassword() const;
    bool hasCode() const;
    bool isComplete(AuthScreen screen) const;

    bool operator==(const SignInForm &) const = default;
};

} // namespace tindrel
