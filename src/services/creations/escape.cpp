/*
 * Moves generated videos between the library on this machine and their feed. add() copies a film
 * into the library and makes its previews from the first frame. publish() reads the length and
 * both previews from the library's files, uploads film and previews together, then sends a record
 * that carries their addresses. It changes only its own copy of the record; the library learns of
 * the publication when setPublication() is called.
 */
#include "services/creations/escape.h"

#include "core/files.h"
#include "records/library_files.h"
#include "store/images/picture_file.h"
#include "store/video/video_reader.h"

#include <algorithm>

namespace tindrel
{
namespace
{

constexpr int previewQuality = 56;

// Everything of a video that goes up before its record does.
struct Files {
    double seconds;
    QByteArray thumbnail;
    QByteArray initThumbnail;
};

Files filesOf(const GeneratedVideo::Micro &video)
{
    // Reads a preview and encodes it as JPEG again, so what goes up has this quality whatever the
    // stored file had.
    const auto smaller = [](const QString &picture) {
        return images::encoded(images::readPicture(picture), "jpeg", previewQuality);
    };
    return {factsOfVideo(*video.videoFile()).seconds, smaller(*video.thumbnailFile()),
            smaller(*video.initThumbnailFile())};
}

// Into the library, with previews.
void store(const GeneratedVideo::Micro &video, const QString &film)
{
    // A film without a readable frame gives an empty VideoFrame instead of an error here.
    const VideoFrame first = VideoReader(film).next().value_or(VideoFrame());
    const QByteArray preview = images::encoded(first.image, "jpeg", previewQuality);
    videoFolder().save(video, [&] {
        copyFile(film, *video.videoFile());
        // A film that is added brings only itself, so the same frame serves as both previews.
        writeFile(*video.thumbnailFile(), preview);
        writeFile(*video.initThumbnailFile(), preview);
    });
}

bool isSphere(const PromptSet &texts)
{
    // A prompt such as "equirectangular view of a bay" counts; one that only says "360 view" does
    // not.
    return texts.prompt.contains("equirectangular");
}

} // namespace

Escape::Escape(VideoLibrary &library, RequestClient &client, const Session &session, Uploads &uploads)
    : Gallery(library, client, session, "/v1/escape/videos", "/v1/aivideo/user/{id}")
    , m_library(library)
    , m_uploads(uploads)
{
}

QCoro::Task<> Escape::add(Creation creation, QString film)
{
    auto video = creation.record.value<GeneratedVideo::Micro>();
    video.id = creation.id; // some have none on the feed
    // The lambda copies the record, so the id has to be set before this line.
    auto storing = inBackground([video, film] { store(video, film); });
    co_await alive(this, std::move(storing));
    m_library.showSaved(video);
}

void Escape::setPublication(const QUuid &id, const std::optional<Publication> &publication)
{
    GeneratedVideo::Micro video = m_library.get(id);
    video.remoteID.reset();
    video.hlsURL.reset();
    // Without a publication only the id and the film's address are cleared; the preview addresses
    // keep their values.
    if (publication) {
        video.remoteID = publication->remoteID;
        video.hlsURL.emplace(publication->address);
        video.thumbnailURL = publication->thumbnail;
        video.initThumbnailURL = publication->initThumbnail;
    }
    m_library.replace(m_library.rowOf(id), video);
    m_library.save(video);
}

QCoro::Task<Publication> Escape::publish(QUuid id, QString account)
{
    GeneratedVideo::Micro video = m_library.get(id);
    auto reading = inBackground([video] { return filesOf(video); });
    const Files files = co_await alive(this, std::move(reading));
    video.durationSeconds = files.seconds;
    // One matching prompt is enough. The flag is only ever set here, so a video already marked
    // keeps its mark when no prompt matches.
    if (std::ranges::any_of(video.prompts, isSphere))
        video.is360 = true;

    // Reading and encoding took time, so the account is checked before the uploads begin; send()
    // checks it again after them.
    requireAuthor(account);
    const QList<Upload> uploads{
        {"Uploading Generated Video", MediaType::video, "Video", QFileInfo(*video.videoFile())},
        {"Uploading Thumbnail", MediaType::image, "thumbnail", files.thumbnail},
        {"Uploading Initial Thumbnail", MediaType::image, "init-thumbnail", files.initThumbnail}};
    const QStringList addresses = co_await alive(this, m_uploads.uploadAll(uploads));
    // Addresses are taken by position: 0 is the film, 1 the thumbnail, 2 the initial thumbnail.
    // Whoever reorders the list above must reorder these too.
    video.hlsURL.emplace(addresses[0]);
    video.thumbnailURL = addresses[1];
    video.initThumbnailURL = addresses[2];

    co_return co_await alive(this, send<GeneratedVideo::Global>(video, id, account));
}

QCoro::Task<std::optional<Publication>> Escape::lookUp(QUuid id, QString account)
{
    return lookUpAs<GeneratedVideo::Global>(id, account);
}

} // namespace tindrel
