#pragma once

#include "records/open_text.h"

namespace tindrel
{

// The kind of a reported item.
struct ReportSchema {
    QString rawValue;
    bool operator==(const ReportSchema &) const = default;
};

// What the report form shows of an item.
struct ReportMetadata {
    std::optional<QString> title;
    std::optional<QString> imageURLString;
    std::optional<QString> creatorName;
    std::optional<QDateTime> date;
    bool operator==(const ReportMetadata &) const = default;
};

// What a record hands to the report form: its `reportable()`.
struct Reportable {
    ReportSchema schema;
    ReportMetadata metadata;
    std::optional<QUuid> modelID;
    bool operator==(const Reportable &) const = default;
};

// In the order in which the form offers them.
enum class ReportCategory {
    personalPreference,
    nsfw,
    harassment,
    violence,
    illegalSubstance,
    offensive,
    misinformation,
    infringement,
    spam,
    other
};
BOOST_DESCRIBE_ENUM(ReportCategory, personalPreference, nsfw, harassment, violence, illegalSubstance,
                    offensive, misinformation, infringement, spam, other)

QString titleOf(ReportCategory category);

namespace Report
{

struct Put {
    ReportCategory category = ReportCategory::personalPreference;
    QString additionalInformation;
    ReportSchema schema;
    QUuid modelID;
    bool operator==(const Put &) const = default;
};
BOOST_DESCRIBE_STRUCT(Put, (), (category, additionalInformation, schema, modelID))

} // namespace Report
} // namespace tindrel
