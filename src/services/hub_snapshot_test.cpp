#include "services/hub_snapshot.h"

#include "core/files.h"
#include "core/task.h"
#include "net/file_cache.h"
#include "service/fresh_service.h"
#include "service/paths.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <future>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

struct HubSnapshot : testing::Test {
    HubSnapshot()
    {
        QDir(models.path()).mkpath("maker/model/unet");
        write("unet/weights.bin", weights);
        write("unet/config.json", "{}");
        write("unet/weights.old", "never fetched");
        write("words.txt", "a b");
    }

    void write(const QString &name, const QByteArray &bytes)
    {
        writeFile(models.filePath("maker/model/" + name), bytes);
    }

    // Runs beside the service, which answers on this thread.
    std::future<QString> start(std::stop_token stop = {}, const std::function<void()> &check = [] {})
    {
        return std::async(std::launch::async, [this, stop, check] {
            const auto report = [this](const TransferProgress &progress) { fraction = progress.fraction(); };
            return installSnapshot(repository, {report, stop}, [check](const QString &) { check(); });
        });
    }

    QString outcome(std::future<QString> running)
    {
        while (running.wait_for(1ms) != std::future_status::ready)
            QCoreApplication::processEvents();
        try {
            return running.get();
        } catch (const Error &error) {
            return error.message();
        }
    }

    qsizetype requestsFor(const QString &path)
    {
        return std::ranges::count(service->received(), path, &service::Request::path);
    }

    const QByteArray weights = QByteArray(300'000, 'w');
    QTemporaryDir models;
    std::atomic<double> fraction = 0;
    HubRepository repository{"maker/model", {"unet/*.bin", "unet/config.json", "words.txt"}};
    QJsonArray list; // of the repository "maker/other"
    service::FreshService service{[this](service::Service &fresh) {
        fresh.on(
            "GET", "/hub/api/models/maker/other/tree/main",
            [this](const service::Request &) { return service::Response::json(QJsonValue(list)); },
            service::Access::everyone);
        fresh.on(
            "GET", "/hub/api/models/maker/endless/tree/main",
            [](const service::Request &) { return service::Response{200, QByteArray(20'000'000, ' ')}; },
            service::Access::everyone);
        service::addHub(fresh, models.path());
    }};
};

QJsonObject listed(const QString &path, qint64 size, const QByteArray &content)
{
    const auto hash = QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex();
    return {{"type", "file"},
            {"path", path},
            {"size", size},
            {"lfs", QJsonObject{{"oid", QString::fromLatin1(hash)}}}};
}

} // namespace

TEST_F(HubSnapshot, HoldsWhatIsReadAndNothingElse)
{
    EXPECT_FALSE(findSnapshot(repository));
    const QString folder = outcome(start());
    EXPECT_EQ(findSnapshot(repository), folder);
    EXPECT_EQ(fraction, 1);
    EXPECT_EQ(readFile(folder + "/unet/weights.bin"), weights);
    EXPECT_EQ(readFile(folder + "/words.txt"), "a b");
    EXPECT_EQ(QDir(folder + "/unet").entryList(QDir::Files), (QStringList{"config.json", "weights.bin"}));

    const qsizetype requests = service->received().size();
    EXPECT_EQ(outcome(start()), folder);
    EXPECT_EQ(service->received().size(), requests);
    qputenv("TINDREL_MODEL_HUB", "https://hub.example");
    EXPECT_FALSE(findSnapshot(repository)); // another hub's model of the same name
    qunsetenv("TINDREL_MODEL_HUB");
}

TEST_F(HubSnapshot, IsFetchedOnceHoweverManyAskForIt)
{
    auto first = start();
    auto second = start();
    const QString folder = outcome(std::move(first));
    EXPECT_EQ(outcome(std::move(second)), folder);
    EXPECT_EQ(requestsFor("/hub-files/maker/model/unet/weights.bin"), 1);
}

TEST_F(HubSnapshot, GoesOnWhereAnAttemptWasStopped)
{
    service->inject("/hub/maker/model/resolve/main/words.txt", {.delay = 10s, .times = 1});
    std::stop_source stop;
    auto running = start(stop.get_token());
    while (requestsFor("/hub/maker/model/resolve/main/words.txt") == 0)
        QCoreApplication::processEvents();
    stop.request_stop();
    EXPECT_EQ(outcome(std::move(running)), Cancelled().message());
    EXPECT_FALSE(findSnapshot(repository));
    EXPECT_EQ(outcome(start()), findSnapshot(repository));
    EXPECT_EQ(requestsFor("/hub-files/maker/model/unet/weights.bin"), 1);
}

TEST_F(HubSnapshot, IsInstalledWholeOrNotAtAll)
{
    QDir(models.path()).mkpath("maker/other");
    writeFile(models.filePath("maker/other/a.bin"), weights);
    repository = {"maker/other", {"a.bin"}};
    const QJsonObject right = listed("a.bin", weights.size(), weights);
    struct Case {
        QJsonArray list;
        QString reason;
    };
    for (const Case &wrong : {Case{{listed("a.bin", weights.size(), "else")}, "arrived damaged"},
                              Case{{listed("a.bin", weights.size() + 1, weights)}, "arrived damaged"},
                              Case{{listed("a.bin", 1000, weights)}, "larger than the hub states"},
                              Case{{right, listed("../x", 1, "x")}, "unsafe"},
                              Case{{listed("b.bin", 1, "x")}, "has no file \"a.bin\""}}) {
        list = wrong.list;
        const QString failure = outcome(start());
        EXPECT_TRUE(failure.contains(wrong.reason)) << qPrintable(failure);
        EXPECT_FALSE(findSnapshot(repository));
    }

    repository.id = "maker/endless";
    EXPECT_EQ(outcome(start()), "The hub's list of the files of maker/endless is too long.");
    EXPECT_TRUE(QDir(file_cache::folder()).isEmpty(QDir::Files));

    repository.id = "maker/other";
    list = {right};
    service->inject("/hub-files/**", {.cutOff = true, .times = 1});
    EXPECT_TRUE(outcome(start()).contains("interrupted"));
    EXPECT_EQ(outcome(start({}, [] { throw Error("No model"); })), "No model");
    EXPECT_FALSE(findSnapshot(repository));
    EXPECT_EQ(readFile(outcome(start()) + "/a.bin"), weights);
}

} // namespace tindrel
