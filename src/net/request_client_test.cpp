#include "net/request_client.h"

#include "records/user_micro.h"
#include "service/fresh_service.h"
#include "support/main_thread_watch.h"
#include "support/outcome.h"

#include <QCoroTimer>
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
    for (const QByteArray typed : {"key\n", "key\r\nHost: elsewhere"})
        EXPECT_THROW(text.header("X-Key", typed), Error);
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

TEST_F(Calls, FailWithTheirStatusAndTheReasonForIt)
{
    struct Case {
        int status;
        QByteArray answer;
        QString message;
    };
    const QString long_ = QString("no ").repeated(100);
    const Case cases[] = {
        {400, "", "Bad Request"},
        {401, R"({"reason":"Unauthorized"})", "Invalid Password"},
        {403, "<html>", "Invalid Password"},
        {404, R"({"reason":7})", "Resource not found"},
        {409, R"({"error":true,"reason":"Taken"})", "Taken"},
        {409, R"({"reason":")" + long_.toUtf8() + R"("})", long_.left(200) + "…"},
        {500, R"({"reason":"table users"})",
         "The service could not do this (status 500). Please try again later."},
    };
    Case now;
    service->on(
        "GET", "/refused",
        [&](const service::Request &) { return service::Response{now.status, now.answer}; },
        Access::everyone);
    for (const Case &next : cases) {
        now = next;
        const RequestError error = failureOf(client->request<QString>(Request::get("/refused")));
        EXPECT_EQ(error.status(), now.status);
        EXPECT_EQ(error.message(), now.message);
    }
}

TEST_F(Calls, FailWithoutAWholeAnswer)
{
    service->inject("/text/*", {.cutOff = true, .times = 1});
    EXPECT_EQ(outcome(client->request<QString>(text)), "hello") << "a question is asked again";
    service->inject("/text/*", {.cutOff = true, .times = 2});
    EXPECT_TRUE(failureOf(client->request<QString>(text)).isUnanswered());

    service->on(
        "GET", "/wrong", [](const service::Request &) { return service::Response{200, "[1]"}; },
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

TEST_F(Calls, LeaveOnceWhenTheyChangeSomething)
{
    QTcpServer forgetful; // takes a call, and hangs up
    int calls = 0;
    QObject::connect(&forgetful, &QTcpServer::newConnection, &forgetful, [&] {
        QTcpSocket *peer = forgetful.nextPendingConnection();
        QObject::connect(peer, &QTcpSocket::readyRead, peer, [&calls, peer] {
            if (!peer->readAll().contains("HTTP/1.1"))
                return;
            ++calls;
            peer->close();
        });
    });
    forgetful.listen(QHostAddress::LocalHost);
    RequestClient changes(QUrl(QString("http://127.0.0.1:%1").arg(forgetful.serverPort())));
    for (const Request &call :
         {Request::post("/picture").with(QString("new")), Request::remove("/picture")}) {
        calls = 0;
        EXPECT_TRUE(failureOf(changes.request<QString>(call)).isOutcomeUnknown());
        EXPECT_EQ(calls, 1) << call.method.constData();
    }
}

TEST_F(Calls, FollowTheServiceWithinItsOrigin)
{
    service->on(
        "POST", "/new", [](const service::Request &request) { return service::Response{200, request.body}; },
        Access::everyone);
    for (const auto &[status, answer] : {std::pair(308, "sent"), std::pair(303, "hello")}) {
        service->on(
            "POST", QString("/old/%1").arg(status),
            [status = status](const service::Request &) {
                const QByteArray target = status == 308 ? "/new" : "/text/hello";
                return service::Response{.status = status, .headers = {{"Location", target}}};
            },
            Access::everyone);
        const Request call = Request::post("/old/{status}", {QString::number(status)}).with(QString("sent"));
        EXPECT_EQ(outcome(client->request<QString>(call)), answer);
    }
}

TEST_F(Calls, WaitForOneNewTokenAndLeaveOnceMore)
{
    service->on("GET", "/private",
                [](const service::Request &) { return service::Response{200, "\"yes\""}; });
    const Request ask = Request::get("/private").needsToken();
    int renewals = 0;
    client->setToken("old");
    client->setRenewal([&]() -> QCoro::Task<> {
        ++renewals;
        co_await QCoro::sleepFor(50ms);
        client->setToken(service.sampleToken());
    });
    EXPECT_EQ(outcome(client->request<QString>(ask)), "yes");
    EXPECT_EQ(renewals, 1);

    service->inject("/private", {.status = 403, .times = 1});
    EXPECT_EQ(failureOf(client->request<QString>(ask)).status(), 403);
    EXPECT_EQ(renewals, 1) << "what is forbidden is so with any token";
    service->inject("/private", {.status = 401, .times = 2});
    EXPECT_EQ(failureOf(client->request<QString>(ask)).message(), "Invalid Password");
    EXPECT_EQ(renewals, 2);

    client->setToken("old");
    client->setRenewal([&]() -> QCoro::Task<> {
        client->endSession();
        client->setToken(service.sampleToken());
        co_return;
    });
    EXPECT_THROW(outcome(client->request<QString>(ask)), Cancelled) << "somebody else is signed in";
}

TEST_F(Calls, EndWhenTheyAreNoLongerWantedOrTooLong)
{
    service->inject("/text/*", {.delay = 5s, .times = 1});
    std::stop_source cancel;
    QTimer::singleShot(100, [&] { cancel.request_stop(); });
    const QDeadlineTimer soon(2000);
    EXPECT_THROW(outcome(client->request<QString>(Request(text).until(cancel.get_token()))), Cancelled);
    EXPECT_FALSE(soon.hasExpired());

    service->on(
        "GET", "/endless",
        [](const service::Request &) { return service::Response{200, QByteArray(70'000'000, ' ')}; },
        Access::everyone);
    EXPECT_EQ(failureOf(client->request<QString>(Request::get("/endless"))).message(),
              "The service's answer was too long to be read.");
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

TEST_F(Calls, CarryNothingSecretElsewhere)
{
    service::Service other(service.folder.filePath("other"));
    other.listen();
    const auto moved = [&](const service::Request &) {
        return service::Response{.status = 308, .headers = {{"Location", other.origin().toUtf8() + "/"}}};
    };
    service->on("GET", "/moved", moved, Access::everyone);
    service->on("POST", "/moved", moved, Access::everyone);

    const Request password = Request::post("/moved").with(QString("moonlight"));
    EXPECT_TRUE(failureOf(client->request<QString>(password)).isUnanswered());
    client->setToken("token");
    EXPECT_TRUE(failureOf(client->request<QString>(Request::get("/moved"))).isUnanswered());
    EXPECT_TRUE(other.received().isEmpty());
}

TEST_F(Calls, ReadLongAnswersBesideTheMainThread)
{
    const QByteArray users =
        toJson(QList<User::Micro>(10'000, User::Micro{.id = QUuid::createUuid(), .name = "Somebody"}));
    service->on(
        "GET", "/users", [&](const service::Request &) { return service::Response{200, users}; },
        Access::everyone);
    const tests::MainThreadWatch watch;
    EXPECT_EQ(outcome(client->request<QList<User::Micro>>(Request::get("/users"))).size(), 10'000);
    EXPECT_LT(watch.longest(), 50ms);
}

} // namespace tindrel
