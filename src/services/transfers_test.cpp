#include "net/file_cache.h"
#include "service/fresh_service.h"
#include "services/downloads.h"
#include "services/uploads.h"
#include "support/outcome.h"

#include <QBuffer>
#include <QImage>
#include <QSignalSpy>
#include <QTimer>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

struct TransferJobs : testing::Test {
    TransferJobs() { client.setToken(service.sampleToken()); }

    template <typename T>
    QString failureOf(QCoro::Task<T> task)
    {
        try {
            tests::outcome(std::move(task));
        } catch (const Error &error) {
            return error.message();
        }
        return "none";
    }

    QList<service::Request> requests(const QByteArray &method)
    {
        QList<service::Request> found = service->received();
        found.removeIf([&](const service::Request &request) { return request.method != method; });
        return found;
    }

    QUrl file(const QString &name) { return QUrl(service->origin() + "/files/" + name); }

    service::FreshService service{[](service::Service &fresh) {
        fresh.on(
            "GET", "/files/*",
            [](const service::Request &request) {
                return service::Response::file(request, QByteArray(100'000, 'x'), "application/zip");
            },
            service::Access::everyone);
    }};
    RequestClient client{service.address()};
    JobBoard board;
};

Upload picture(const QString &name, const std::variant<QByteArray, QFileInfo> &bytes = QByteArray("abc"))
{
    return {"Uploading Image", MediaType::image, name, bytes};
}

} // namespace

TEST_F(TransferJobs, AFileIsDownloadedOnceHoweverManyAskForIt)
{
    Downloads downloads(board);
    auto first = downloads.fetch(file("a"), MediaKind::document);
    auto second = downloads.fetch(file("a"), MediaKind::document);
    EXPECT_EQ(board.count(), 1);
    const QString path = tests::outcome(std::move(first));
    EXPECT_EQ(tests::outcome(std::move(second)), path);
    EXPECT_EQ(QFileInfo(path).size(), 100'000);
    EXPECT_EQ(tests::outcome(downloads.fetch(file("a"), MediaKind::document)), path);
    EXPECT_EQ(requests("GET").size(), 1);
    EXPECT_EQ(board.count(), 0);
}

TEST_F(TransferJobs, ACancelledDownloadEndsAndCanBeAskedForAgain)
{
    Downloads downloads(board);
    service->inject("/files/b", {.delay = 10s, .times = 1});
    QTimer::singleShot(100, [&] { board.cancelAll(JobBoard::Download); });
    EXPECT_THROW(tests::outcome(downloads.fetch(file("b"), MediaKind::document)), Cancelled);
    EXPECT_EQ(board.count(), 0);
    EXPECT_TRUE(QFile::exists(tests::outcome(downloads.fetch(file("b"), MediaKind::document))));
}

TEST_F(TransferJobs, WhatIsNoPictureIsForgotten)
{
    QByteArray content = "<html>Please pay for this network.</html>";
    service->on(
        "GET", "/picture",
        [&](const service::Request &) { return service::Response{200, content, "image/png"}; },
        service::Access::everyone);
    const QUrl picture(service->origin() + "/picture");
    Downloads downloads(board);
    EXPECT_NE(failureOf(downloads.fetch(picture, MediaKind::picture)), "none");
    QBuffer png(&content);
    QImage(20, 20, QImage::Format_RGB32).save(&png, "png");
    const QString path = tests::outcome(downloads.fetch(picture, MediaKind::picture));
    EXPECT_EQ(QImage(path).size(), QSize(20, 20));
}

TEST_F(TransferJobs, QuittingDoesNotWaitForADownload)
{
    service->inject("/files/c", {.delay = 10s});
    QElapsedTimer clock;
    clock.start();
    {
        Downloads downloads(board);
        const auto running = downloads.fetch(file("c"), MediaKind::document);
        QTest::qWait(100);
    }
    EXPECT_LT(clock.elapsed(), 2000);
}

TEST_F(TransferJobs, AnUploadRegistersAndThenSendsTheBytes)
{
    Uploads uploads(client, board);
    QFile stored(service.folder.filePath("video.mp4"));
    ASSERT_TRUE(stored.open(QIODevice::WriteOnly));
    stored.write(QByteArray(5'000'000, 'v'));
    stored.close();
    const QString address = tests::outcome(uploads.upload(picture("Video", QFileInfo(stored))));
    EXPECT_EQ(board.count(), 0);

    const service::Request registration = requests("POST").first();
    EXPECT_EQ(registration.path, "/v1/media");
    EXPECT_EQ(parseJson(registration.body),
              (QJsonObject{{"filename", "Video"}, {"totalBytes", 5'000'000}, {"mediaType", "image"}}));
    const service::Request sent = requests("PUT").first();
    EXPECT_EQ(sent.body.size(), 5'000'000);
    EXPECT_EQ(sent.headers["x-amz-acl"], "public-read");
    EXPECT_EQ(sent.headers["content-type"], "image/jpeg");
    EXPECT_FALSE(sent.headers.contains("authorization"));
    EXPECT_TRUE(address.startsWith(service->origin() + "/media/"));
}

TEST_F(TransferJobs, TheFirstFailedUploadStopsTheOthers)
{
    Uploads uploads(client, board);
    service->inject("/store/*", {.status = 403, .times = 1});
    service->inject("/store/*", {.delay = 10s});
    QElapsedTimer clock;
    clock.start();
    EXPECT_EQ(failureOf(uploads.uploadAll({picture("a"), picture("b"), picture("c")})),
              "The file was refused by the store (status 403).");
    EXPECT_LT(clock.elapsed(), 3000);
    EXPECT_EQ(board.count(), 0);

    service->clearFaults();
    EXPECT_EQ(tests::outcome(uploads.uploadAll({picture("a"), picture("b")})).size(), 2);
    EXPECT_TRUE(tests::outcome(uploads.uploadAll({})).isEmpty());
}

TEST_F(TransferJobs, ACancelledUploadEndsAlsoWhileItIsRegistered)
{
    Uploads uploads(client, board);
    service->inject("/v1/media", {.delay = 10s});
    QTimer::singleShot(100, &uploads, &Uploads::cancelAll);
    const QDeadlineTimer soon(2000);
    EXPECT_THROW(tests::outcome(uploads.upload(picture("a"))), Cancelled);
    EXPECT_FALSE(soon.hasExpired());
    EXPECT_EQ(board.count(), 0);
}

} // namespace tindrel
