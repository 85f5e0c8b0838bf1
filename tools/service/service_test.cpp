#include "service/service.h"

#include "records/generated_image.h"
#include "records/open_ai.h"
#include "service/accounts.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSignalSpy>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QWebSocket>
#include <gtest/gtest.h>

namespace tindrel::service
{
namespace
{

using namespace std::chrono_literals;

struct LocalService : testing::Test {
    LocalService()
    {
        addAllPaths(service);
        service.listen();
        token = issueToken(service.state(), service.state().idWhere("accounts", "email", sampleEmail));
    }

    struct Answer {
        int status = 0;
        QByteArray body;
        QNetworkReply::NetworkError error;
    };

    Answer send(const QByteArray &method, const QString &address, const QByteArray &body = {},
                bool signedIn = true, const QList<std::pair<QByteArray, QByteArray>> &headers = {})
    {
        QNetworkRequest request{QUrl(address.startsWith('/') ? service.origin() + address : address)};
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
        if (signedIn)
            request.setRawHeader("Authorization", "Bearer " + token.toUtf8());
        for (const auto &[name, value] : headers)
            request.setRawHeader(name, value);
        QNetworkReply *reply = client.sendCustomRequest(request, method, body);
        QSignalSpy finished(reply, &QNetworkReply::finished);
        finished.wait();
        reply->deleteLater();
        return {reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply->readAll(),
                reply->error()};
    }

