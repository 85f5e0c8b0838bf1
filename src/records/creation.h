#pragma once

#include "records/generated_image.h"
#include "records/generated_video.h"

#include <QVariant>

namespace tindrel
{

// Where a creation is on the public feed.
struct Publication {
    QUuid remoteID;
    QString address;   // of the picture or the film
    QString thumbnail; // a picture is its own
    QString initThumbnail;
};

// A picture or a video that somebody has made: what both have in common, only to be read. Each record converts
// to it by itself; services/creations/gallery.h changes records.
struct Creation {
    enum Kind { image, video };

    Creation() = default;
    Creation(const GeneratedImage &record);
    Creation(const GeneratedVideo::Micro &record);
    Creation(const UserGeneratedImage &published);
    Creation(const GeneratedVideo::Global &published);
    explicit Creation(const QVariant &record); // one of these, from the row of a list

    QVariant record; // that it was read from: a GeneratedImage or a GeneratedVideo::Micro
    Kind kind = image;
    QUuid id; // on the machine where it was made
    std::optional<Publication> publication;
    std::optional<User::Micro> author; // when it comes from a feed
    QString file;                      // in the library, if it was made here
    QString thumbnailFile;

    QList<PromptSet> texts;
    qint64 stepCount = 0;
    qint64 seed = 0;
    bool disableSafety = false;
    QDateTime createdDate;
    std::optional<QString> scheduler;
    std::optional<float> guidanceScale;
    std::optional<QString> deviceModel;
    std::optional<float> generationTimeSeconds;
    double durationSeconds = 0;
    std::optional<bool> hidePrompt;
    bool is360 = false;

private:
    template <typename Record>
    void readFacts(const Record &record);
};

} // namespace tindrel
