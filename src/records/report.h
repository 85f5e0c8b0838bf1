#pragma once

#include "records/open_text.h"

namespace tindrel
{

// The kind of a reported item.
struct ReportSchema {
    QString rawValue;
    bool operator==(const ReportSchema &) const = default;

    static const ReportSchema user;
};
inline const ReportSchema ReportSchema::user{"user"};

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

struct Report {
    bool operator==(const Report &) const = default;

    struct Global {
        bool operator==(const Global &) const = default;
    };

    struct Put {
        ReportCategory category = ReportCategory::personalPreference;
        QString additionalInformation;
        ReportSchema schema;
        QUuid modelID;
        bool operator==(const Put &) const = default;
    };
};
BOOST_DESCRIBE_STRUCT(Report::Put, (), (category, additionalInformation, schema, modelID))

// Nothing is in them, so any value is one.
template <typename T>
struct EmptyCodec {
    static T read(const QJsonValue &, DateForm) { return {}; }
    static QJsonValue write(const T &, DateForm) { return QJsonObject(); }
};
template <>
struct Codec<Report> : EmptyCodec<Report> {
};
template <>
struct Codec<Report::Global> : EmptyCodec<Report::Global> {
};

} // namespace tindrel
