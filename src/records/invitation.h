#pragma once

#include "core/record.h"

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

template <>
struct Codec<InvitationType> {
    static InvitationType read(const QJsonValue &json, DateForm dates)
    {
        return {Codec<QString>::read(json, dates)};
    }
    static QJsonValue write(const InvitationType &type, DateForm) { return type.rawValue; }
};

} // namespace tindrel
