#pragma once

#include "net/live_channel.h"
#include "records/game.h"

namespace tindrel
{

class Network;
class Presenter;

// Takes part in the live game while somebody is signed in, and tells them of votes.
class GameEngine : public QObject
{
    Q_OBJECT

public:
    GameEngine(Network &network, Presenter &presenter, Clock &clock = Clock::system(),
               QObject *parent = nullptr);

    const GameState &state() const { return m_state; } // as the service sent it last
    bool isConnected() const { return m_channel.state() == LiveChannel::State::connected; }

    void tryNow() { m_channel.tryNow(); }

    // 1 is a vote, 0 takes it back. Throws an Error without a connection.
    void vote(const UserGeneratedImage &image, qint64 vote);

signals:
    void stateChanged();

private:
    void receive(const QByteArray &frame);

    Network &m_network;
    Presenter &m_presenter;
    LiveChannel m_channel;
    GameState m_state;
};

} // namespace tindrel
