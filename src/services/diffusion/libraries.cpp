/*
 * Sets up the picture library and the video library: where each keeps its files, and which values
 * it offers to views. The values are functions that Library calls whenever a view asks, so they
 * follow the record without being stored.
 */
#include "services/diffusion/libraries.h"

#include "records/library_files.h"
#include "services/diffusion/model_choice.h"

#include <QUrl>

namespace tindrel
{
namespace
{

// Without a file the URL is empty, which a view can test for.
QUrl fileUrl(const std::optional<QString> &file)
{
    return file ? QUrl::fromLocalFile(*file) : QUrl();
}

QList<ImageLibrary::Computed> ofImages()
{
    using Image = GeneratedImage;
    // The names are what QML uses, so renaming one breaks the views that read it.
    return {{"recordID", [](const Image &image) { return image.id; }},
            {"record", [](const Image &image) { return QVariant::fromValue(image); }},
            {"aspect", [](const Image &image) { return aspectOf(image.model, image.is360); }},
            {"pictureURL", [](const Image &image) { return fileUrl(image.imageFile()); }},
            {"published", [](const Image &image) { return image.remoteID.has_value(); }}};
}

QList<VideoLibrary::Computed> ofVideos()
{
    using Video = GeneratedVideo::Micro;
    // A video's id is optional; a missing one shows as the null id.
    return {{"recordID", [](const Video &video) { return video.id.value_or(QUuid()); }},
            {"record", [](const Video &video) { return QVariant::fromValue(video); }},
            {"aspect", [](const Video &video) { return aspectOf(video.model, video.is360); }},
            {"videoURL", [](const Video &video) { return fileUrl(video.videoFile()); }},
            {"pictureURL", [](const Video &video) { return fileUrl(video.thumbnailFile()); }}};
}

} // namespace

RecordFolder<GeneratedImage> imageFolder()
{
    // The endings tell which files belong to a record. The first has to agree with the name that
    // writePicture gives a picture.
    return {imageLibraryFolder(), "zdiff", {".heic", ".jpeg"}};
}

RecordFolder<GeneratedVideo::Micro> videoFolder()
{
    return {videoLibraryFolder(), "vorda", {".mp4", "-thumbnail.jpeg", "-initthumbnail.jpeg"}};
}

ImageLibrary::ImageLibrary() : Library(imageFolder(), ofImages()) {}

VideoLibrary::VideoLibrary() : Library(videoFolder(), ofVideos()) {}

} // namespace tindrel
