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
    const auto ticket = m_newest.next();
    const Speech::Request request{"Joanna", {Speech::Conversational{text}}};
    const QStringList addresses = co_await alive(this, m_network.account.synthesizeSpeech(request));
    if (!m_newest.isCurrent(ticket))
        co_return;
    QList<QUrl> recordings;
    QStringList places; // a query may hold a key
    for (const QString &address : addresses) {
        recordings.append(requireWebAddress(address));
        places.append(recordings.last().toString(QUrl::RemoveUserInfo | QUrl::RemoveQuery));
    }
    qCInfo(lcAssistant) << places;
    co_await playAudio(recordings);
}

QCoro::Task<> ReadAloud::playAudio(QList<QUrl> recordings)
{
    pausePlayback();
    const auto ticket = m_newest.next();
    m_fetching = {};
    const std::stop_token stop = m_fetching.get_token();
    QThreadPool &threads = threadsFor<ReadAloud, 32>(); // both wait for a server
    auto looking = inBackground(requireSpeaker, &threads);
    co_await alive(this, std::move(looking));
    const double speed = playbackRate.value();
    qCInfo(lcAssistant).noquote() << "Rate:" << QString::number(speed, 'f', 1);
    auto fetching =
        inBackground([=] { return std::make_shared<Recordings>(recordings, speed, stop); }, &threads);
    const auto fetched = co_await alive(this, std::move(fetching));
    if (m_newest.isCurrent(ticket))
        play(fetched);
}

void ReadAloud::play(const std::shared_ptr<Recordings> &recordings)
{
    m_player = std::jthread([this, recordings](const std::stop_token &stop) {
        try {
            playSound({sampleRate}, stop, [&] { return recordings->next(); });
        } catch (const Cancelled &) {
            return;
        } catch (const Error &error) {
            qCWarning(lcAssistant).noquote() << error.message();
        }
        QMetaObject::invokeMethod(this, [this, stop] {
            if (!stop.stop_requested())
                pausePlayback();
        });
    });
    qApp->installEventFilter(this);
    emit isPlayingChanged();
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
    m_newest.cancel();
    m_fetching.request_stop();
    if (!isPlaying())
        return;
    m_player = {};
    qApp->removeEventFilter(this);
    emit isPlayingChanged();
}

} // namespace tindrel
