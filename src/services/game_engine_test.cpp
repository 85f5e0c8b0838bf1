#include "services/game_engine.h"

#include "service/fresh_service.h"
#include "service/game.h"
#include "services/network.h"
#include "services/presenter.h"
#include "support/outcome.h"
#include "support/secret_service.h"
#include "support/wound_clock.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;
using tests::outcome;

struct LiveGame : testing::Test {
    LiveGame()
    {
        tests::usePrivateBus();
        network = std::make_unique<Network>(Endpoints::current(), clock);
        game = std::make_unique<GameEngine>(*network, presenter, clock);
    }

    template <typename Condition>
    static bool comesTrue(Condition condition)
    {
        return QTest::qWaitFor(condition, 20'000);
    }
    void signIn(const QString &email)
    {
        outcome(network->session.signIn(email, service::samplePassword));
        ASSERT_TRUE(comesTrue([&] { return game->isConnected(); }));
    }
    bool tells(const QString &headline)
    {
        return comesTrue([&] { return presenter.notification().headline == headline; });
    }
    qsizetype votes(const QString &account) const
    {
        qsizetype count = 0;
        for (const VotedImage &image : server().state().votedImages)
            count += image.votees.count(QUuid(account));
        return count;
    }
    service::Game &server() const { return *service::Game::of(service.service); }

    service::FreshService service;
    tests::WoundClock clock;
    Presenter presenter;
    std::unique_ptr<Network> network;
    std::unique_ptr<GameEngine> game;
};

} // namespace

TEST_F(LiveGame, FollowsTheSession)
{
    EXPECT_THROW(game->vote({}, 1), Error);
    signIn(service::sampleEmail);
    EXPECT_TRUE(game->state().authenticated);
    server().advance();
    EXPECT_TRUE(comesTrue([&] { return displayText(game->state().status) == "In Progress"; }));

    const QList<VotedImage> images = game->state().votedImages.values();
    for (int vote = 0; vote < 4; ++vote)
        game->vote(images[vote].image, 1);
    ASSERT_TRUE(tells("Voted for image"));
    EXPECT_TRUE(comesTrue([&] { return votes(service.sampleAccount()) == 4; }));
    game->vote(images[4].image, 1);
    EXPECT_TRUE(tells("Voted on too many images"));
    EXPECT_EQ(presenter.notification().notificationType, NotificationItem::warning);
    game->vote(images[0].image, 0);
    EXPECT_TRUE(tells("Removed vote for image"));
    EXPECT_EQ(votes(service.sampleAccount()), 3);

    // Another account votes under its own name.
    const QString other = service::addAccount(service->state(), "ben@tindrel.example",
                                              service::samplePassword, {{"terms", true}, {"privacy", true}});
    network->session.signOut();
    ASSERT_TRUE(comesTrue([&] { return !game->isConnected(); }));
    EXPECT_FALSE(game->state().authenticated);
    signIn("ben@tindrel.example");
    game->vote(images[0].image, 1);
    EXPECT_TRUE(comesTrue([&] { return votes(other) == 1; }));
    EXPECT_EQ(votes(service.sampleAccount()), 3);
}

TEST_F(LiveGame, SurvivesWhatItDoesNotKnowAndComesBackAfterALoss)
{
    QPointer<QWebSocket> peer;
    int connections = 0;
    service->onSocket("/v1/game", [&](QWebSocket *socket) {
        peer = socket;
        ++connections;
        const auto state = toJson(GameEvent(game::State{}), DateForm::secondsSince2001);
        QObject::connect(socket, &QWebSocket::binaryMessageReceived, socket,
                         [socket, state] { socket->sendBinaryMessage(state); });
    });
    signIn(service::sampleEmail);
    peer->sendBinaryMessage(R"({"later":{}})");
    peer->sendTextMessage(R"({"deletedImage":{}})");
    peer->sendBinaryMessage(R"({"error":{"message":"The lights went out"}})");
    ASSERT_TRUE(tells("The lights went out"));
    EXPECT_EQ(connections, 1);

    for (int loss = 1; loss <= 3; ++loss) {
        peer->close();
        ASSERT_TRUE(comesTrue([&] { return !game->isConnected(); }));
        clock.wind(5s); // never longer, as it was accepted each time
        ASSERT_TRUE(comesTrue([&] { return game->isConnected(); }));
    }
}

TEST_F(LiveGame, TellsTheAuthorOfAVote)
{
    signIn(service::sampleEmail);
    UserGeneratedImage image;
    image.user.id = QUuid(service.sampleAccount());
    server().voteFor(image);
    EXPECT_TRUE(tells("You Got a Vote!"));
}

} // namespace tindrel
