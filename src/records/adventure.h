#pragma once

#include "records/report.h"

namespace tindrel::Adventure
{

// The names that a story is made from.
struct Create {
    QList<QString> attendeeNames;
    QList<QString> locationNames;
    bool operator==(const Create &) const = default;
};
BOOST_DESCRIBE_STRUCT(Create, (), (attendeeNames, locationNames))

struct Global {
    std::optional<QUuid> id;
    Create create;
    QString story;
    std::optional<QDateTime> createdDate;
    bool operator==(const Global &) const = default;

    Reportable reportable() const { return {{"ai_adventure"}, {"Adventure", {}, {}, createdDate}, id}; }
};
BOOST_DESCRIBE_STRUCT(Global, (), (id, create, story, createdDate))

} // namespace tindrel::Adventure
