/*
 * Holds a piece of editorial content as plain data, with its field list described for reflection.
 */
#pragma once

#include "core/record.h"

namespace tindrel
{

// Editorial content among the pictures and videos of a feed.
struct Announcement {
    enum class Mode { announcement, article, guide };
    BOOST_DESCRIBE_NESTED_ENUM(Mode, announcement, article, guide)

    std::optional<QUuid> id;
    QString title;
    QString subtitle;
    std::optional<QString> markdown;
    std::optional<QDateTime> createdDate;
    QString imageURL;
    std::optional<QString> linkURL;
    Mode mode = Mode::announcement;
    bool published = false;
    bool operator==(const Announcement &) const = default;
};
// A new field has to be added here too, or reflection passes over it; the defaulted comparison
// picks it up by itself.
BOOST_DESCRIBE_STRUCT(Announcement, (),
                      (id, title, subtitle, markdown, createdDate, imageURL, linkURL, mode, published))

QString titleOf(Announcement::Mode mode);

} // namespace tindrel
