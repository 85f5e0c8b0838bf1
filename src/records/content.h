/*
 * Defines the kinds of content, the reasons for a report, and the two requests built from them.
 * Both requests name their target by kind and id together.
 */
#pragma once

// Requests that point at one content item.

#include "core/record.h"

namespace tindrel
{

enum class ContentType { video, photo, comment, appreciation, photoCollection, series };
BOOST_DESCRIBE_ENUM(ContentType, video, photo, comment, appreciation, photoCollection, series)

QString titleOf(ContentType type);

enum class ReportReason { personalPreference, inappropriate, spam, other };
BOOST_DESCRIBE_ENUM(ReportReason, personalPreference, inappropriate, spam, other)
constexpr bool codesAsObject(ReportReason)
{
    // The overload is picked by the type of the argument, and its value is never looked at, so the
    // answer is the same for each reason and is available at compile time.
    return true;
}

QString titleOf(ReportReason reason);
QString subtitleOf(ReportReason reason);

struct DeleteContentRequest {
    ContentType contentType = ContentType::video;
    QUuid id;
    bool operator==(const DeleteContentRequest &) const = default;
};
BOOST_DESCRIBE_STRUCT(DeleteContentRequest, (), (contentType, id))

struct ReportContentRequest {
    ContentType contentType = ContentType::video;
    // Null until it is set, while the kind already starts as video, so a default-made request
    // points at no real item.
    QUuid contentID;
    ReportReason reportReason = ReportReason::other;
    QString message;
    bool operator==(const ReportContentRequest &) const = default;
};
BOOST_DESCRIBE_STRUCT(ReportContentRequest, (), (contentType, contentID, reportReason, message))

} // namespace tindrel
