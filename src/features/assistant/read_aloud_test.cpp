#include "features/assistant/read_aloud.h"

#include "service/fresh_service.h"
#include "services/network.h"
#include "support/outcome.h"
#include "support/secret_service.h"
#include "support/sound_devices.h"

#include <QProcess>
#include <QTcpServer>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <sys/resource.h>

namespace tindrel
{

static long mostMegabytes() // that this process ever had
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

TEST(ReadAloud, ReadsARecordingOfHoursAsItIsHeard)
{
    const QTemporaryDir folder;
    const QString recording = folder.filePath("night.flac"); // half a megabyte
    ASSERT_EQ(QProcess::execute(
                  "ffmpeg", {"-loglevel", "error", "-f", "lavfi", "-i", "anullsrc", "-t", "3600", recording}),
              0);
    service::FreshSite site;
    site.on("night", [&](const service::Request &) { return service::contentOf(recording); });
    const QUrl address = site.address("night");

    tests::usePrivateBus();
    const tests::SoundDevices devices;
    const service::FreshService service;
    Network network;
    ReadAloud reader(network);
    const long before = mostMegabytes();
    tests::outcome(reader.playAudio({address, address}));
    QTest::qWait(300);
    EXPECT_TRUE(reader.isPlaying());
    EXPECT_LT(mostMegabytes() - before, 100);

    EXPECT_THROW(tests::outcome(reader.playAudio({address.resolved(QUrl("missing"))})), Error);
    EXPECT_TRUE(reader.isPlaying()) << "it goes on when nothing follows";
    reader.pausePlayback();
    EXPECT_FALSE(reader.isPlaying());
}

TEST(ReadAloud, IsStoppedWhileAServerSaysNothing)
{
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    const QUrl address(QString("http://127.0.0.1:%1/").arg(server.serverPort()));
    tests::usePrivateBus();
    const tests::SoundDevices devices;
    Network network;
    ReadAloud reader(network);
    auto first = reader.playAudio({address});
    auto second = reader.playAudio({address});
    tests::outcome(std::move(first));
    EXPECT_TRUE(reader.isPlaying()) << "the second will be heard";
    reader.pausePlayback();
    EXPECT_FALSE(reader.isPlaying());
    tests::outcome(std::move(second));
}

TEST(ReadAloud, EndsWhileAServerSaysNothing)
{
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    tests::usePrivateBus();
    const tests::SoundDevices devices;
    Network network;
    std::optional<ReadAloud> reader(std::in_place, network);
    launch(reader->playAudio({QUrl(QString("http://127.0.0.1:%1/").arg(server.serverPort()))}));
    ASSERT_TRUE(QTest::qWaitFor([&] { return server.hasPendingConnections(); }));
    reader.reset();
    EXPECT_TRUE((threadsFor<ReadAloud, 32>().waitForDone(5000)));
}

} // namespace tindrel
