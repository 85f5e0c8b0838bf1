#include "services/creations/escape.h"

#include "services/creations/withdrawal.h"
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

} // namespace

QCoro::Task<GeneratedVideo::Global> Escape::publish(GeneratedVideo::Micro video)
{
    if (!video.id)
        throw Error(Error::Kind::noID);
    auto reading = inBackground([video] { return filesOf(video); });
    const Files files = co_await alive(this, std::move(reading));
    video.durationSeconds = files.seconds;
    if (std::ranges::any_of(video.prompts, isSphere))
        video.is360 = true;

    const QList<Upload> uploads{
        {"Uploading Generated Video", MediaType::video, "Video", QFileInfo(*video.videoFile())},
        {"Uploading Thumbnail", MediaType::image, "thumbnail", files.thumbnail},
        {"Uploading Initial Thumbnail", MediaType::image, "init-thumbnail", files.initThumbnail}};
    const QStringList addresses = co_await alive(this, m_uploads.uploadAll(uploads));
    video.hlsURL.emplace(addresses[0]);
    video.thumbnailURL = addresses[1];
    video.initThumbnailURL = addresses[2];

    const Request request = Request::post("/v1/escape/videos").with(video).needsToken();
    co_return co_await alive(this, m_client.request<GeneratedVideo::Global>(request));
}

QCoro::Task<> Escape::remove(GeneratedVideo::Micro video)
{
    return withdraw(m_client, "/v1/escape/videos/{id}", video.remoteID);
}

} // namespace tindrel
