#include "features/assistant/read_aloud.h"

#include "core/background.h"
#include "core/web_address.h"
#include "features/assistant/log.h"
#include "net/transfer.h"
#include "services/network.h"
#include "store/sound/sound_reader.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QTemporaryDir>
#include <deque>

namespace tindrel
{
namespace
{

constexpr int sampleRate = 44100;

} // namespace

// What is still to be heard. An hour of it would fill the memory, so it is read from the files meanwhile.
struct ReadAloud::Recordings {
    Recordings(const QList<QUrl> &addresses, double speed, const std::stop_token &stop)
    {
        constexpr qint64 mostBytes = 100'000'000;
        for (const QUrl &address : addresses) {
            const QString file = folder.filePath(QString::number(sounds.size()));
            downloadFile(address, file, {.stop = stop, .mostBytes = mostBytes});
            sounds.emplace_back(file, SoundForm{sampleRate}, speed);
        }
    }

    std::vector<float> next()
    {
        std::vector<float> piece;
        while (!sounds.empty() && (piece = sounds.front().next()).empty())
            sounds.pop_front();
        return piece;
    }

    QTemporaryDir folder;
    std::deque<SoundReader> sounds;
};

ReadAloud::ReadAloud(Network &network, QObject *parent) : QObject(parent), m_network(network) {}

ReadAloud::~ReadAloud()
{
    m_fetching.request_stop();
}

QCoro::Task<> ReadAloud::speak(QString text)
{
    const std::stop_token stop = beginToFetch();
    return playOnceThere(speech(text, stop), stop);
}

QCoro::Task<> ReadAloud::playAudio(QList<QUrl> recordings)
{
    const std::stop_token stop = beginToFetch();
    return playOnceThere(fetch(recordings, stop), stop);
}

std::stop_token ReadAloud::beginToFetch()
{
    m_fetching.request_stop();
    m_fetching = {};
    announce();
    return m_fetching.get_token();
}

ReadAloud::Fetching ReadAloud::speech(QString text, std::stop_token stop)
{
    const Speech::Request request{"Joanna", {Speech::Conversational{text}}};
    const QStringList addresses = co_await alive(this, m_network.account.synthesizeSpeech(request));
    QList<QUrl> recordings;
    QStringList places; // a query may hold a key
    for (const QString &address : addresses) {
        recordings.append(requireWebAddress(address));
        places.append(recordings.last().toString(QUrl::RemoveUserInfo | QUrl::RemoveQuery));
    }
    qCInfo(lcAssistant) << places;
    co_return co_await fetch(recordings, stop);
}

ReadAloud::Fetching ReadAloud::fetch(QList<QUrl> addresses, std::stop_token stop)
{
    QThreadPool &threads = threadsFor<ReadAloud, 32>(); // both wait for a server
    co_await inBackground(requireSpeaker, &threads);
    const double speed = playbackRate.value();
    qCInfo(lcAssistant).noquote() << "Rate:" << QString::number(speed, 'f', 1);
    auto fetching =
        inBackground([=] { return std::make_shared<Recordings>(addresses, speed, stop); }, &threads);
    co_return co_await fetching;
}

QCoro::Task<> ReadAloud::playOnceThere(Fetching fetching, std::stop_token stop)
{
    std::shared_ptr<Recordings> recordings;
    try {
        recordings = co_await alive(this, std::move(fetching));
    } catch (...) {
        if (stop.stop_requested())
            co_return; // nobody waits for it, and this may be gone
        m_fetching = std::stop_source(std::nostopstate);
        announce();
        throw;
    }
    if (!stop.stop_requested())
        play(recordings);
}

void ReadAloud::play(const std::shared_ptr<Recordings> &recordings)
{
    m_fetching = std::stop_source(std::nostopstate);
    m_player = {}; // what was heard until now
    m_player = std::jthread([this, recordings](const std::stop_token &stop) {
        try {
            playSound({sampleRate}, stop, [&] { return recordings->next(); });
        } catch (const Cancelled &) {
            return;
        } catch (const Error &error) {
            qCWarning(lcAssistant).noquote() << error.message();
        }
        QMetaObject::invokeMethod(this, [this, stop] {
            if (stop.stop_requested())
                return;
            m_player = {};
            announce();
        });
    });
    announce();
}

bool ReadAloud::eventFilter(QObject *, QEvent *event)
{
    const auto *press = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event) : nullptr;
    if (!press || press->keyCombination() != (Qt::CTRL | Qt::Key_Period))
        return false;
    pausePlayback();
    return true;
}

void ReadAloud::pausePlayback()
{
    m_fetching.request_stop();
    m_fetching = std::stop_source(std::nostopstate);
    m_player = {};
    announce();
}

void ReadAloud::announce()
{
    if (isPlaying())
        qApp->installEventFilter(this);
    else
        qApp->removeEventFilter(this);
    emit isPlayingChanged();
}

} // namespace tindrel
