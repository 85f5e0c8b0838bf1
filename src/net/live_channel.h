#pragma once

#include "core/clock.h"
#include "core/latest.h"

#include <QObject>
#include <QUrl>
#include <QWebSocket>
#include <memory>

namespace tindrel
{

// A websocket that stays open while it is wanted. It greets the peer with its first frame; after each loss it
// waits and connects anew, waiting longer each time until the peer accepts it. There is never more than one
// socket. Frames are binary in both directions; text frames are skipped.
//
//   channel.open(endpoints.socketPath("/v1/heartbeat"), [this] { return toJson(authenticate()); });
//   connect(&channel, &LiveChannel::received, this, [this](const QByteArray &frame) { … });
//   channel.accepted();                   // once the peer has answered the greeting
class LiveChannel : public QObject
{
    Q_OBJECT

public:
    enum class State { closed, connecting, connected, offline };
    using Greeting = std::function<QByteArray()>;

    explicit LiveChannel(Clock &clock = Clock::system(), QObject *parent = nullptr);
    ~LiveChannel() override;

    void open(const QUrl &address, Greeting greeting);
    void close();

    // After a loss, instead of waiting longer: at once, or when five seconds are over.
    void tryNow();
    void trySoon();

    // The peer has accepted the greeting.
    void accepted();

    // False without a connection: nothing is kept for later.
    bool send(const QByteArray &frame);

    State state() const { return m_state; }

signals:
    void stateChanged();
    void received(const QByteArray &frame);
    void pulse(); // every five seconds while the socket is open

private:
    void connectNow();
    void drop();
    void lose(const QString &reason);
    void wait(Latest::Ticket ticket);
    void beat(Latest::Ticket ticket);
    void setState(State state);

    Clock &m_clock;
    QUrl m_address;
    Greeting m_greeting;
    std::unique_ptr<QWebSocket> m_socket;
    Latest m_connection;               // timers of an earlier connection do nothing
    std::chrono::milliseconds m_retry; // the pause after the next loss
    std::chrono::milliseconds m_pause{0};
    std::chrono::milliseconds m_silence{0};
    int m_frames = 0; // since the last beat
    State m_state = State::closed;
};

} // namespace tindrel
