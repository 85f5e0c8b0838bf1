#include "ui/media/film_sound.h"

#include "core/task.h"
#include "store/sound/sound_reader.h"

#include <QCoreApplication>

namespace tindrel
{

FilmSound::FilmSound(const QString &file, double position, double volume)
    : m_shared(std::make_shared<Shared>(secondsNow() - position, float(volume)))
{
    filmThreads().start([file, shared = m_shared, stop = m_stop.get_token()] {
        try {
            play(file, *shared, stop);
        } catch (const Error &) { // stopped, or a silent film
        }
    });
}

FilmSound::~FilmSound()
{
    m_stop.request_stop();
}

double FilmSound::position() const
{
    return secondsNow() - m_shared->start;
}

void FilmSound::play(const QString &file, Shared &shared, const std::stop_token &stop)
{
    const SoundForm form{48000, 2};
    SoundReader sound(file, form);
    const auto next = [&] {
        std::vector<float> samples = sound.next();
        for (float &sample : samples)
            sample *= shared.volume;
        return samples;
    };
    while (true) {
        const double begin = secondsNow() - shared.start;
        try {
            sound.seek(begin);
            playSound(form, stop, next, [&](double heard) { shared.start = secondsNow() - begin - heard; });
            return;
        } catch (const Cancelled &) {
            throw;
        } catch (const Error &) {
            waitForDevices(stop);
        }
    }
}

double secondsNow()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

QThreadPool &filmThreads()
{
    static QThreadPool threads;
    [[maybe_unused]] static const bool isReady = [] {
        threads.setMaxThreadCount(32); // sound mostly waits
        qAddPostRoutine([] { threads.waitForDone(); });
        return true;
    }();
    return threads;
}

} // namespace tindrel
