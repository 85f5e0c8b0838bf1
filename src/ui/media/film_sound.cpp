#include "ui/media/film_sound.h"

#include "core/task.h"
#include "core/threads.h"
#include "store/sound/sound_reader.h"

#include <cmath>
#include <optional>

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
    while (true) {
        std::optional<double> begin; // where it joins the film, as soon as there is a loudspeaker
        const auto next = [&] {
            if (!begin)
                sound.seek(*(begin = secondsNow() - shared.start));
            std::vector<float> samples = sound.next();
            for (float &sample : samples)
                sample *= shared.volume;
            return samples;
        };
        // The pictures begin together with it. Later they hardly give way: it joins in anew if it has stopped.
        const auto follow = [&](double heard) {
            constexpr double beginning = 0.5, longestDelay = 0.5, gently = 0.001;
            const double delay = secondsNow() - shared.start - *begin - heard;
            if (heard > beginning && std::abs(delay) > longestDelay)
                throw Error("The sound stands still.");
            shared.start = shared.start + (heard > beginning ? delay * gently : delay);
        };
        try {
            playSound(form, stop, next, follow);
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
    return threadsFor<FilmSound, 32>(); // sound mostly waits
}

} // namespace tindrel
