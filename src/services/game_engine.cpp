/*
 * Keeps the state of the game as the service last sent it over a live channel. The channel opens
 * when a session begins and closes when it ends, and its frames arrive in receive, which replaces
 * the state or shows a banner. Votes go out over the same channel, and their effect comes back as
 * events.
 */
#include "services/game_engine.h"

#include "core/overloaded.h"
#include "services/log.h"
#include "services/network.h"
#include "services/presenter.h"

namespace tindrel
{

namespace
{

// Both directions use this one form; a mismatch would shift the dates in the events.
constexpr auto dates = DateForm::secondsSince2001;

GameState firstState()
{
    GameState state;
    state.prompt = "astral projection";
    return state;
}

// What the user is told of an event; nothing of most.
std::optional<NotificationItem> bannerOf(const GameEvent &event)
{
    using Banner = std::optional<NotificationItem>;
    using enum NotificationItem::NotificationType;
    // The overloads for named events fit better than the generic one at the end, which takes the
    // rest. An event type without its own overload therefore compiles and stays silent.
    const Overloaded banner{
        [](const game::VotedImage &event) -> Banner {
            if (event.vote == 1)
                return {{.headline = "Voted for image", .iconImage = "checkmark.circle"}};
            // Any vote other than 1 counts as taken back.
            return {{.headline = "Removed vote for image", .iconImage = "xmark.circle"}};
        },
        [](const game::ImageVotedFor &) -> Banner {
            return {{.notificationType = success, .headline = "You Got a Vote!", .iconImage = "chevron.up"}};
        },
        [](const game::Failure &failure) -> Banner {
            return {{.notificationType = error,
                     .headline = failure.message,
                     .message = "Error Occurred",
                     .iconImage = "exclamationmark"}};
        },
        [](const game::DeletedImage &) -> Banner {
            return {{.notificationType = success, .headline = "Image was deleted", .iconImage = "trash"}};
        },
        [](const game::VotesExceeded &) -> Banner {
            return {{.notificationType = warning,
                     .headline = "Voted on too many images",
                     .message = "Only four votes per round are allowed",
                     .iconImage = "exclamationmark"}};
        },
        [](const auto &) -> Banner { return std::nullopt; },
    };
    return std::visit(banner, event);
}

} // namespace

GameEngine::GameEngine(Network &network, Presenter &presenter, Clock &clock, QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_presenter(presenter)
    , m_channel(clock)
    , m_state(firstState())
{
    connect(&m_channel, &LiveChannel::received, this, &GameEngine::receive);
    connect(&network.client, &RequestClient::answered, &m_channel, &LiveChannel::trySoon);
    connect(&network.session, &Session::began, this, [this] {
        const RequestClient &client = m_network.client;
        // A session can begin without a token; there is nothing to authenticate with then, and the
        // channel stays closed.
        if (client.token().isEmpty())
            return;
        // The greeting is a function, so the token is read when the message is made, not when the
        // channel is opened. It holds the client by reference, so the network must outlive the
        // channel.
        m_channel.open(m_network.endpoints.socketPath("/v1/game"),
                       [&client] { return toJson(GameEvent(game::Authenticate{client.token()}), dates); });
    });
    connect(&network.session, &Session::ended, this, [this] {
        m_channel.close();
        // The state is reset before the signal, so listeners already read the first state.
        m_state = firstState();
        emit stateChanged();
    });
}

void GameEngine::vote(const UserGeneratedImage &image, qint64 vote)
{
    // A failed send is reported like a missing connection. The state is not touched here.
    if (!isConnected() || !m_channel.send(toJson(GameEvent(game::VoteImage{image, vote}), dates)))
        throw Error("There is no connection to the game.");
}

void GameEngine::receive(const QByteArray &frame)
{
    try {
        const auto event = fromJson<GameEvent>(frame, dates);
        if (const auto *change = std::get_if<game::State>(&event)) {
            // The channel learns of its acceptance from a state that could be decoded, not from
            // just any frame.
            m_channel.accepted();
            m_state = change->state;
            emit stateChanged();
        }
        if (const auto banner = bannerOf(event))
            m_presenter.showNotification(*banner);
    } catch (const CodingError &error) {
        // A frame that cannot be decoded costs that one event; the channel stays open and the
        // state as it was.
        qCWarning(lcGame).noquote() << "Skipped an unknown event:" << error.message();
    }
}

} // namespace tindrel
