/*
 * Opens a film on filmThreads() and reads its frames there one at a time, while the view's own
 * thread decides when each is shown. follow() works out whether the film may run, run() switches
 * clock and sound, and advance() does what is due: it starts a read, sets the timer, shows a frame
 * or ends the film. A finished read() calls follow() again, which keeps the cycle going. Whoever
 * comes back from a background task first compares the source or the reader, since another film
 * may have taken its place.
 */
#include "ui/media/film_view.h"

#include "core/background.h"

#include <cmath>

namespace tindrel
{

FilmView::FilmView(QQuickItem *parent) : ImageView(parent)
{
    setMipmaps(false); // they take longer than they are seen
    m_screen.setItem(this);
    m_due.setSingleShot(true);
    m_due.setTimerType(Qt::PreciseTimer);
    m_due.callOnTimeout(this, &FilmView::advance);
    connect(this, &FilmView::steered, this, &FilmView::follow);
    connect(&m_screen, &OnScreen::isSeenChanged, this, &FilmView::follow);
}

FilmView::~FilmView()
{
    m_film.search.request_stop();
}

void FilmView::setSource(const QUrl &source)
{
    if (m_source == source)
        return;
    m_source = source;
    emit sourceChanged();
    close();
    if (!source.isEmpty())
        launch(open(), "FilmView");
}

void FilmView::close(const QString &problem)
{
    // This comes before the position is cleared, because run() writes the clock's last reading
    // into m_position.
    run(false);
    m_position = 0;
    m_film.search.request_stop();
    m_film = {};
    m_error = problem;
    setImage({});
    emit opened();
    emit positionChanged();
}

QCoro::Task<> FilmView::open()
{
    const QUrl source = m_source;
    Film film;
    QString problem;
    auto opening = inBackground(
        [file = source.toLocalFile()] {
            Film film{.reader = std::make_shared<VideoReader>(file)};
            film.length = film.reader->length();
            film.sounds = film.reader->hasSound();
            film.next = film.reader->next();
            if (!film.next)
                throw Error("This video has no pictures.");
            film.first = film.next->time;
            return film;
        },
        &filmThreads());
    try {
        film = co_await alive(this, std::move(opening));
    } catch (const Cancelled &) {
        throw;
    } catch (const Error &error) {
        problem = error.message();
    }
    // The source may have changed meanwhile, or gone from A to B and back to A: then two openings
    // of A are under way, and the later to arrive finds the film ready.
    if (m_source != source || isReady())
        co_return;
    if (!problem.isEmpty()) {
        close(problem);
        co_return;
    }
    m_film = std::move(film);
    show(*std::exchange(m_film.next, std::nullopt));
    emit opened();
    follow();
}

QCoro::Task<> FilmView::read()
{
    constexpr double longestLeap = 0.5; // on a slow machine something moves at least
    const auto reader = m_film.reader;
    const bool seeks = std::exchange(m_film.isSought, false);
    // If the clock is at 10 while the frame of 3 is still seen, this asks for 3.5, so a slow
    // reader catches up in steps.
    const double time = seeks ? m_position : std::min(position(), m_film.shown + longestLeap);
    m_film.isReading = true;
    // A stop source that was used stays stopped, so each read needs a new one for seek() and
    // close() to reach.
    m_film.search = {};
    auto reading = inBackground(
        [=, stop = m_film.search.get_token()] {
            if (seeks)
                reader->seek(time);
            return reader->next(time, stop);
        },
        &filmThreads());
    std::optional<VideoFrame> frame;
    QString problem;
    try {
        frame = co_await alive(this, std::move(reading));
    } catch (const Cancelled &) {
        throw;
    } catch (const Error &error) {
        problem = error.message();
    }
    if (m_film.reader != reader)
        co_return;
    if (!problem.isEmpty()) {
        close(problem);
        co_return;
    }
    m_film.isReading = false;
    // If seek() was called during the read, this frame belongs to the old place. It is dropped,
    // and follow() leads to the next read.
    if (!m_film.isSought) {
        m_film.isOver = !frame;
        if (seeks && frame)
            show(*frame);
        else
            m_film.next = frame;
    }
    follow();
}

void FilmView::show(const VideoFrame &frame)
{
    m_film.shown = frame.time;
    setImage(frame.image);
    emit positionChanged();
}

double FilmView::position() const
{
    if (!m_isRunning)
        return m_position;
    return m_sound ? m_sound->position() : secondsNow() - m_start;
}

void FilmView::seek(double seconds)
{
    run(false);
    m_position = seconds;
    m_film.search.request_stop();
    m_film.next.reset();
    m_film.isSought = true;
    m_film.hasEnded = false;
    emit positionChanged();
    advance();
}

void FilmView::follow()
{
    if (m_film.hasEnded && m_isPlaying && !isStill())
        return seek(0);
    const bool rests = m_isMuted && !m_screen.isSeen();
    // A read while the clock stands holds back the start until its frame is there; one while it
    // runs is only reading ahead.
    const bool isSeeking = m_film.isSought || (m_film.isReading && !m_isRunning);
    run(m_isPlaying && isReady() && !isSeeking && !m_film.hasEnded && !rests);
    advance();
}

// After its end, it would be the same once more.
bool FilmView::isStill() const
{
    return m_film.shown == m_film.first && (m_isMuted || !m_film.sounds);
}

void FilmView::run(bool isRunning)
{
    // The place must be taken before the flag and the sound change, as position() depends on both.
    // At clock time 100 and place 4, m_start becomes 96, so a film that is muted while it runs
    // goes on from the same place.
    m_position = position();
    m_start = secondsNow() - m_position;
    m_isRunning = isRunning;
    if (!isRunning || m_isMuted)
        m_sound.reset();
    else if (m_sound)
        m_sound->setVolume(m_volume);
    else
        m_sound = std::make_unique<FilmSound>(m_source.toLocalFile(), m_position, m_volume);
}

void FilmView::advance()
{
    m_due.stop();
    if (!isReady() || m_film.isReading)
        return;
    if (m_film.isSought || (!m_film.next && !m_film.isOver)) {
        launch(read(), "FilmView");
        return;
    }
    if (!m_isRunning)
        return;
    const double wait = (m_film.next ? m_film.next->time : m_film.length) - position();
    if (wait > 0) {
        constexpr double longest = 0.25; // the place moves on, however long a picture stays
        // Rounded up, so that the timer doesn't fire early: 0.0104 seconds become 11 milliseconds.
        m_due.start(int(std::ceil(std::min(wait, longest) * 1000)));
        if (wait > longest)
            emit positionChanged();
    } else if (m_film.next && m_screen.isPainting()) {
        m_due.start(OnScreen::pause);
    } else if (m_film.next) {
        show(*std::exchange(m_film.next, std::nullopt));
        advance();
    } else {
        run(false);
        // Set before the signals, so that a handler which seeks can clear it again.
        m_film.hasEnded = true;
        emit positionChanged();
        emit ended();
        follow();
    }
}

} // namespace tindrel
