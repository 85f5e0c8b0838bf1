#pragma once

#include "core/latest.h"
#include "core/setting.h"
#include "core/task.h"

#include <QUrl>
#include <QtQml/qqmlregistration.h>
#include <memory>
#include <stop_token>
#include <thread>

namespace tindrel
{

class Network;

inline const Setting<bool> dictate{"dictate", false}; // answers are read aloud
inline const Setting<double> playbackRate{"playback_rate", 1.0, {{0.5, 2.0}}};

// Lets the service speak a text, and plays that. Ctrl+. ends it on every page.
class ReadAloud : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("LLMEngine has it")
    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY isPlayingChanged)

public:
    explicit ReadAloud(Network &network, QObject *parent = nullptr);
    ~ReadAloud() override;

    // Both return once the sound has begun, and throw when there is nothing to play it with.
    QCoro::Task<> speak(QString text);
    QCoro::Task<> playAudio(QList<QUrl> recordings); // one after another

    Q_INVOKABLE void pausePlayback(); // for good: nothing goes on with it

    bool isPlaying() const { return m_player.joinable(); }

signals:
    void isPlayingChanged();

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override; // of the application, while it plays

private:
    struct Recordings;
    void play(const std::shared_ptr<Recordings> &recordings);

    Network &m_network;
    Latest m_newest;
    std::stop_source m_fetching;
    std::jthread m_player; // while it plays
};

} // namespace tindrel
