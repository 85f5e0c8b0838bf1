#include "service/game.h"

#include "service/accounts.h"
#include "service/published.h"
#include "service/sample_pictures.h"

#include <QRandomGenerator>
#include <QTimer>

namespace tindrel::service
{

using namespace std::chrono_literals;

namespace
{

constexpr auto dates = DateForm::secondsSince2001;
constexpr int picturesInPlay = 8;
constexpr int otherPlayers = 6;

template <typename List>
const auto &anyOf(const List &list)
{
    return list.at(QRandomGenerator::global()->bounded(list.size()));
}

QString idOf(const UserGeneratedImage &image)
{
    return idText(image.id().value_or(QUuid()));
}

} // namespace

const QList<Game::Phase> &Game::phases()
{
    static const QList<Phase> all{{GameState::Starting(), 10s},
                                  {GameState::InProgress(), 40s},
                                  {GameState::Voting(), 55s},
                                  {GameState::Winner(), 15s}};
    return all;
}

Game::Game(Service &service) : QObject(&service), m_service(service)
{
    advance();
    service.onSocket("/v1/game", [this](QWebSocket *socket) { join(socket); });
}

void Game::run()
{
    m_runs = true;
    QTimer::singleShot(phases()[m_phase].length, this, [this] {
        advance();
        run();
    });
}

void Game::advance()
{
    m_phase = (m_phase + 1) % phases().size();
    const auto &[status, length] = phases()[m_phase];
    m_state.status = status;
    m_state.secondsRemaining = double(length.count());
    if (m_phase == 0)
        beginRound();
    else if (std::holds_alternative<GameState::Voting>(status))
        letOthersVote();
    else if (std::holds_alternative<GameState::Winner>(status))
        chooseWinners();
    sendStateToAll();
}

void Game::beginRound()
{
    m_state.prompt = samplePrompt(++m_round);
    m_state.startTime = QDateTime::currentDateTimeUtc();
    m_state.endTime = m_state.startTime.addSecs(120);
    m_state.votedImages.clear();
    for (const UserGeneratedImage &image : publishedImages(m_service).mid(0, picturesInPlay))
        m_state.votedImages.insert(idOf(image), {image, {}});
}

void Game::letOthersVote()
{
    const QStringList pictures = m_state.votedImages.keys();
    for (int vote = 0; vote < 2 * otherPlayers && !pictures.isEmpty(); ++vote)
        m_state.votedImages[anyOf(pictures)].votees.append(QUuid::createUuid());
}

void Game::chooseWinners()
{
    GameState::Winner winner;
    for (const VotedImage &image : std::as_const(m_state.votedImages)) {
        if (image.voteCount() > 0)
            winner._0.append({image.image, image.voteCount()});
    }
    m_state.status = winner;
}

void Game::join(QWebSocket *socket)
{
    connect(socket, &QWebSocket::disconnected, this, [this, socket] { m_players.remove(socket); });
    readFrames(socket, [this, socket](const QByteArray &frame) {
        receive(socket, fromJson<GameEvent>(frame, dates));
    });
}

void Game::receive(QWebSocket *socket, const GameEvent &event)
{
    if (const auto *greeting = std::get_if<game::Authenticate>(&event)) {
        const QString account = accountOf(m_service.state(), "Bearer " + greeting->token.toUtf8());
        if (account.isEmpty()) {
            socket->close(QWebSocketProtocol::CloseCodePolicyViolated);
            return;
        }
        m_players.insert(socket, account);
        sendState(socket);
        if (m_runs)
            QTimer::singleShot(1min, this, [this, account] { voteForPictureOf(account); });
    } else if (const auto *given = std::get_if<game::VoteImage>(&event)) {
        vote(socket, *given);
    }
}

void Game::vote(QWebSocket *socket, const game::VoteImage &vote)
{
    const QUuid player(m_players.value(socket));
    const auto image = m_state.votedImages.find(idOf(vote.image));
    if (player.isNull() || image == m_state.votedImages.end()) {
        send(socket, game::Failure{"This picture takes no part in the round."});
        return;
    }
    const auto given = std::ranges::count_if(
        m_state.votedImages, [&](const VotedImage &other) { return other.votees.contains(player); });
    const bool isNew = !image->votees.contains(player);
    if (vote.vote == 1 && isNew && given == votesPerRound) {
        send(socket, game::VotesExceeded{});
        return;
    }
    image->votees.removeAll(player);
    if (vote.vote == 1)
        image->votees.append(player);
    send(socket, game::VotedImage{image->image, vote.vote});
    if (vote.vote == 1 && isNew)
        voteFor(image->image);
    sendStateToAll();
}

void Game::voteFor(const UserGeneratedImage &image)
{
    const QString author = image.user.id ? idText(*image.user.id) : QString();
    m_lastVoteFor.insert(author, QDateTime::currentDateTimeUtc());
    for (QWebSocket *socket : m_players.keys(author))
        send(socket, game::ImageVotedFor{image, 1});
}

void Game::welcome(const UserGeneratedImage &image)
{
    if (m_runs)
        QTimer::singleShot(30s, this, [this, image] { voteFor(image); });
}

void Game::voteForPictureOf(const QString &account)
{
    constexpr auto pause = 10min;
    if (m_players.keys(account).isEmpty())
        return;
    const QDateTime last = m_lastVoteFor.value(account);
    const qint64 rested = last.isValid() ? last.secsTo(QDateTime::currentDateTimeUtc()) : pause / 1s;
    QList<UserGeneratedImage> own = publishedImages(m_service);
    own.removeIf([&](const UserGeneratedImage &image) { return image.user.id != QUuid(account); });
    const bool isTime = rested >= pause / 1s;
    if (isTime && !own.isEmpty())
        voteFor(anyOf(own));
    QTimer::singleShot(isTime ? pause : pause - rested * 1s, this,
                       [this, account] { voteForPictureOf(account); });
}

void Game::send(QWebSocket *socket, const GameEvent &event) const
{
    socket->sendBinaryMessage(toJson(event, dates));
}

void Game::sendState(QWebSocket *socket) const
{
    GameState state = m_state;
    state.authenticated = true;
    state.activeUsers = m_players.size() + otherPlayers;
    send(socket, game::State{state});
}

void Game::sendStateToAll() const
{
    for (QWebSocket *socket : m_players.keys())
        sendState(socket);
}

} // namespace tindrel::service
