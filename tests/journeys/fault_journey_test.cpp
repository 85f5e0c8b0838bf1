#include "journeys/journey.h"
#include "support/main_thread_watch.h"

#include <QTcpServer>
#include <QTcpSocket>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

using Faults = tests::Journey;

} // namespace

TEST_F(Faults, ASilentServerOfVideosHoldsUpNobody)
{
    QTcpServer silent; // takes every call and says nothing
    int calls = 0;     // at the same time
    QObject::connect(&silent, &QTcpServer::newConnection, &silent, [&] {
        ++calls;
        QObject::connect(silent.nextPendingConnection(), &QTcpSocket::disconnected, &silent,
                         [&] { --calls; });
    });
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    const QJsonObject videos = service->state().collection("videos");
    for (int number = 0; const QString &id : videos.keys()) {
        QJsonObject entry = videos[id].toObject();
        QJsonObject record = entry["record"].toObject();
        const QString ending = ++number % 2 ? ".m3u8" : ".mp4";
        record["hlsURL"] =
            QString("http://127.0.0.1:%1/%2%3").arg(silent.serverPort()).arg(number).arg(ending);
        entry["record"] = record;
        service->state().put("videos", id, entry);
    }

    start();
    signIn();
    EXPECT_TRUE(comesTrue([&] { return calls > 0; }));
    const tests::StandstillWatch watch;
    QTest::qWait(3000);
    EXPECT_LT(watch.longest(), 1s);
    EXPECT_LE(calls, 3) << "a few at a time";

    tests::click(*card());
    EXPECT_TRUE(reads("The video is on its way."));
}

TEST_F(Faults, ALatePictureDoesNotCoverThePageToWhichOneHasGoneOn)
{
    start();
    signIn();
    app->router.open("explore/image");
    ASSERT_TRUE(card());
    service->inject("/content/**", {.delay = 3s});
    tests::click(*card());
    ASSERT_TRUE(comesTrue([this] { return app->jobs.busy(); }));
    click("Generate");
    ASSERT_TRUE(comesTrue([this] { return !app->jobs.busy(); }));
    QTest::qWait(500);
    EXPECT_FALSE(app->presenter.overlayShown());
}

} // namespace tindrel
