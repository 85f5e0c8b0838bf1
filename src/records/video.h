/*
 * Describes a video with its comments and reactions, the data for a new one, and a log of how it
 * was watched. Video::Global refers to its author and its series only by their short forms, so
 * this header needs neither user.h nor series.h, both of which include it. Create leaves out the
 * id, the creation date, the creator and the views.
 */
#pragma once

#include "records/series_micro.h"
#include "records/user_micro.h"

namespace tindrel
{

enum class AppreciationType { funny, celebrate, insane, love };
BOOST_DESCRIBE_ENUM(AppreciationType, funny, celebrate, insane, love)

QString emojiOf(AppreciationType type);

// A reaction to a moment of a video.
struct Appreciation {
    AppreciationType appreciationType = AppreciationType::love;
    double timestampSeconds = 0;
    bool operator==(const Appreciation &) const = default;
};
BOOST_DESCRIBE_STRUCT(Appreciation, (), (appreciationType, timestampSeconds))

struct Comment {
    User::Micro user;
    std::optional<double> timestampSeconds;
    QString message;
    QDateTime createdDate;
    bool operator==(const Comment &) const = default;
};
BOOST_DESCRIBE_STRUCT(Comment, (), (user, timestampSeconds, message, createdDate))

namespace Video
{

struct Global {
    std::optional<QUuid> id;
    QDateTime createdDate;
    User::Micro creator;
    QString hlsURL;
    QString thumbnailURL;
    QString initThumbnailURL;
    double durationSeconds = 0;
    qint64 views = 0;
    TolerantList<Comment> comments;
    // Both levels are tolerant, so a bad reaction is set aside within its own group and the rest
    // of the group stays.
    TolerantList<TolerantList<Appreciation>> appreciations;
    bool published = false;
    std::optional<QString> advertisementURL;
    std::optional<bool> isGenerative;
    std::optional<Series::Micro> series;
    bool operator==(const Global &) const = default;

    // Takes the thumbnail, the creator's name and the date from this record; the empty braces
    // leave the first of the four parts unset.
    Reportable reportable() const { return {{"video"}, {{}, thumbnailURL, creator.name, createdDate}, id}; }
};
BOOST_DESCRIBE_STRUCT(Global, (),
                      (id, createdDate, creator, hlsURL, thumbnailURL, initThumbnailURL, durationSeconds,
                       views, comments, appreciations, published, advertisementURL, isGenerative, series))

struct Create {
    QString hlsURL;
    QString thumbnailURL;
    QString initThumbnailURL;
    double durationSeconds = 0;
    bool published = false;
    bool operator==(const Create &) const = default;
};
BOOST_DESCRIBE_STRUCT(Create, (), (hlsURL, thumbnailURL, initThumbnailURL, durationSeconds, published))

} // namespace Video

// How long a video was watched, and how its tags scored.
struct VideoVisionLog {
    using TagScores = QMap<float, QMap<QString, float>>;

    QUuid videoID;
    float watchDuration = 0; // seconds
    // QMap keeps the outer float keys in ascending order, and a lookup needs exactly the same
    // float.
    TagScores visionTags;
    TagScores segmentationTags;
    bool operator==(const VideoVisionLog &) const = default;
};
BOOST_DESCRIBE_STRUCT(VideoVisionLog, (), (videoID, watchDuration, visionTags, segmentationTags))

} // namespace tindrel
