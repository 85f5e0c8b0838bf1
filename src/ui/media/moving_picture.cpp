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

// Reads the file of a moving picture, from frame to frame. Used by one thread at a time.
class MovingPicture::Reader
{
public:
    explicit Reader(const QString &path) : m_file(path)
    {
        if (!m_file.open(QFile::ReadOnly))
            throw Error(QString("Could not read %1: %2").arg(path, m_file.errorString()));
        m_reader.setDecideFormatFromContent(true);
    }

    // None after the last one, and of a file that holds several pictures of which none moves.
    std::optional<Frame> next(QSize size)
    {
        if (!m_reader.supportsAnimation())
            return std::nullopt;
        QImage image = m_reader.read();
        if (image.isNull()) {
            if (!startAgain())
                return std::nullopt;
            image = m_reader.read();
        }
        if (image.isNull())
            throw Error(QString("%1: %2").arg(m_file.fileName(), m_reader.errorString()));
        constexpr int mostPixels = 4'000'000; // so that dozens of them fit into the memory
        if (image.width() * image.height() > mostPixels)
            throw Error(m_file.fileName() + " is too large to be played.");
        constexpr int shortest = 20; // a picture that names no time would keep the machine busy
        return Frame{images::shrunkToCover(image, size),
                     milliseconds(std::max(m_reader.nextImageDelay(), shortest))};
    }

private:
    bool startAgain() // as often as the file says
    {
        if (!m_repeats)
            m_repeats = m_reader.loopCount(); // -1 is for ever
        if (*m_repeats == m_done)
            return false;
        ++m_done;
        m_file.seek(0);
        m_reader.setDevice(&m_file);
        return true;
    }

    QFile m_file;
    QImageReader m_reader{&m_file};
    std::optional<int> m_repeats; // after the first time
    int m_done = 0;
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
    m_reader.reset();
    m_next.reset();
    follow();
}

void MovingPicture::follow()
{
    m_playing.cancel();
    if (m_screen.isSeen() && !m_source.isEmpty())
        launch(play(), "MovingPicture");
}

QCoro::Task<> MovingPicture::play()
{
    const auto ticket = m_playing.next();
    auto due = steady_clock::now();
    while (true) {
        if (!m_next)
            co_await read();
        if (!m_next)
            co_return;
        auto waiting = QCoro::sleepUntil(std::max(due, steady_clock::now()));
        co_await alive(this, std::move(waiting));
        while (m_screen.isPainting()) {
            auto pause = QCoro::sleepFor(OnScreen::pause);
            co_await alive(this, std::move(pause));
        }
        if (!m_playing.isCurrent(ticket))
            co_return;
        setImage(m_next->image);
        due = steady_clock::now() + m_next->time;
        m_next.reset();
    }
}

QCoro::Task<> MovingPicture::read()
{
    if (!m_reader)
        m_reader = std::make_shared<Reader>(m_source.toLocalFile());
    const auto reader = m_reader;
    const QSize shown = (size() * window()->effectiveDevicePixelRatio()).toSize();
    QThreadPool &thread = threadsFor<MovingPicture, 1>(); // more of them would keep more freed memory
    auto reading = inBackground([=] { return reader->next(shown); }, &thread);
    std::optional<Frame> frame = co_await alive(this, std::move(reading));
    if (frame && m_reader == reader)
        m_next = std::move(frame);
}

} // namespace tindrel
