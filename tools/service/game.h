#pragma once

#include "records/game.h"
#include "service/service.h"

namespace tindrel::service
{

// The server's side of the live game: rounds with the newest pictures, and other players who vote. It moves
// only when it is told to, or by itself once run() was called.
class Game : public QObject
{
    Q_OBJECT

public:
    static constexpr int votesPerRound = 4;

    explicit Game(Service &service);
    static Game *of(const Service &service) { return service.findChild<Game *>(); }

    void run();     // a round takes two minutes
    void advance(); // to the next phase

    // Somebody votes for a picture, and its author hears of it.
    void voteFor(const UserGeneratedImage &image);
    void welcome(const UserGeneratedImage &image); // just published: its first vote comes soon

    const GameState &state() const { return m_state; }

private:
    struct Phase {
        GameState::Status status;
        std::chrono::seconds length;
    };
    static const QList<Phase> &phases();

    void join(QWebSocket *socket);
    void receive(QWebSocket *socket, const GameEvent &event);
    void vote(QWebSocket *socket, const game::VoteImage &vote);
    void voteForPictureOf(const QString &account); // now, and every ten minutes while they are there
    void beginRound();
    void letOthersVote();
    void chooseWinners();

    void send(QWebSocket *socket, const GameEvent &event) const;
    void sendState(QWebSocket *socket) const;
    void sendStateToAll() const;

    Service &m_service;
    GameState m_state;
    int m_round = -1;
    qsizetype m_phase = -1;
    bool m_runs = false;
    QMap<QWebSocket *, QString> m_players;  // with their accounts
    QMap<QString, QDateTime> m_lastVoteFor; // a picture of each account
};

} // namespace tindrel::service
