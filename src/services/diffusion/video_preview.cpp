/*
 * Encodes the frames on a single background thread into a film that grows, and writes out a copy
 * at certain counts for the handler to show.
 */
#include "services/diffusion/video_preview.h"

#include "services/log.h"

#include <QFile>

namespace tindrel
{

// After frames 1 to 4, then after 10, 20 and so on.
static bool isDue(int frameCount)
{
    return frameCount < 5 || frameCount % 10 == 0;
}

void VideoPreview::add(const QImage &frame)
{
    // With one thread, encode() needs no lock for its members, and the frames keep their order.
    m_thread.setMaxThreadCount(1); // one after the other
    m_thread.start([this, frame] {
        try {
            encode(frame);
        } catch (const std::exception &error) {
            qCWarning(lcDiffusion) << "No preview of the video:" << error.what();
        }
    });
}

void VideoPreview::encode(const QImage &frame)
{
    if (!m_film)
        m_film = std::make_unique<GrowingVideo>(frame.size(), m_fps);
    m_film->append(frame);
    if (!isDue(++m_count))
        return;
    const QString file = QString("%1/preview-%2.mp4").arg(m_folder).arg(m_count);
    m_film->write(file);
    m_show(file);
    if (!m_replaced.isEmpty())
        QFile::remove(m_replaced); // the one after it may still be playing
    // Showing the third film removes the first; the second stays for now.
    m_replaced = std::exchange(m_shown, file);
}

} // namespace tindrel
