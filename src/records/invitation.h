#pragma once

#include "records/open_text.h"

namespace tindrel
{

namespace Invitation
{

struct ToUser {
    static constexpr auto caseName = "user";
    QUuid _0;
    bool operator==(const ToUser &) const = default;
};
BOOST_DESCRIBE_STRUCT(ToUser, (), (_0))

struct ToEmail {
    static constexpr auto caseName = "email";
    QString _0;
    bool operator==(const ToEmail &) const = default;
};
BOOST_DESCRIBE_STRUCT(ToEmail, (), (_0))

// Whom an invitation reaches.
using Outreach = std::variant<ToUser, ToEmail>;

} // namespace Invitation

// An open set: any text is a kind of invitation.
struct InvitationType {
    QString rawValue;
    bool operator==(const InvitationType &) const = default;

    static InvitationType invitation() { return {"invitation"}; }
};

} // namespace tindrel
