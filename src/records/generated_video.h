#pragma once

#include "records/ai_model.h"
#include "records/preset.h"
#include "records/user_micro.h"

namespace tindrel::GeneratedVideo
{

// How one video was made and, once published, where it is. The video and its previews are files of the
// library.
struct Micro {
    std::optional<QUuid> remoteID;
    std::optional<QUuid> id;
    TolerantList<PromptSet> prompts;
    qint64 stepCount = 0;
    qint64 seed = 0;
    bool disableSafety = false;
    OrDefault<QDateTime> createdDate{QDateTime::currentDateTimeUtc()};
    std::optional<QDateTime> updatedDate;
    std::optional<QString> scheduler;
    std::optional<QString> deviceModel;
    std::optional<float> generationTimeSeconds;
    std::optional<bool> hidePrompt;
    QString thumbnailURL; // empty until published, as the next one
    QString initThumbnailURL;
    OrNull<QString> hlsURL;
    double durationSeconds = 0;
    qint64 views = 0;
    bool published = false;
    std::optional<float> guidanceScale;
    std::optional<bool> is360;
    std::optional<bool> highMotion;
    std::optional<float> imageStrength;
    std::optional<float> edgeControlStrength;
    std::optional<float> colorControlStrength;
    std::optional<bool> pinned;
    std::optional<AIModel> model;
    bool operator==(const Micro &) const = default;

    // None for a record without an id.
    std::optional<QString> recordFile() const;
    std::optional<QString> videoFile() const;
    std::optional<QString> thumbnailFile() const;
    std::optional<QString> initThumbnailFile() const;
};
BOOST_DESCRIBE_STRUCT(Micro, (),
                      (remoteID, id, prompts, stepCount, seed, disableSafety, createdDate, updatedDate,
                       scheduler, deviceModel, generationTimeSeconds, hidePrompt, thumbnailURL,
                       initThumbnailURL, hlsURL, durationSeconds, views, published, guidanceScale, is360,
                       highMotion, imageStrength, edgeControlStrength, colorControlStrength, pinned, model))

// A published video with its author.
struct Global {
    User::Micro user;
    Micro generatedVideo;
    bool operator==(const Global &) const = default;

    std::optional<QUuid> id() const { return generatedVideo.remoteID; }
    Reportable reportable() const;
};
BOOST_DESCRIBE_STRUCT(Global, (), (user, generatedVideo))

} // namespace tindrel::GeneratedVideo
