#include "net/request_client.h"

#include "records/user_micro.h"
#include "service/fresh_service.h"
#include "support/main_thread_watch.h"
#include "support/outcome.h"

#include <QDeadlineTimer>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;
using service::Access;
using tests::outcome;

struct Calls : testing::Test {
    Calls()
    {
        service->on(
            "GET", "/text/*",
            [](const service::Request &request) {
                return service::Response::json(request.arguments.first());
            },
            Access::everyone);
        client = std::make_unique<RequestClient>(service.address());
    }

    RequestError failureOf(QCoro::Task<QString> task)
    {
        try {
            outcome(std::move(task));
        } catch (const RequestError &error) {
            return error;
        }
        throw std::logic_error("The call did not fail");
    }

    service::FreshService service;
    std::unique_ptr<RequestClient> client;
};

const Request text = Request::get("/text/{text}", {"hello"});

} // namespace

TEST_F(Calls, AnswerWithARecord)
{
    EXPECT_EQ(outcome(client->request<QString>(text)), "hello");
    const auto &headers = service->received().last().headers;
    EXPECT_EQ(headers["content-type"], "application/json");
    EXPECT_TRUE(headers["operating-system"].startsWith("macOS OperatingSystemVersion(majorVersion: "));
    EXPECT_FALSE(headers.contains("authorization"));
}

TEST_F(Calls, KeepWhatIsTypedInItsPlace)
{
    for (const QString typed : {"a/b", "50% off?", "../up", "a+b&c=d#e", "ü"}) {
        EXPECT_EQ(outcome(client->request<QString>(Request::get("/text/{text}", {typed}))), typed);
        outcome(client->request<QString>(Request(text).query("q", typed)));
        EXPECT_EQ(service->received().last().query.queryItemValue("q", QUrl::FullyDecoded), typed);
    }
    for (const QString typed : {"", ".", ".."})
        EXPECT_THROW(outcome(client->request<QString>(Request::get("/text/{text}", {typed}))), Error);
}

TEST_F(Calls, SendTheTokenOfTheMoment)
{
    EXPECT_THROW(outcome(client->send(Request(text).needsToken())), NotSignedIn);
    EXPECT_TRUE(service->received().isEmpty());

    client->setToken("first");
    outcome(client->send(text));
    EXPECT_EQ(service->received().last().headers["authorization"], "Bearer first");
    client->setToken("second");
    outcome(client->send(text));
    EXPECT_EQ(service->received().last().headers["authorization"], "Bearer second");
    outcome(client->send(Request(text).withoutToken()));
    EXPECT_FALSE(service->received().last().headers.contains("authorization"));
}

TEST_F(Calls, FailWithTheirStatus)
{
    const std::pair<int, QString> cases[] = {
        {400, "Bad Request"},
        {401, "Invalid Password"},
        {403, "Invalid Password"},
        {404, "Resource not found"},
        {500, "The service could not do this (status 500). Please try again later."},
    };
    for (const auto &[status, message] : cases) {
        service->inject("/text/*", {.status = status, .times = 1});
        const RequestError error = failureOf(client->request<QString>(text));
        EXPECT_EQ(error.status(), status);
        EXPECT_EQ(error.message(), message);
    }
}

TEST_F(Calls, FailWithoutAWholeAnswer)
{
    service->inject("/text/*", {.cutOff = true, .times = 1});
    EXPECT_TRUE(failureOf(client->request<QString>(text)).isUnanswered());

    service->on(
        "GET", "/wrong",
        [](const service::Request &) {
            return service::Response{200, "[1]"};
        },
        Access::everyone);
    EXPECT_EQ(failureOf(client->request<QString>(Request::get("/wrong"))).message(),
              "The service's answer could not be read: expected a text, found a list");

    RequestClient elsewhere(QUrl("http://127.0.0.1:1"));
    EXPECT_TRUE(failureOf(elsewhere.request<QString>(text)).isUnanswered());
}

TEST_F(Calls, WaitAsLongAsSomethingComes)
{
    // Sends a letter at a time, and at some point no more.
    QTcpServer slow;
    int letters = 0;
    QObject::connect(&slow, &QTcpServer::newConnection, &slow, [&] {
        QTcpSocket *peer = slow.nextPendingConnection();
        peer->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n\"");
        auto *timer = new QTimer(peer);
        timer->callOnTimeout([peer, timer, left = letters]() mutable {
            peer->write(left > 1 ? "a" : "\"");
            if (--left == 0)
                timer->stop();
        });
        timer->start(100);
    });
    slow.listen(QHostAddress::LocalHost);
    RequestClient hasty(QUrl(QString("http://127.0.0.1:%1").arg(slow.serverPort())), 500ms);
    letters = 9;
    EXPECT_EQ(outcome(hasty.request<QString>(text)), "aaaaaaaa");
    letters = 3;
    EXPECT_EQ(failureOf(hasty.request<QString>(text)).message(),
              "The service did not answer in time. Please try again.");

    service->inject("/text/*", {.delay = 800ms});
    RequestClient patient(service.address(), 500ms);
    EXPECT_EQ(outcome(patient.request<QString>(text.waiting(10s))), "hello");
}

TEST_F(Calls, EndWithTheirSession)
{
    client->setToken("token");
    service->inject("/text/*", {.delay = 200ms});
    auto late = client->request<QString>(text);
    QTimer::singleShot(50, client.get(), &RequestClient::endSession);
    EXPECT_THROW(outcome(std::move(late)), Cancelled);
    EXPECT_TRUE(client->token().isEmpty());

    service->clearFaults();
    auto unsent = client->request<QString>(text);
    client->endSession();
    EXPECT_TRUE(unsent.isReady());
    for (const QDeadlineTimer late(200); !late.hasExpired();)
        QCoreApplication::processEvents(); // its reply ends a second time

    auto orphan = client->request<QString>(text);
    client.reset();
    EXPECT_THROW(outcome(std::move(orphan)), Cancelled);
}

TEST_F(Calls, CarryNoCredentialsElsewhere)
{
    service::Service other(service.folder.filePath("other"));
    other.on(
        "GET", "/text/hello",
        [](const service::Request &) {
            return service::Response{200, "\"other\""};
        },
        Access::everyone);
    other.listen();
    const QByteArray target = other.origin().toUtf8() + "/text/hello";
    service->on(
        "GET", "/moved",
        [&](const service::Request &) {
            return service::Response{.status = 302, .headers = {{"Location", target}}};
        },
        Access::everyone);

    client->setToken("token");
    EXPECT_TRUE(failureOf(client->request<QString>(Request::get("/moved"))).isUnanswered());
    EXPECT_TRUE(other.received().isEmpty());
}

TEST_F(Calls, ReadLongAnswersBesideTheMainThread)
{
    const QByteArray users =
        toJson(QList<User::Micro>(10'000, User::Micro{.id = QUuid::createUuid(), .name = "Somebody"}));
    service->on(
        "GET", "/users",
        [&](const service::Request &) {
            return service::Response{200, users};
        },
        Access::everyone);
    const tests::MainThreadWatch watch;
    EXPECT_EQ(outcome(client->request<QList<User::Micro>>(Request::get("/users"))).size(), 10'000);
    EXPECT_LT(watch.longest(), 50ms);
}

} // namespace tindrel
