#include "services/diffusion/rendered_frames.h"

#include "core/error.h"
#include "core/paths.h"
#include "store/video/video_writer.h"

#include <QCoreApplication>
#include <QDir>

namespace tindrel
{

// What a process left that was killed while it rendered.
static void removeLeftovers()
{
    const QDir cache(paths::cache());
    for (const QString &name : cache.entryList({"render-*"}, QDir::Dirs)) {
        const QString process = name.section('-', 1, 1);
        if (!QFile::exists("/proc/" + process))
            QDir(cache.filePath(name)).removeRecursively();
    }
}

RenderedFrames::RenderedFrames(int fps)
    : m_folder(QString("%1/render-%2-XXXXXX").arg(paths::cache()).arg(QCoreApplication::applicationPid()))
    , m_fps(fps)
{
    removeLeftovers();
    if (!m_folder.isValid())
        throw Error("There is no place for the frames: " + m_folder.errorString());
}

void RenderedFrames::add(const QImage &frame)
{
    constexpr int fast = 85; // PNG loses nothing; this only says how hard to press
    if (!frame.save(fileOf(m_count), "png", fast))
        throw Error("A frame could not be stored. Is the disk full?");
    ++m_count;
}

void RenderedFrames::writeFilm(const QString &file) const
{
    VideoWriter film({first().size(), m_fps, file});
    for (int i = 0; i < m_count; ++i)
        film.append(frame(i));
    film.finish();
}

QString RenderedFrames::preview() const
{
    const QString file = m_folder.filePath(QString("preview-%1.mp4").arg(m_count));
    writeFilm(file);
    return file;
}

QString RenderedFrames::fileOf(int frame) const
{
    return m_folder.filePath(QString("frame-%1.png").arg(frame));
}

QImage RenderedFrames::frame(int number) const
{
    const QImage image(fileOf(number));
    if (image.isNull())
        throw Error(QString("Frame %1 of the video has disappeared.").arg(number + 1));
    return image;
}

} // namespace tindrel