    QTemporaryDir folder;
    Service service{folder.path()};
    QNetworkAccessManager client;
    QString token;
};

} // namespace

TEST_F(LocalService, StoresAnUploadInTwoSteps)
{
    const QByteArray registration = R"({"filename":"a.jpg","totalBytes":3,"mediaType":"image"})";
    EXPECT_EQ(send("POST", "/v1/media", registration, false).status, 401);
    EXPECT_EQ(send("POST", "/v1/media", "{}").status, 400);

    const auto media = fromJson<QJsonValue>(send("POST", "/v1/media", registration).body).toObject();
    const QString address = media["putUploadRequestURL"].toString();
    EXPECT_EQ(send("PUT", address, "abc", false).status, 403) << "the access rule is part of the signature";
    EXPECT_EQ(send("PUT", address + "x", "abc", false, {{"x-amz-acl", "public-read"}}).status, 403);
    EXPECT_EQ(send("PUT", address, "abc", false, {{"x-amz-acl", "public-read"}}).status, 200);
    EXPECT_EQ(send("GET", media["global"]["mediaURL"].toString(), {}, false).body, "abc");
}

TEST_F(LocalService, PublishesForEveryoneAndWithdrawsForTheAuthor)
{
    const auto total = [&] {
        return fromJson<QJsonValue>(
                   send("GET", "/v1/dream/images?page=1&per=100", {}, false).body)["metadata"]["total"]
            .toInt();
    };
    const int before = total();
    EXPECT_GT(before, 100);
    const GeneratedImage image{.prompt = "fog"};
    const auto published = fromJson<UserGeneratedImage>(send("POST", "/v1/dream/images", toJson(image)).body);
    EXPECT_EQ(published.user.username, "ada");
    EXPECT_EQ(total(), before + 1);

    const QString address = "/v1/dream/images/" + published.id()->toString(QUuid::WithoutBraces).toUpper();
    EXPECT_EQ(send("DELETE", address, {}, false).status, 401);
    EXPECT_EQ(send("DELETE", address).status, 200);
    EXPECT_EQ(total(), before);
}

TEST_F(LocalService, ProposesAPromptForWhatIsNamed)
{
    for (const QString question : {"Suggest a prompt with flowers", "A prompt for a flower?"}) {
        OpenAI::AuthenticatedChatRequest chat;
        chat.request.messages = {{OpenAI::ChatMessage::Role::user, question}};
        const QByteArray answer = send("POST", "/v1/llm/chat", toJson(chat)).body;
        EXPECT_TRUE(answer.contains("A pink flower opening")) << answer.data();
    }
}

TEST_F(LocalService, EverySampleVideoHasAFilm)
{
    const auto videos = fromJson<QJsonValue>(send("GET", "/v1/escape/videos?page=0&per=100", {}, false).body);
    EXPECT_FALSE(videos["items"].toArray().isEmpty());
    for (const QJsonValue &video : videos["items"].toArray()) {
        const QString address = video["generatedVideo"]["hlsURL"].toString();
        EXPECT_EQ(send("GET", address, {}, false).body.mid(4, 4), "ftyp") << address.toStdString();
    }
}

TEST_F(LocalService, KeepsSegmentsApartAndRefusesUnknownPaths)
{
    service.on("GET", "/v1/name/*",
               [](const Request &request) { return Response{200, request.arguments.first().toUtf8()}; });
    EXPECT_EQ(send("GET", "/v1/name/a%2Fb%20c").body, "a/b c");
    EXPECT_EQ(send("GET", "/v1/name/a/b").status, 404);
}

TEST_F(LocalService, ShowsNoFileOutsideItsFolders)
{
    for (const char *path :
         {"/hub-files/%2Fetc%2Fpasswd", "/hub-files/../../../../etc/passwd",
          "/hub/%2Fetc/ssl/resolve/main/openssl.cnf", "/hub/api/models/%2Fetc/ssl/tree/main"})
        EXPECT_EQ(send("GET", path).status, 404) << path;
}

TEST_F(LocalService, AnswersOnlyThoseWhoMeanThisMachine)
{
    const auto statusFor = [&](const QByteArray &host) {
        return send("GET", "/website", {}, false, {{"Host", host}}).status;
    };
    for (const char *host : {"127.0.0.1:7341", "localhost", "LOCALHOST:80", "mirel.localhost:7341"})
        EXPECT_EQ(statusFor(host), 200) << host;
    for (const char *host :
         {"evil.example", "localhost.evil.example", "evillocalhost", "10.0.0.1", "a@b", ":"})
        EXPECT_EQ(statusFor(host), 421) << host;
}

TEST_F(LocalService, TakesNumbersForNumbersOnly)
{
    for (const char *path :
         {"/speech/-1.wav", "/speech/x.wav", "/content/samples/-7.jpg", "/content/samples/99999999999.jpg",
          "/map/3/-1/2.jpg", "/map/3/1/.jpg", "/market/ZOVRA/news/first", "/v1/dream/images?page=-1&per=100",
          "/v1/dream/images?page=1&per=all", "/map/places?longitude=nan&latitude=0&radius=1"})
        EXPECT_EQ(send("GET", path).status, 400) << path;
    EXPECT_EQ(send("GET", "/v1/dream/images?page=2000000000&per=100").status, 200);
    for (const char *range : {"bytes=-5", "bytes=-5-", "bytes=", "lines=3-", "bytes=x-"}) {
        const Answer whole = send("GET", "/content/introduction.mp4", {}, false, {{"Range", range}});
        EXPECT_EQ(whole.status, 200) << range;
    }
}

TEST_F(LocalService, MisbehavesOnRequest)
{
    service.on("GET", "/long", [](const Request &) { return Response{200, QByteArray(1000, 'x')}; });
    service.inject("/long", {.status = 500, .times = 1});
    EXPECT_EQ(send("GET", "/long").status, 500);
    service.inject("/long", {.delay = 100ms, .times = 1});
    QElapsedTimer clock;
    clock.start();
    EXPECT_EQ(send("GET", "/long").body.size(), 1000);
    EXPECT_GE(clock.elapsed(), 100);
    service.inject("/long", {.cutOff = true, .times = 1});
    EXPECT_NE(send("GET", "/long").error, QNetworkReply::NoError);
    EXPECT_EQ(send("GET", "/long").body.size(), 1000);
}

TEST_F(LocalService, TakesABodyInChunksAndLeavesWhoeverSpeaksNoHttp)
{
    service.on(
        "POST", "/echo", [](const Request &request) { return Response{200, request.body}; },
        Access::everyone);
    QTcpSocket client;
    QSignalSpy answered(&client, &QTcpSocket::readyRead);
    QSignalSpy disconnected(&client, &QTcpSocket::disconnected);
    client.connectToHost(QHostAddress::LocalHost, service.port());
    client.write("POST /echo HTTP/1.1\r\nHost: localhost\r\nExpect: 100-continue\r\n"
                 "Transfer-Encoding: chunked\r\n\r\n");
    ASSERT_TRUE(answered.wait());
    EXPECT_EQ(client.readAll(), "HTTP/1.1 100 Continue\r\n\r\n");
    client.write("3\r\nabc\r\n2\r\nde\r\n0\r\n\r\n");
    ASSERT_TRUE(answered.wait());
    EXPECT_TRUE(client.readAll().endsWith("\r\n\r\nabcde"));
    client.write("hello\r\n\r\n");
    EXPECT_TRUE(disconnected.wait());
}

TEST_F(LocalService, OpensWebsocketsOnTheSamePort)
{
    service.onSocket("/v1/echo", [](QWebSocket *socket) {
        QObject::connect(socket, &QWebSocket::binaryMessageReceived, socket, &QWebSocket::sendBinaryMessage);
    });
    QWebSocket socket;
    QSignalSpy connected(&socket, &QWebSocket::connected);
    QSignalSpy messages(&socket, &QWebSocket::binaryMessageReceived);
    socket.open(QUrl(QString("ws://127.0.0.1:%1/v1/echo").arg(service.port())));
    ASSERT_TRUE(connected.wait());
    socket.sendBinaryMessage("hello");
    ASSERT_TRUE(messages.wait());
    EXPECT_EQ(messages.first().first().toByteArray(), "hello");

    for (const QByteArray greeting :
         {"GET /v1/echo HTTP/1.1\r\nHost: evil.example", "GET /v1/echo%0A HTTP/1.1\r\nHost: localhost"}) {
        QTcpSocket stranger;
        QSignalSpy disconnected(&stranger, &QTcpSocket::disconnected);
        stranger.connectToHost(QHostAddress::LocalHost, service.port());
        stranger.write(greeting +
                       "\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: 13\r\n"
                       "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n");
        EXPECT_TRUE(disconnected.wait()) << greeting.constData();
    }
}

TEST_F(LocalService, ClosesASocketOnWhatItCannotRead)
{
    for (const QString path : {"/v1/heartbeat", "/v1/game"}) {
        QWebSocket socket;
        QSignalSpy disconnected(&socket, &QWebSocket::disconnected);
        QObject::connect(&socket, &QWebSocket::connected, &socket, [&] { socket.sendBinaryMessage("x"); });
        socket.open(QUrl(QString("ws://127.0.0.1:%1").arg(service.port()) + path));
        EXPECT_TRUE(disconnected.wait()) << path.toStdString();
    }
}

TEST_F(LocalService, RemembersWhatItWasTold)
{
    const Service restarted(folder.path());
    EXPECT_FALSE(accountOf(service.state(), "Bearer " + token.toUtf8()).isEmpty());
    EXPECT_TRUE(accountOf(service.state(), "Bearer other").isEmpty());
    EXPECT_TRUE(accountOf(service.state(), token.toUtf8()).isEmpty());
    for (const char *name : {"tokens.json", "accounts.json"})
        EXPECT_FALSE(QFile::permissions(folder.filePath(name)) & (QFile::ReadGroup | QFile::ReadOther))
            << name;
}

} // namespace tindrel::service
