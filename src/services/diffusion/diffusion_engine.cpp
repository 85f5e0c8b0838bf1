#include "services/diffusion/diffusion_engine.h"

#include "records/library_files.h"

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
            {"videoURL", [](const Video &video) { return fileUrl(video.videoFile()); }},
            {"pictureURL", [](const Video &video) { return fileUrl(video.thumbnailFile()); }},
            {"prompt", firstPrompt},
            {"createdDate", [](const Video &video) { return QDateTime(video.createdDate); }},
            {"durationSeconds", [](const Video &video) { return video.durationSeconds; }},
            {"published", [](const Video &video) { return video.remoteID.has_value(); }},
            {"is360", [](const Video &video) { return video.is360.value_or(false); }}};
}

} // namespace

DiffusionEngine::DiffusionEngine(JobBoard &jobs, QObject *parent)
    : QObject(parent)
    , m_jobs(jobs)
    , m_images({imageLibraryFolder(), "zdiff"}, imageColumns())
    , m_videos({videoLibraryFolder(), "vorda"}, videoColumns())
{
    generation::model.onChange(this, [this] { emit modelChanged(); });
}

DiffusionEngine::~DiffusionEngine() = default;

void DiffusionEngine::setStartImage(const QImage &image)
{
    m_startImage = image;
    emit imagesChanged();
}

void DiffusionEngine::setControlImage(const QImage &image)
{
    m_controlImage = image;
    emit imagesChanged();
}

void DiffusionEngine::clearVideoFrames()
{
    m_sourceFrames.clear();
    emit imagesChanged();
}

QSize DiffusionEngine::imageSize() const
{
    return imageSizeOf(generation::model.value());
}

std::optional<double> DiffusionEngine::averageSecondsPerStep() const
{
    double sum = 0;
    int timed = 0;
    for (const GeneratedImage &image : m_images.items()) {
        if (!image.generationTimeSeconds || image.stepCount < 1)
            continue;
        sum += std::abs(*image.generationTimeSeconds) /
               double(image.stepCount); // older files hold negative times
        ++timed;
    }
    if (timed == 0)
        return std::nullopt;
    return sum / timed;
}

} // namespace tindrel
