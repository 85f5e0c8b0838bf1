#include "net/transfer.h"

#include "core/task.h"
#include "service/service.h"

#include <QBuffer>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QFile>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTimer>
#include <gtest/gtest.h>
#include <thread>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

// Runs a blocking call on its own thread while this one serves. Returns what it threw, or "".
template <typename Call>
QString outcome(Call call)
{
    QString message;
    QEventLoop loop;
    std::thread thread([&] {
        try {
            call();
        } catch (const Error &error) {
            message = error.message();
        }
        QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection);
    });
    loop.exec();
    thread.join();
    return message;
}

QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

struct Transfers : testing::Test {
    Transfers()
    {
        service.on(
            "GET", "/file",
            [this](const service::Request &request) {
                return service::Response::file(request, content, "application/zip");
            },
            service::Access::everyone);
        service.listen();
    }

    QString download(const TransferControl &control = {}, const QString &path = "/file")
    {
        return outcome([&] { downloadFile(QUrl(service.origin() + path), target, control); });
    }

    void answer(const QString &path, const service::Response &response)
    {
        service.on(
            "GET", path, [response](const service::Request &) { return response; },
            service::Access::everyone);
    }

    QByteArray content = QByteArray(3'000'000, 'a') + "end";
    QTemporaryDir folder;
    QString target = folder.filePath("model.zip");
    service::Service service{folder.filePath("state")};
};

} // namespace

TEST_F(Transfers, ADownloadArrivesWholeAndReportsItsWay)
{
    QList<TransferProgress> reports;
    EXPECT_EQ(download({.progress = [&](const TransferProgress &progress) { reports.append(progress); }}),
              "");
    EXPECT_EQ(contentOf(target), content);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{"model.zip"});
    ASSERT_FALSE(reports.isEmpty());
    EXPECT_EQ(reports.last().fraction(), 1);
    EXPECT_EQ(reports.last().text(), "3 MB / 3 MB");
}

TEST_F(Transfers, AnErrorPageNeverBecomesAFile)
{
    for (const int status : {404, 500}) {
        service.inject("/file", {.status = status, .times = 1});
        EXPECT_EQ(download(), QString("The file could not be downloaded (status %1).").arg(status));
        EXPECT_TRUE(QDir(folder.path()).isEmpty(QDir::Files));
    }
}

TEST_F(Transfers, AnInterruptedDownloadGoesOnWhereItEnded)
{
    service.inject("/file", {.cutOff = true, .times = 1});
    EXPECT_NE(download(), "");
    EXPECT_FALSE(QFile::exists(target));
    EXPECT_EQ(download(), "");
    EXPECT_EQ(contentOf(target), content);
    EXPECT_TRUE(service.received().last().headers.value("range").startsWith("bytes=1"));
}

TEST_F(Transfers, AFileElsewhereIsKnownByItsOwnLengthAndMark)
{
    answer("/moved", {302, "moved", "text/plain", {{"Location", "/file"}, {"ETag", "\"moved\""}}});
    service.inject("/file", {.cutOff = true, .times = 1});
    EXPECT_EQ(download({}, "/moved"), "The download was interrupted. Please check your connection.");
    EXPECT_EQ(download({}, "/moved"), "");
    EXPECT_EQ(contentOf(target), content);
    EXPECT_FALSE(service.received().last().headers["if-range"].contains("moved"));
}

TEST_F(Transfers, AWeakMarkPromisesNotTheSameBytes)
{
    answer("/weak", {200, content, "application/zip", {{"ETag", "W/\"1\""}}});
    service.inject("/weak", {.cutOff = true, .times = 1});
    EXPECT_NE(download({}, "/weak"), "");
    EXPECT_EQ(download({}, "/weak"), "");
    EXPECT_FALSE(service.received().last().headers.contains("range"));
}

TEST_F(Transfers, AFileThatChangedMeanwhileStartsAgain)
{
    service.inject("/file", {.cutOff = true, .times = 1});
    EXPECT_NE(download(), "");
    content = QByteArray(2'000'000, 'b');
    EXPECT_EQ(download(), "");
    EXPECT_EQ(contentOf(target), content);
}

TEST_F(Transfers, TwoAtOnceFetchAFileOnce)
{
    service.inject("/file", {.delay = 300ms});
    std::thread other([&] { downloadFile(QUrl(service.origin() + "/file"), target); });
    EXPECT_EQ(download(), "");
    other.join();
    EXPECT_EQ(contentOf(target), content);
    EXPECT_EQ(service.received().size(), 1);
}

