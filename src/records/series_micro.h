/*
 * Holds the short form of a series, with its thumbnail as either an image address or an emoji. It
 * is kept apart from series.h because a video may name its series: video.h includes this header
 * and series.h includes video.h, so including either of them here would close a circle.
 */
#pragma once

#include "records/bare_union.h"

namespace tindrel
{

struct SeriesImage {
    static constexpr auto caseName = "image";
    QString address;
    bool operator==(const SeriesImage &) const = default;
};
BOOST_DESCRIBE_STRUCT(SeriesImage, (), (address))

struct SeriesEmoji {
    static constexpr auto caseName = "emoji";
    QString text;
    bool operator==(const SeriesEmoji &) const = default;
};
BOOST_DESCRIBE_STRUCT(SeriesEmoji, (), (text))

using SeriesThumbnail = std::variant<SeriesImage, SeriesEmoji>;

template <>
struct Codec<SeriesThumbnail> {
    static SeriesThumbnail read(const QJsonValue &json, DateForm dates)
    {
        return BareUnion<SeriesThumbnail>::read(json, dates, "Unabled to decode enum.");
    }
    static QJsonValue write(const SeriesThumbnail &value, DateForm dates)
    {
        return BareUnion<SeriesThumbnail>::write(value, dates);
    }
};

namespace Series
{

struct Micro {
    QString title;
    // A variant holds its first alternative by default, so a Micro that is not filled in has an
    // image with an empty address.
    SeriesThumbnail thumbnail;
    std::optional<QUuid> id;
    std::optional<QDateTime> createdDate;
    std::optional<QDateTime> updatedDate;
    std::optional<QString> subtitle;
    std::optional<QString> description;
    bool operator==(const Micro &) const = default;
};
BOOST_DESCRIBE_STRUCT(Micro, (), (title, thumbnail, id, createdDate, updatedDate, subtitle, description))

} // namespace Series
} // namespace tindrel
