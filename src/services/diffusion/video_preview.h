#pragma once

#include "store/video/video_writer.h"

#include <QThreadPool>
#include <functional>

namespace tindrel
{

// Films of all frames so far, now and then while a video is rendered. They are made beside the render, which
// goes on whatever happens here.
class VideoPreview
{
public:
    using Show = std::function<void(const QString &film)>; // on another thread

    VideoPreview(const QString &folder, int fps, Show show)
        : m_folder(folder)
        , m_fps(fps)
        , m_show(std::move(show))
    {
    }

    void add(const QImage &frame);

private:
    void encode(const QImage &frame);

    QString m_folder;
    int m_fps;
    Show m_show;
    int m_count = 0;
    QString m_shown;
    QString m_replaced;
    std::unique_ptr<GrowingVideo> m_film;
    QThreadPool m_thread; // waits for its work when it goes
};

} // namespace tindrel
