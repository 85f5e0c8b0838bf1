/*
 * Defines two kinds of feed. The mixed one is a list of variants, where caseName tells a picture,
 * a video and an announcement apart; the curated one keeps videos in separate lists by purpose. A
 * default-made FeedItem holds a picture, the first alternative.
 */
#pragma once

#include "records/announcement.h"
#include "records/generated_image.h"
#include "records/generated_video.h"
#include "records/video.h"

namespace tindrel
{

struct FeedImage {
    static constexpr auto caseName = "image";
    UserGeneratedImage _0;
    bool operator==(const FeedImage &) const = default;
};
BOOST_DESCRIBE_STRUCT(FeedImage, (), (_0))

struct FeedVideo {
    static constexpr auto caseName = "video";
    // Has no author, unlike the picture above, which comes with its user. A Creation made from it
    // therefore leaves the author empty.
    GeneratedVideo::Micro _0;
    bool operator==(const FeedVideo &) const = default;
};
BOOST_DESCRIBE_STRUCT(FeedVideo, (), (_0))

struct FeedAnnouncement {
    static constexpr auto caseName = "announcement";
    Announcement _0;
    bool operator==(const FeedAnnouncement &) const = default;
};
BOOST_DESCRIBE_STRUCT(FeedAnnouncement, (), (_0))

// One entry of a mixed feed.
using FeedItem = std::variant<FeedImage, FeedVideo, FeedAnnouncement>;

namespace Curation
{

// Isn't described for reflection, so code that needs its names as text can't get them that way.
enum class Mode { forYou, spotlight, following };

// The curated video feed.
struct Global {
    TolerantList<Video::Global> videosForYou;
    TolerantList<Video::Global> advertisements;
    TolerantList<Video::Global> creatorHighlights;
    TolerantList<Video::Global> following;
    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (), (videosForYou, advertisements, creatorHighlights, following))

} // namespace Curation
} // namespace tindrel
