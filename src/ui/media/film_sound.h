#pragma once

#include <QThreadPool>
#include <atomic>
#include <memory>
#include <stop_token>

namespace tindrel
{

// The sound of a film, from a place in it until the object goes. Nobody ever waits for it: while there is no
// sound server it is missing, and it joins in again when there is one.
class FilmSound
{
public:
    FilmSound(const QString &file, double position, double volume);
    ~FilmSound();
    Q_DISABLE_COPY_MOVE(FilmSound)

    double position() const; // in seconds: what is heard now, or would be
    void setVolume(double volume) { m_shared->volume = float(volume); }

private:
    struct Shared {
        std::atomic<double> start; // the time at which the film's first moment was heard, or would have been
        std::atomic<float> volume;
    };
    static void play(const QString &file, Shared &shared, const std::stop_token &stop);

    std::shared_ptr<Shared> m_shared;
    std::stop_source m_stop;
};

double secondsNow(); // on a clock that never jumps

QThreadPool &filmThreads(); // which read films and their sound

} // namespace tindrel
