#include "features/assistant/read_aloud.h"

#include "core/background.h"
#include "core/web_address.h"
#include "features/assistant/log.h"
#include "net/transfer.h"
#include "services/network.h"
#include "store/sound/sound_reader.h"

#include <QAudioDevice>
#include <QMediaDevices>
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
    sound.resize(sound.size() + sampleRate / 2); // the device may drop what it still holds at the end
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
    if (QMediaDevices::defaultAudioOutput().isNull())
        throw Error("This machine has nothing to play sound with.");
    const auto ticket = m_newest.next();
    const double speed = playbackRate.value();
    qCInfo(lcAssistant).noquote() << "Rate:" << QString::number(speed, 'f', 1);
    auto fetching = inBackground([=] { return fetchSound(recordings, speed); });
    const std::vector<float> sound = co_await alive(this, std::move(fetching));
    if (m_newest.isCurrent(ticket))
        play(sound);
}

void ReadAloud::play(const std::vector<float> &sound)
{
    QAudioFormat format;
    format.setSampleRate(sampleRate);
    format.setChannelCount(1);
    format.setSampleFormat(QAudioFormat::Float);
    m_sound.setData(reinterpret_cast<const char *>(sound.data()), int(sound.size() * sizeof(float)));
    m_sound.open(QIODevice::ReadOnly);
    m_sink = std::make_unique<QAudioSink>(QMediaDevices::defaultAudioOutput(), format);
    connect(m_sink.get(), &QAudioSink::stateChanged, this, [this](QAudio::State state) {
        const bool isOver =
            state == QAudio::IdleState && m_sound.atEnd(); // a busy machine may pause in between
        if (isOver || state == QAudio::StoppedState)
            pausePlayback();
    });
    m_sink->start(&m_sound);
    emit isPlayingChanged();
}

void ReadAloud::pausePlayback()
{
    m_newest.cancel();
    if (!m_sink)
        return;
    m_sink->disconnect(this);
    m_sink->stop();
    m_sink.release()->deleteLater(); // it may be the one that says so
    m_sound.close();
    emit isPlayingChanged();
}

} // namespace tindrel
