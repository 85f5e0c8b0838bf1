/*
 * Describes a series as its author, its short form and a list of entries, each a video, a photo or
 * a photo collection. Every kind has a wrapper struct of its own, and the variant of the three
 * goes through BareUnion in both directions, which keeps reading and writing to the same form.
 * Global is the full series, while Create carries the data for a new one, without author, id or
 * dates.
 */
#pragma once

#include "records/photo.h"
#include "records/video.h"

namespace tindrel
{

struct SeriesVideo {
    static constexpr auto caseName = "video";
    Video::Global video;
    bool operator==(const SeriesVideo &) const = default;
};
BOOST_DESCRIBE_STRUCT(SeriesVideo, (), (video))

struct SeriesPhoto {
    static constexpr auto caseName = "photo";
    Photo::Global photo;
    bool operator==(const SeriesPhoto &) const = default;
};
BOOST_DESCRIBE_STRUCT(SeriesPhoto, (), (photo))

struct SeriesPhotoCollection {
    static constexpr auto caseName = "photoCollection";
    Photo::Collection photoCollection;
    bool operator==(const SeriesPhotoCollection &) const = default;
};
BOOST_DESCRIBE_STRUCT(SeriesPhotoCollection, (), (photoCollection))

using SeriesMediaPayload = std::variant<SeriesVideo, SeriesPhoto, SeriesPhotoCollection>;

// This has to stand before the first use that would instantiate the general Codec for the variant,
// such as coding a SeriesMedia.
template <>
struct Codec<SeriesMediaPayload> {
    static SeriesMediaPayload read(const QJsonValue &json, DateForm dates)
    {
        return BareUnion<SeriesMediaPayload>::read(json, dates, "Unabled to decode enum.");
    }
    static QJsonValue write(const SeriesMediaPayload &value, DateForm dates)
    {
        return BareUnion<SeriesMediaPayload>::write(value, dates);
    }
};

struct SeriesMediaMeta {
    std::optional<qint64> season;
    std::optional<qint64> episode;
    bool operator==(const SeriesMediaMeta &) const = default;
};
BOOST_DESCRIBE_STRUCT(SeriesMediaMeta, (), (season, episode))

// One entry of a series.
struct SeriesMedia {
    std::optional<SeriesMediaMeta> meta;
    SeriesMediaPayload payload;
    bool operator==(const SeriesMedia &) const = default;
};
BOOST_DESCRIBE_STRUCT(SeriesMedia, (), (meta, payload))

namespace Series
{

struct Global {
    User::Micro user;
    // An entry that cannot be read is set aside instead of failing the whole series.
    TolerantList<SeriesMedia> media;
    // Inside this namespace the plain name means Series::Micro, not the User::Micro of the author.
    Micro micro;
    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (), (user, media, micro))

struct Create {
    QString title;
    SeriesThumbnail thumbnail;
    QList<SeriesMedia> media;
    std::optional<QString> subtitle;
    std::optional<QString> description;
    bool operator==(const Create &) const = default;
};
BOOST_DESCRIBE_STRUCT(Create, (), (title, thumbnail, media, subtitle, description))

} // namespace Series
} // namespace tindrel
