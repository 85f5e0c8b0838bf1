#pragma once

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

    // Both return once the sound has begun, or was stopped, and throw when there is nothing to play it with. What plays
    // goes on until then.
    QCoro::Task<> speak(QString text);
    QCoro::Task<> playAudio(QList<QUrl> recordings); // one after another

    Q_INVOKABLE void pausePlayback(); // for good: nothing goes on with it

    bool isPlaying() const { return m_player.joinable() || m_fetching.stop_possible(); } // or is about to

signals:
    void isPlayingChanged();

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override; // of the application, while it plays

private:
    struct Recordings;
    using Fetching = QCoro::Task<std::shared_ptr<Recordings>>;

    std::stop_token beginToFetch();
    Fetching speech(QString text, std::stop_token stop);
    static Fetching fetch(QList<QUrl> addresses, std::stop_token stop);
    QCoro::Task<> playOnceThere(Fetching fetching, std::stop_token stop);
    void play(const std::shared_ptr<Recordings> &recordings);
    void announce(); // that isPlaying has changed

    Network &m_network;
    std::stop_source m_fetching{std::nostopstate}; // while something is fetched
    std::jthread m_player;                         // while it plays
};

} // namespace tindrel
