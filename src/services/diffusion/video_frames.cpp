/*
 * Keeps the frames of a video as numbered PNG files in a temporary folder, and turns them into a
 * film or a film into them. Adding a frame first makes sure that the disk has room, so that the
 * frames stored before can still become a film. Each new set also clears away what dead processes
 * left behind.
 */
#include "services/diffusion/video_frames.h"

#include "core/disk_space.h"
#include "core/paths.h"
#include "records/library_files.h"
#include "store/images/shape.h"
#include "store/video/video_reader.h"
#include "store/video/video_writer.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QUuid>
#include <cmath>

namespace tindrel
{

// What processes left that were killed while they rendered.
static void removeLeftovers()
{
    const QDir cache(paths::cache());
    for (const QString &name : cache.entryList({"render-*"}, QDir::Dirs)) {
        // The second part of the name is the process: "render-4711-Ab12cd" gives 4711. Folders of
        // running processes stay, and so does the one just made by this process.
        const QString process = name.section('-', 1, 1);
        if (!QFile::exists("/proc/" + process))
            QDir(cache.filePath(name)).removeRecursively();
    }
    const QDir library(videoLibraryFolder());
    const QDateTime yesterday = QDateTime::currentDateTime().addDays(-1); // one that still grows is newer
    // Only names that are a UUID are taken for unfinished films; other files stay, however old.
    for (const QFileInfo &film : library.entryInfoList({"*.mp4.part"}))
        if (!QUuid(film.baseName()).isNull() && film.lastModified() < yesterday)
            QFile::remove(film.filePath());
}

VideoFrames::VideoFrames(int fps)
    : m_folder(QString("%1/render-%2-XXXXXX").arg(paths::cache()).arg(QCoreApplication::applicationPid()))
    , m_fps(fps)
{
    removeLeftovers();
    if (!m_folder.isValid())
        throw Error("There is no place for the frames: " + m_folder.errorString());
}

void VideoFrames::add(const QImage &frame)
{
    constexpr int filmShare = 2; // a film and its preview take less than this part of its frames
    requireSpace(m_folder.path(), 0, "the next frame");
    // Frames of 100 MB so far need 50 MB free for their film.
    requireSpace(paths::documents(), m_size / filmShare, "the video");
    constexpr int fast = 85; // PNG loses nothing; this only says how hard to press
    if (!frame.save(fileOf(m_count), "png", fast))
        throw DiskFull("A frame could not be stored. Is the disk full?");
    m_size += QFileInfo(fileOf(m_count)).size();
    // Counted only once it is stored: after a failure the next frame takes the same file name.
    ++m_count;
}

void VideoFrames::writeFilm(const QString &file) const
{
    VideoWriter film({first().size(), m_fps, file});
    for (int i = 0; i < m_count; ++i)
        film.append(frame(i));
    film.finish();
}

QString VideoFrames::fileOf(int frame) const
{
    return m_folder.filePath(QString("frame-%1.png").arg(frame));
}

QImage VideoFrames::frame(int number) const
{
    const QImage image(fileOf(number));
    if (image.isNull())
        throw Error(QString("Frame %1 of the video has disappeared.").arg(number + 1));
    return image;
}

void requireSpaceForFrames(qint64 count, QSize size)
{
    constexpr int bytesOfPixel = 3; // of a photo, as it is stored, and of the film
    requireSpace(paths::cache(), count * size.width() * size.height() * bytesOfPixel, "the video");
}

std::shared_ptr<const VideoFrames> framesOf(const QString &film, QSize size, int fps)
{
    constexpr double inexact = 0.001; // lengths are sums of fractions
    // At 10 frames a second, 1.9999 seconds give 19.999, which the small addition lifts to 20
    // instead of 19. Even the shortest film yields one frame.
    const double count = std::max(1.0, std::floor(factsOfVideo(film).seconds * fps + inexact));
    if (count > mostFrames)
        throw Error(QString("A video has %1 frames at most.").arg(mostFrames));
    requireSpaceForFrames(qint64(count), size);
    const auto frames = std::make_shared<VideoFrames>(fps);
    QImage shown;
    readVideo(film, [&](const QImage &next, double time) {
        // The picture before this one fills all places up to this one's time. At 20 frames a
        // second a picture due at 0.1 seconds lets the earlier one fill frames 0 and 1, as 0.099 *
        // 20 is 1.98. At a slow pace some pictures fill none and are skipped.
        while (!shown.isNull() && frames->count() < count && frames->count() < (time - inexact) * fps)
            frames->add(shown);
        shown = images::resized(next, next.size().scaled(size, Qt::KeepAspectRatioByExpanding));
        return frames->count() < count;
    });
    // The last picture has no successor to end it, so it fills the rest.
    while (frames->count() < count)
        frames->add(shown);
    return frames;
}

} // namespace tindrel
