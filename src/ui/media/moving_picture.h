#pragma once

#include "core/latest.h"
#include "core/task.h"
#include "ui/media/image_view.h"
#include "ui/media/on_screen.h"

#include <QUrl>

namespace tindrel
{

// Plays a picture file that moves, as often as it says, while somebody can see it. Of any other file it shows
// nothing. Frames are kept one by one, and only as large as they are shown.
class MovingPicture : public tindrel::ImageView // its full name is for the tools of QML
{
    Q_OBJECT
    Q_PROPERTY(QUrl source READ source WRITE setSource NOTIFY sourceChanged)
    QML_ELEMENT

public:
    explicit MovingPicture(QQuickItem *parent = nullptr);

    const QUrl &source() const { return m_source; }
    void setSource(const QUrl &source);

signals:
    void sourceChanged();

private:
    class Reader;
    struct Frame {
        QImage image;
        std::chrono::milliseconds time; // for which it is seen
    };

    void follow(); // the source, and whether somebody sees it
    QCoro::Task<> play();
    QCoro::Task<> read();

    QUrl m_source;
    OnScreen m_screen;
    Latest m_playing;
    std::shared_ptr<Reader> m_reader;
    std::optional<Frame> m_next; // until it is due
};

} // namespace tindrel
