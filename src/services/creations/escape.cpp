#include "services/creations/escape.h"

#include "store/images/picture_file.h"
#include "store/video/video_reader.h"

#include <algorithm>

namespace tindrel
{
namespace
{

// Everything of a video that goes up before its record does.
struct Files {
    double seconds;
    QByteArray thumbnail;
    QByteArray initThumbnail;
};

Files filesOf(const GeneratedVideo::Micro &video)
{
    const auto smaller = [](const QString &picture) {
        constexpr int quality = 56;
        return images::encoded(images::readPicture(picture), "jpeg", quality);
    };
    return {factsOfVideo(*video.videoFile()).seconds, smaller(*video.thumbnailFile()),
            smaller(*video.initThumbnailFile())};
}

bool isSphere(const PromptSet &texts)
{
    return texts.prompt.contains("equirectangular");
}

bool isSame(const GeneratedVideo::Global &published, const QUuid &id)
{
    return published.generatedVideo.id == id;
}

} // namespace

Escape::Escape(RequestClient &client, const Session &session, Uploads &uploads)
    : Publisher(client, session, "/v1/escape/videos", "/v1/aivideo/user/{id}")
    , m_uploads(uploads)
{
}

QCoro::Task<GeneratedVideo::Global> Escape::publish(GeneratedVideo::Micro video, QString account)
{
    if (!video.id)
        throw Error(Error::Kind::noID);
    auto reading = inBackground([video] { return filesOf(video); });
    const Files files = co_await alive(this, std::move(reading));
    video.durationSeconds = files.seconds;
    if (std::ranges::any_of(video.prompts, isSphere))
        video.is360 = true;

    requireAuthor(account);
    const QList<Upload> uploads{
        {"Uploading Generated Video", MediaType::video, "Video", QFileInfo(*video.videoFile())},
        {"Uploading Thumbnail", MediaType::image, "thumbnail", files.thumbnail},
        {"Uploading Initial Thumbnail", MediaType::image, "init-thumbnail", files.initThumbnail}};
    const QStringList addresses = co_await alive(this, m_uploads.uploadAll(uploads));
    video.hlsURL.emplace(addresses[0]);
    video.thumbnailURL = addresses[1];
    video.initThumbnailURL = addresses[2];

    co_return co_await alive(this, add<GeneratedVideo::Global>(video, *video.id, account));
}

QCoro::Task<std::optional<GeneratedVideo::Global>> Escape::lookUp(feed_changes::Change change)
{
    return find<GeneratedVideo::Global>(change, isSame);
}

QCoro::Task<> Escape::remove(GeneratedVideo::Micro video)
{
    return withdraw(video.id.value_or(video.remoteID.value_or(QUuid())), video.remoteID);
}

} // namespace tindrel
