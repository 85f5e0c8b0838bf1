#pragma once

#include "core/task.h"
#include "store/video/video_reader.h"
#include "ui/media/film_sound.h"
#include "ui/media/image_view.h"
#include "ui/media/on_screen.h"

#include <QTimer>
#include <QUrl>

namespace tindrel
{

// Plays a film of this machine, in its own colours. One that is muted rests while nobody can see it, and a single
// picture without a sound isn't repeated.
class FilmView : public tindrel::ImageView // its full name is for the tools of QML
{
    Q_OBJECT
    Q_PROPERTY(QUrl source READ source WRITE setSource NOTIFY sourceChanged)
    Q_PROPERTY(bool playing MEMBER m_isPlaying NOTIFY steered) // what still plays after the end starts again
    Q_PROPERTY(bool muted MEMBER m_isMuted NOTIFY steered)
    Q_PROPERTY(double volume MEMBER m_volume NOTIFY steered)
    Q_PROPERTY(double position READ position WRITE seek NOTIFY positionChanged) // in seconds
    Q_PROPERTY(double duration READ duration NOTIFY opened)
    Q_PROPERTY(bool isReady READ isReady NOTIFY opened)
    Q_PROPERTY(QString error MEMBER m_error NOTIFY opened)
    QML_ELEMENT

public:
    explicit FilmView(QQuickItem *parent = nullptr);
    ~FilmView() override;

    const QUrl &source() const { return m_source; }
    void setSource(const QUrl &source);
    double position() const;
    void seek(double seconds);
    double duration() const { return m_film.length; }
    bool isReady() const { return m_film.reader != nullptr; }

signals:
    void sourceChanged();
    void steered();
    void positionChanged();
    void opened(); // or closed, or it could not be
    void ended();

private:
    struct Film {
        std::shared_ptr<VideoReader> reader; // used by one thread at a time
        double length = 0;
        bool sounds = false;
        double first = 0;               // the times of its first frame and
        double shown = 0;               // of the one that is seen
        std::optional<VideoFrame> next; // until it is due
        bool isReading = false;
        bool isSought = false; // another place, whose frame is shown at once
        bool isOver = false;   // there are no more frames
        bool hasEnded = false;
        std::stop_source search; // for a frame
    };

    QCoro::Task<> open();
    void close(const QString &problem = {});
    QCoro::Task<> read();
    void show(const VideoFrame &frame);
    void follow();  // what was steered
    void advance(); // does what is due
    void run(bool isRunning);
    bool isStill() const;

    QUrl m_source;
    bool m_isPlaying = false;
    bool m_isMuted = false;
    double m_volume = 1;
    QString m_error;
    OnScreen m_screen;
    Film m_film;

    bool m_isRunning = false;
    double m_position = 0;              // while it doesn't run
    double m_start = 0;                 // when its first moment was, while it runs without sound
    std::unique_ptr<FilmSound> m_sound; // goes ahead of the pictures, which follow it
    QTimer m_due;
};

} // namespace tindrel
