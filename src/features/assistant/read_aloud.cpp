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

namespace tindrel
{
namespace
{

constexpr int sampleRate = 44100;

std::vector<float> fetchSound(const QList<QUrl> &recordings, double speed)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("speech");
    std::vector<float> sound;
    for (const QUrl &recording : recordings) {
        downloadFile(recording, file);
        const std::vector<float> samples = readSound(file, sampleRate, speed);
        sound.insert(sound.end(), samples.begin(), samples.end());
        QFile::remove(file);
    }
    return sound;
}

} // namespace

ReadAloud::ReadAloud(Network &network, QObject *parent) : QObject(parent), m_network(network) {}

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
    auto looking = inBackground(requireSpeaker);
    co_await alive(this, std::move(looking));
    const double speed = playbackRate.value();
    qCInfo(lcAssistant).noquote() << "Rate:" << QString::number(speed, 'f', 1);
    auto fetching = inBackground([=] { return fetchSound(recordings, speed); });
    std::vector<float> sound = co_await alive(this, std::move(fetching));
    if (m_newest.isCurrent(ticket))
        play(std::move(sound));
}

void ReadAloud::play(std::vector<float> sound)
{
    m_player = std::jthread([this, sound = std::move(sound)](const std::stop_token &stop) {
        std::span<const float> rest = sound;
        const auto next = [&] {
            const auto piece = rest.first(std::min<size_t>(rest.size(), sampleRate / 10));
            rest = rest.subspan(piece.size());
            return std::vector<float>(piece.begin(), piece.end());
        };
        try {
            playSound({sampleRate}, stop, next);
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
    if (!isPlaying())
        return;
    m_player = {};
    qApp->removeEventFilter(this);
    emit isPlayingChanged();
}

} // namespace tindrel
