/*
 * Derives the library paths of a video from its local id, and builds the summary used to report a
 * published one. The four paths share one helper and differ in their ending, so a video's files
 * lie side by side.
 */
#include "records/generated_video.h"

#include "records/library_files.h"

namespace tindrel::GeneratedVideo
{

static std::optional<QString> libraryFile(const std::optional<QUuid> &id, const char *ending)
{
    // Without a local id there is no name to build, even if a remote id is known.
    if (!id)
        return std::nullopt;
    return videoLibraryFolder() + '/' + idText(*id) + ending;
}

std::optional<QString> Micro::recordFile() const
{
    return libraryFile(id, ".vorda");
}

std::optional<QString> Micro::videoFile() const
{
    return libraryFile(id, ".mp4");
}

std::optional<QString> Micro::thumbnailFile() const
{
    return libraryFile(id, "-thumbnail.jpeg");
}

std::optional<QString> Micro::initThumbnailFile() const
{
    return libraryFile(id, "-initthumbnail.jpeg");
}

Reportable Global::reportable() const
{
    std::optional<QString> title;
    // Checked first because first() must not be called on an empty list. A video without prompts
    // is reported without a title.
    if (!generatedVideo.prompts.isEmpty())
        title = generatedVideo.prompts.first().prompt;
    return {{"generated_video"},
            {title, generatedVideo.thumbnailURL, user.username, generatedVideo.createdDate},
            id()};
}

} // namespace tindrel::GeneratedVideo
