#pragma once

#include "records/report.h"

namespace tindrel::User
{

// The short reference by which everything published names its author.
struct Micro {
    std::optional<QUuid> id;
    std::optional<QString> username;
    std::optional<QString> profilePicURL;
    std::optional<QString> name;
    std::optional<QString> websiteURL;
    bool operator==(const Micro &) const = default;

    Reportable reportable() const { return {ReportSchema::user, {name, profilePicURL, name, {}}, id}; }
};
BOOST_DESCRIBE_STRUCT(Micro, (), (id, username, profilePicURL, name, websiteURL))

} // namespace tindrel::User
