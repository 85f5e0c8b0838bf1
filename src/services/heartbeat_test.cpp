#include "services/network.h"

#include "service/fresh_service.h"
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

struct Heartbeats : testing::Test {
    Heartbeats()
    {
        tests::usePrivateBus();
        service->onSocket("/v1/heartbeat", [this](QWebSocket *socket) { answer(socket); });
        network = std::make_unique<Network>(Endpoints::current(), clock);
        outcome(network->session.signIn(service::sampleEmail, service::samplePassword));
    }

    bool arrives(const QByteArray &frame)
    {
        return QTest::qWaitFor([&] { return frames.contains(frame); }, 2000);
    }
    bool becomes(HeartbeatStatus status)
    {
        return QTest::qWaitFor([&] { return network->heartbeat.status() == status; }, 2000);
    }
    bool connects(int times)
    {
        return QTest::qWaitFor([&] { return connections == times; }, 2000);
    }
    void accept()
    {
        ASSERT_TRUE(QTest::qWaitFor([&] { return !frames.isEmpty(); }));
        peer->sendBinaryMessage(R"({"connected":{}})");
        ASSERT_TRUE(becomes(HeartbeatStatus::connected));
    }

    void answer(QWebSocket *socket)
    {
        ++connections;
        peer = socket;
        QObject::connect(socket, &QWebSocket::binaryMessageReceived, socket,
                         [this](const QByteArray &frame) { frames.append(frame); });
    }

    int connections = 0;
    QPointer<QWebSocket> peer;
    QList<QByteArray> frames;
    service::FreshService service;
    tests::WoundClock clock;
    std::unique_ptr<Network> network;
};

const QByteArray pulse = R"({"pulse":{}})";
const QByteArray activity = R"({"activity":{}})";

} // namespace

TEST_F(Heartbeats, GreetThenPulse)
{
    accept();
    EXPECT_EQ(frames, QList<QByteArray>{R"({"authenticate":{"token":")" + network->client.token().toUtf8() +
                                        R"("}})"});

    clock.wind(4999ms);
    QTest::qWait(50);
    EXPECT_EQ(frames.size(), 1);
    clock.wind(1ms);
    EXPECT_TRUE(arrives(pulse));
    clock.wind(5s);
    EXPECT_TRUE(QTest::qWaitFor([&] { return frames.count(pulse) == 2; }));
}

TEST_F(Heartbeats, ComeBackAfterALossUntilSignedOut)
{
    accept();
    for (const auto pause : {5s, 10s, 20s, 40s, 60s, 60s}) {
        const int before = connections;
        peer->close();
        ASSERT_TRUE(becomes(HeartbeatStatus::offline));
        clock.wind(pause - 1ms);
        EXPECT_EQ(network->heartbeat.status(), HeartbeatStatus::offline) << pause.count();
        clock.wind(1ms);
        ASSERT_TRUE(connects(before + 1));
    }
    frames.clear();
    accept();
    peer->close();
    ASSERT_TRUE(becomes(HeartbeatStatus::offline));
    const int before = connections;
    clock.wind(5s);
    EXPECT_TRUE(connects(before + 1)) << "an accepted greeting brings the short pause back";

    peer->close();
    ASSERT_TRUE(becomes(HeartbeatStatus::offline));
    network->heartbeat.tryNow();
    EXPECT_TRUE(connects(before + 2)) << "before the pause is over";
    accept();
    network->heartbeat.tryNow();
    EXPECT_EQ(network->heartbeat.status(), HeartbeatStatus::connected) << "a good line stays";

    network->session.signOut();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !peer; }));
    network->heartbeat.tryNow();
    clock.wind(10min);
    QTest::qWait(50);
    EXPECT_EQ(connections, before + 2);
}

TEST_F(Heartbeats, ComeBackSoonOnceTheServiceAnswers)
{
    accept();
    for (const auto pause : {5s, 10s, 20s}) {
        const int before = connections;
        peer->close();
        ASSERT_TRUE(becomes(HeartbeatStatus::offline));
        clock.wind(pause);
        ASSERT_TRUE(connects(before + 1));
    }
    peer->close();
    ASSERT_TRUE(becomes(HeartbeatStatus::offline));
    const int before = connections;
    outcome(network->client.send(Request::get("/v1/compliance/terms")));
    clock.wind(4999ms);
    EXPECT_EQ(network->heartbeat.status(), HeartbeatStatus::offline);
    clock.wind(1ms);
    EXPECT_TRUE(connects(before + 1));
}

TEST_F(Heartbeats, NoticeASilentLine)
{
    accept();
    for (int i = 0; i < 12; ++i) {
        clock.wind(5s);
        QTest::qWait(10); // the peer answers
    }
    EXPECT_EQ(network->heartbeat.status(), HeartbeatStatus::connected);

    clock.wind(15s);
    EXPECT_EQ(network->heartbeat.status(), HeartbeatStatus::connected);
    clock.wind(5s);
    EXPECT_EQ(network->heartbeat.status(), HeartbeatStatus::offline);
}

TEST_F(Heartbeats, LeaveAPeerThatSendsWithoutEnd)
{
    accept();
    for (int i = 0; i < 20'000; ++i)
        peer->sendBinaryMessage("{}");
    EXPECT_TRUE(becomes(HeartbeatStatus::offline));
}

TEST_F(Heartbeats, SkipWhatTheyDontKnow)
{
    accept();
    for (const QByteArray frame :
         {"nonsense", R"({"later":{}})", R"({"pulse":{},"activity":{}})", R"({"pulse":{}})"})
        peer->sendBinaryMessage(frame);
    peer->sendTextMessage(R"({"connected":{}})");
    QTest::qWait(50);
    EXPECT_EQ(network->heartbeat.status(), HeartbeatStatus::connected);
    EXPECT_EQ(connections, 1);
}

TEST_F(Heartbeats, ForwardEventsAndCollectActivity)
{
    accept();
    QStringList shown;
    QObject::connect(&network->heartbeat, &Heartbeat::failed,
                     [&](const QString &message) { shown.append(message); });
    network->heartbeat.post(heartbeat::Failure{"Oh"});
    network->heartbeat.post(heartbeat::Pulse{});
    for (int i = 0; i < 100; ++i)
        network->heartbeat.noteActivity();
    network->heartbeat.post(heartbeat::MemoryWarning{});
    EXPECT_TRUE(arrives(R"({"memoryWarning":{}})"));
    EXPECT_EQ(shown, QStringList{"Oh"});
    EXPECT_EQ(frames.size(), 3) << "greeting, one activity, warning";

    clock.wind(5s);
    EXPECT_TRUE(QTest::qWaitFor([&] { return frames.count(activity) == 2; }));
    clock.wind(5s);
    QTest::qWait(50);
    EXPECT_EQ(frames.count(activity), 2);
}

} // namespace tindrel