TEST_F(Transfers, AFileThatIsTooLargeIsRefused)
{
    EXPECT_EQ(download({.mostBytes = 2'000'000}), "This file is larger than the 2 MB that are fetched here.");
    EXPECT_TRUE(QDir(folder.path()).isEmpty(QDir::Files));
}

TEST_F(Transfers, EndWhenTheLineIsSilentOrTheUserCancels)
{
    service.inject("/file", {.delay = 5s});
    QElapsedTimer clock;
    clock.start();
    EXPECT_EQ(download({.patience = 200ms}), "The download was interrupted. Please check your connection.");

    std::stop_source cancel;
    QTimer::singleShot(200, [&] { cancel.request_stop(); });
    EXPECT_EQ(download({.stop = cancel.get_token()}), "Cancelled");
    EXPECT_LT(clock.elapsed(), 3000);
}

// Takes an upload in small bites until it has `appetite` bytes, and then no more.
struct SlowStore {
    explicit SlowStore(qint64 appetite)
    {
        QObject::connect(&server, &QTcpServer::newConnection, &server, [this, appetite] {
            QTcpSocket *socket = server.nextPendingConnection();
            socket->setReadBufferSize(1);
            auto *timer = new QTimer(socket);
            timer->callOnTimeout([this, socket, appetite] {
                socket->setReadBufferSize(256 * 1024);
                if (eaten < appetite)
                    eaten += socket->readAll().size();
                if (eaten >= expected)
                    socket->write("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
            });
            timer->start(20);
        });
        server.listen(QHostAddress::LocalHost);
    }

    QString upload(std::chrono::milliseconds patience)
    {
        return outcome([&] {
            QBuffer bytes;
            bytes.setData(QByteArray(expected, 'x'));
            bytes.open(QIODevice::ReadOnly);
            uploadToSignedAddress(QUrl(QString("http://127.0.0.1:%1/store").arg(server.serverPort())), bytes,
                                  "image/heic", {.patience = patience});
        });
    }

    static constexpr int expected = 25'000'000;
    QTcpServer server;
    qint64 eaten = 0;
};

TEST(Upload, MayTakeLongButNotStandStill)
{
    SlowStore steady(SlowStore::expected * 2);
    QElapsedTimer clock;
    clock.start();
    EXPECT_EQ(steady.upload(1s), "");
    EXPECT_GT(clock.elapsed(), 1500);

    SlowStore stuck(1'000'000);
    clock.start();
    EXPECT_EQ(stuck.upload(500ms), "The upload was interrupted. Please check your connection.");
    EXPECT_LT(clock.elapsed(), 3000);
}

TEST(Upload, UsesTheSignedAddressByteForByte)
{
    const QByteArray signedPath =
        "/store/a%2Fb/c?X-Amz-Credential=K%2F2024%2Fs3&Expires=60&h=host%3Bx-amz-acl&s=a+b%2Bc%3D";
    QTcpServer store;
    store.listen(QHostAddress::LocalHost);
    QByteArray received;
    QObject::connect(&store, &QTcpServer::newConnection, [&] {
        QTcpSocket *socket = store.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, [&received, socket] {
            received += socket->readAll();
            if (received.endsWith("\r\n\r\nabc"))
                socket->write("HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\n\r\n");
        });
    });
    const QString failure = outcome([&] {
        QBuffer bytes;
        bytes.setData("abc");
        bytes.open(QIODevice::ReadOnly);
        const QByteArray origin = "http://127.0.0.1:" + QByteArray::number(store.serverPort());
        uploadToSignedAddress(QUrl::fromEncoded(origin + signedPath), bytes, "image/heic", {}, "private");
    });
    EXPECT_EQ(failure, "The file was refused by the store (status 403).");
    EXPECT_TRUE(received.startsWith("PUT " + signedPath + " HTTP/1.1\r\n")) << received.constData();
    const QByteArray headers = received.toLower();
    EXPECT_TRUE(headers.contains("x-amz-acl: private\r\n"));
    EXPECT_TRUE(headers.contains("content-type: image/heic\r\n"));
    EXPECT_FALSE(headers.contains("authorization"));
}

} // namespace tindrel
