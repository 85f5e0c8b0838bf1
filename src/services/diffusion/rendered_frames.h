#pragma once

#include <QImage>
#include <QTemporaryDir>

namespace tindrel
{

// The frames of a video in the making. They wait on the disk, not in memory.
class RenderedFrames
{
public:
    explicit RenderedFrames(int fps);

    int count() const { return m_count; }
    void add(const QImage &frame);
    QImage first() const { return frame(0); }
    void writeFilm(const QString &file) const;
    // A film of the frames so far, in a file of its own that lives as long as the frames.
    QString preview() const;

private:
    QString fileOf(int frame) const;
    QImage frame(int number) const;

    QTemporaryDir m_folder;
    int m_fps;
    int m_count = 0;
};

} // namespace tindrel
