// What is left when the process ends at any moment of a run.

#include "records/library_files.h"
#include "service/fresh_service.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/heavy_models.h"
#include "support/outcome.h"

#include <QProcess>
#include <QRandomGenerator>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// Carries the folder to the child process. That it is set at all also tells KeepsWhatWasFinished
// that it runs inside a child.
constexpr auto home = "TINDREL_KILLED_HOME";
constexpr auto serviceOfRun = "TINDREL_KILLED_SERVICE"; // tests begin without one

// Moves data and cache below the given folder, so parent and child work on the same library and
// not on the user's own. Has to come before an engine is made.
void liveIn(const QString &folder)
{
    qputenv("XDG_DATA_HOME", folder.toUtf8() + "/data");
    qputenv("XDG_CACHE_HOME", folder.toUtf8() + "/cache");
}

// Runs in a process of its own: names each picture that is finished, until it is killed.
TEST(KilledRun, DISABLED_MakesPictures)
{
    liveIn(qEnvironmentVariable(home));
    qputenv("TINDREL_SERVICE", qgetenv(serviceOfRun));
    JobBoard jobs;
    HeavyModels models;
    DiffusionEngine engine(jobs, models);
    while (true) {
        const GeneratedImage image = tests::outcome(engine.generateImage(GenerationPrompt()));
        std::printf("finished %s\n", qPrintable(image.id.toString()));
        // Output to a pipe is buffered, so without the flush a finished picture could go
        // unreported when the process is killed.
        std::fflush(stdout);
    }
}

// Kills it at any moment after it has finished so many pictures.
QSet<QUuid> picturesUntilKilled(const QString &folder, int atLeast)
{
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(home, folder);
    environment.insert(serviceOfRun, qEnvironmentVariable("TINDREL_SERVICE"));
    process.setProcessEnvironment(environment);
    // The filter also selects KeepsWhatWasFinished, which skips itself in the child; without that,
    // children would start children.
    process.start(QCoreApplication::applicationFilePath(),
                  {"--gtest_filter=KilledRun.*", "--gtest_also_run_disabled_tests"});
    QByteArray output;
    const auto hasFinished = [&] {
        // Each read returns only what is new, so the output has to be collected. With atLeast 0
        // this holds at once, and the kill can strike while the child is still starting.
        output += process.readAllStandardOutput();
        return output.count("finished ") >= atLeast;
    };
    EXPECT_TRUE(QTest::qWaitFor(hasFinished, 90'000)); // meanwhile the service answers
    // Up to 699 ms more, so that the end falls on a different point of the run each time.
    QTest::qWait(QRandomGenerator::global()->bounded(700));
    process.kill();
    process.waitForFinished();
    // Lines written before the kill may still be waiting in the pipe; their pictures count as
    // finished too.
    output += process.readAllStandardOutput();

    QSet<QUuid> finished;
    for (const QByteArray &line : output.split('\n')) {
        if (line.startsWith("finished "))
            finished.insert(QUuid(QString(line.mid(qstrlen("finished ")))));
    }
    return finished;
}

TEST(KilledRun, KeepsWhatWasFinished)
{
    if (qEnvironmentVariableIsSet(home))
        GTEST_SKIP();
    const service::FreshService service;
    const QTemporaryDir folder;
    liveIn(folder.path());
    QSet<QUuid> finished;
    // All runs share one folder, so later ones also start on whatever the earlier ones left
    // behind.
    for (const int atLeast : {0, 1, 0, 2, 1})
        finished += picturesUntilKilled(folder.path(), atLeast);

    JobBoard jobs;
    HeavyModels models;
    DiffusionEngine engine(jobs, models);
    // Stays empty unless the signal comes, and the signal is sent only when there are damaged
    // files.
    QStringList damaged;
    QObject::connect(engine.images(), &LibraryModel::damagedFound,
                     [&](const QStringList &files) { damaged = files; });
    tests::outcome(engine.images()->load());
    EXPECT_EQ(damaged, QStringList());
    // Without any finished picture the loop below would pass without checking a thing.
    EXPECT_FALSE(finished.isEmpty());
    for (const QUuid &id : finished)
        EXPECT_TRUE(engine.images()->find(id)) << id.toString().toStdString();
    // The library may hold more than was reported, as a run can die between saving and printing.
    // Those pictures must be readable as well.
    for (const GeneratedImage &image : engine.images()->items())
        EXPECT_FALSE(QImage(image.imageFile()).isNull()) << image.id.toString().toStdString();
}

} // namespace
} // namespace tindrel
