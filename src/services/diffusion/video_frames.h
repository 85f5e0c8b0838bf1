#pragma once

#include "core/file_in_use.h"

#include <QImage>
#include <QTemporaryDir>
#include <memory>

namespace tindrel
{

inline constexpr int mostFrames = 100'000; // of one video

// The frames of a video that is being made or taken apart. They wait on the disk, not in memory.
class VideoFrames
{
public:
    explicit VideoFrames(int fps);

    int count() const { return m_count; }
    void add(const QImage &frame); // throws a DiskFull while there is still room for a film of those before
    QImage frame(int number) const;
    QImage first() const { return frame(0); }
    void writeFilm(const QString &file) const;
    QString folder() const { return m_folder.path(); } // lives as long as the frames

private:
    QString fileOf(int frame) const;

    QTemporaryDir m_folder;
    FileInUse m_use{m_folder.path()};
    int m_fps;
    int m_count = 0;
    qint64 m_size = 0; // in bytes
};

// Throws a DiskFull when so many frames don't fit on the disk.
void requireSpaceForFrames(qint64 count, QSize size);

// A film taken apart at a pace of our own, each picture large enough to cover this size. Blocks for as long
// as it takes.
std::shared_ptr<const VideoFrames> framesOf(const QString &film, QSize size, int fps);

} // namespace tindrel
