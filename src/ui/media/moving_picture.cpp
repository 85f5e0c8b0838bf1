#include "ui/media/moving_picture.h"

#include "core/background.h"
#include "core/threads.h"
#include "store/images/shape.h"

#include <QCoroTimer>
#include <QFile>
#include <QImageReader>
#include <QQuickWindow>

namespace tindrel
{

using namespace std::chrono;

namespace
{

struct Frame {
    QImage image;
    milliseconds time{}; // for which it is seen
};

} // namespace

// Reads the file of a moving picture, again and again. Used by one thread at a time.
class MovingPicture::Reader
{
public:
    explicit Reader(const QString &path) : m_file(path)
    {
        if (!m_file.open(QFile::ReadOnly))
            throw Error(QString("Could not read %1: %2").arg(path, m_file.errorString()));
        m_reader.setDecideFormatFromContent(true);
    }

    Frame next(QSize size)
    {
        QImage image = m_reader.read();
        if (image.isNull()) {
            m_file.seek(0);
            m_reader.setDevice(&m_file);
            image = m_reader.read();
        }
        if (image.isNull())
            throw Error(QString("%1: %2").arg(m_file.fileName(), m_reader.errorString()));
        constexpr int mostPixels = 4'000'000; // so that dozens of them fit into the memory
        if (image.width() * image.height() > mostPixels)
            throw Error(m_file.fileName() + " is too large to be played.");
        constexpr int shortest = 20; // a picture that names no time would keep the machine busy
        return {images::shrunkToCover(image, size),
                milliseconds(std::max(m_reader.nextImageDelay(), shortest))};
    }

private:
    QFile m_file;
    QImageReader m_reader{&m_file};
};

MovingPicture::MovingPicture(QQuickItem *parent) : ImageView(parent)
{
    setMipmaps(false); // they take longer than they are seen
    m_screen.setItem(this);
    connect(&m_screen, &OnScreen::isSeenChanged, this, &MovingPicture::follow);
}

void MovingPicture::setSource(const QUrl &source)
{
    if (m_source == source)
        return;
    m_source = source;
    emit sourceChanged();
    setImage({});
    follow();
}

void MovingPicture::follow()
{
    m_playing.cancel();
    m_reader.reset();
    if (m_screen.isSeen() && !m_source.isEmpty())
        launch(play(), "MovingPicture");
}

QCoro::Task<> MovingPicture::play()
{
    const auto ticket = m_playing.next();
    m_reader = std::make_shared<Reader>(m_source.toLocalFile());
    QThreadPool &thread = threadsFor<MovingPicture, 1>(); // more of them would keep more freed memory
    auto due = steady_clock::now();
    while (true) {
        const QSize shown = (size() * window()->effectiveDevicePixelRatio()).toSize();
        auto reading = inBackground([=, reader = m_reader] { return reader->next(shown); }, &thread);
        const Frame frame = co_await alive(this, std::move(reading));
        auto waiting = QCoro::sleepUntil(std::max(due, steady_clock::now()));
        co_await alive(this, std::move(waiting));
        if (!m_playing.isCurrent(ticket))
            co_return;
        setImage(frame.image);
        due = steady_clock::now() + frame.time;
    }
}

} // namespace tindrel
