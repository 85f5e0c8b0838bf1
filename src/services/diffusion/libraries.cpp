#include "services/diffusion/libraries.h"

#include "records/library_files.h"

#include <QUrl>

namespace tindrel
{
namespace
{

QUrl fileUrl(const std::optional<QString> &file)
{
    return file ? QUrl::fromLocalFile(*file) : QUrl();
}

QList<ImageLibrary::Column> imageColumns()
{
    using Image = GeneratedImage;
    return {{"recordID", [](const Image &image) { return image.id; }},
            {"record", [](const Image &image) { return QVariant::fromValue(image); }},
            {"pictureURL", [](const Image &image) { return fileUrl(image.imageFile()); }},
            {"prompt", [](const Image &image) { return image.prompt; }},
            {"createdDate", [](const Image &image) { return image.createdDate; }},
            {"published", [](const Image &image) { return image.remoteID.has_value(); }},
            {"is360", [](const Image &image) { return image.is360.value_or(false); }}};
}

QList<VideoLibrary::Column> videoColumns()
{
    using Video = GeneratedVideo::Micro;
    const auto firstPrompt = [](const Video &video) {
        return video.prompts.isEmpty() ? QString() : video.prompts.first().prompt;
    };
    return {{"recordID", [](const Video &video) { return video.id.value_or(QUuid()); }},
            {"record", [](const Video &video) { return QVariant::fromValue(video); }},
            {"videoURL", [](const Video &video) { return fileUrl(video.videoFile()); }},
            {"pictureURL", [](const Video &video) { return fileUrl(video.thumbnailFile()); }},
            {"prompt", firstPrompt},
            {"createdDate", [](const Video &video) { return QDateTime(video.createdDate); }},
            {"durationSeconds", [](const Video &video) { return video.durationSeconds; }},
            {"published", [](const Video &video) { return video.remoteID.has_value(); }},
            {"is360", [](const Video &video) { return video.is360.value_or(false); }}};
}

} // namespace

RecordFolder<GeneratedImage> imageFolder()
{
    return {imageLibraryFolder(), "zdiff"};
}

RecordFolder<GeneratedVideo::Micro> videoFolder()
{
    return {videoLibraryFolder(), "vorda"};
}

ImageLibrary::ImageLibrary() : Library(imageFolder(), imageColumns()) {}

VideoLibrary::VideoLibrary() : Library(videoFolder(), videoColumns()) {}

} // namespace tindrel
