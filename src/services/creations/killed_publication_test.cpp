// What is public, and what the library says of it, when the process ends at any moment of a change.

#include "core/id.h"
#include "service/fresh_service.h"
#include "services/creations/creations.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/diffusion/image_run.h"
#include "services/downloads.h"
#include "services/heavy_models.h"
#include "services/network.h"
#include "services/presenter.h"
#include "store/images/picture_file.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QProcess>
#include <QRandomGenerator>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

constexpr auto home = "TINDREL_KILLED_HOME";
constexpr auto hosts = "TINDREL_KILLED_SERVICE"; // a test process forgets the usual variable

// The application's services without its windows, signed in and with both libraries loaded.
// Members are built from top to bottom and hold references to earlier ones, so their order
// matters, also when they are destroyed.
struct Person {
    Person()
    {
        tests::usePrivateBus();
        tests::outcome(network.session.signIn(service::sampleEmail, service::samplePassword));
        tests::outcome(engine.images()->load());
        tests::outcome(engine.videos()->load());
    }

    bool isIdle() const
    {
        // Looks at the pictures only; videos are loaded but not changed in these tests.
        return std::ranges::none_of(engine.images()->items(), [this](const GeneratedImage &image) {
            return creations.isWorkingOn(image);
        });
    }

    Network network;
    JobBoard jobs;
    Uploads uploads{network.client, jobs};
    Downloads downloads{jobs};
    Presenter presenter;
    HeavyModels models;
    // Mutable so that the const isIdle() can reach the library through it.
    mutable DiffusionEngine engine{jobs, models};
    Creations creations{network.client, network.session, uploads, downloads, engine, presenter};
};

void liveIn(const QString &folder)
{
    qputenv("XDG_DATA_HOME", folder.toUtf8() + "/data");
    qputenv("XDG_CACHE_HOME", folder.toUtf8() + "/cache");
}

// Runs in a process of its own until it is killed.
TEST(KilledPublication, DISABLED_PressesEveryButton)
{
    // The folders and the service have to be set before Person is built, which signs in and loads
    // the libraries.
    liveIn(qEnvironmentVariable(home));
    qputenv("TINDREL_SERVICE", qgetenv(hosts));
    Person person;
    std::puts("ready");
    // Output to a pipe is buffered: without the flush the parent might not see the word in time.
    std::fflush(stdout);
    while (true) {
        // Loops over a copy, because the calls below may change the library's own list.
        for (const GeneratedImage &image : QList(person.engine.images()->items())) {
            // Cutting the local file leaves it unreadable. A picture that later counts as
            // unpublished must therefore have got its whole file back, which the other test checks
            // at its end.
            if (image.remoteID && !feed_changes::find(image.id))
                QFile::resize(image.imageFile(), 600); // the last whole copy is on the feed
            image.remoteID ? person.creations.withdraw(image) : person.creations.publish(image);
        }
        EXPECT_TRUE(QTest::qWaitFor([&] { return person.isIdle(); }, 60'000));
    }
}

void killAtAnyMoment(const QString &folder)
{
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(home, folder);
    environment.insert(hosts, qEnvironmentVariable("TINDREL_SERVICE"));
    process.setProcessEnvironment(environment);
    // Runs this same program again. The filter matches both tests, but the other one skips itself
    // because the home variable is set.
    process.start(QCoreApplication::applicationFilePath(),
                  {"--gtest_filter=KilledPublication.*", "--gtest_also_run_disabled_tests"});
    QByteArray output;
    const auto isReady = [&] {
        // Output is gathered, since the word may arrive in two pieces, such as "re" and "ady".
        output += process.readAllStandardOutput();
        return output.contains("ready");
    };
    EXPECT_TRUE(QTest::qWaitFor(isReady, 60'000)); // meanwhile the service answers
    // Waits 0 to 999 ms. With answers delayed by 300 ms, the end can fall before, during or after
    // a request.
    QTest::qWait(QRandomGenerator::global()->bounded(1000));
    // The process gets no chance to tidy up. Waiting for its end keeps two of them from sharing
    // the folder.
    process.kill();
    process.waitForFinished();
}

TEST(KilledPublication, LeavesNoPictureTwiceAndEveryCardRight)
{
    if (qEnvironmentVariableIsSet(home))
        GTEST_SKIP();
    service::FreshService service;
    // The first path is for publishing, the second for withdrawing one picture. The delay widens
    // the time in which a change is under way.
    for (const char *change : {"/v1/dream/images", "/v1/dream/images/*"})
        service->inject(change, {.delay = 300ms});
    const QTemporaryDir folder;
    liveIn(folder.path());
    for (int i = 0; i < 3; ++i) {
        GeneratedImage image;
        QImage picture(64, 64, QImage::Format_RGB32);
        picture.fill(Qt::darkCyan);
        writePicture(image, picture);
        imageFolder().save(image);
    }
    constexpr int rounds = 5;
    // The rounds share one folder, so each starts from what the last kill left behind.
    for (int i = 0; i < rounds; ++i)
        killAtAnyMoment(folder.path());

    Person person;
    // The application has to settle the remaining notes by itself; only then are feed and library
    // compared.
    EXPECT_TRUE(QTest::qWaitFor([&] { return feed_changes::all().isEmpty(); }, 60'000));
    const QJsonObject published = service->state().collection("images");
    for (const GeneratedImage &image : person.engine.images()->items()) {
        const auto copies = std::ranges::count_if(published, [&](const QJsonValue &entry) {
            return QUuid(entry["record"]["id"].toString()) == image.id;
        });
        // Two copies mean that a picture was published twice; one copy without a remoteID means
        // that the library missed it.
        EXPECT_EQ(copies, image.remoteID ? 1 : 0);
        if (!image.remoteID)
            EXPECT_NO_THROW(images::readPicture(image.imageFile()));
    }
}

} // namespace
} // namespace tindrel
