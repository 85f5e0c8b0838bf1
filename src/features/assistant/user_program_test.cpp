#include "features/assistant/user_program.h"

#include "core/files.h"
#include "features/assistant/chat_relay.h"
#include "service/fresh_service.h"
#include "services/network.h"
#include "services/presenter.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct OwnProgram : testing::Test {
    OwnProgram()
    {
        tests::usePrivateBus();
        network = std::make_unique<Network>();
        program = std::make_unique<UserProgram>(*network, presenter);
        localModelFilePath.set("/models/own model.gguf");
    }

    void use(const QByteArray &script)
    {
        const QString path = folder.filePath("main");
        writeFile(path, "#!/bin/sh\n" + script);
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        localModelExecutablePath.set(path);
    }
    QString answer(const QString &prompt)
    {
        program->runLocalModel(prompt);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !program->inferencing(); }, 20'000));
        return program->text();
    }
    // The process whose number the script has left in a file.
    pid_t started(const QString &name)
    {
        const QString path = folder.filePath(name);
        EXPECT_TRUE(QTest::qWaitFor([&] { return QFileInfo(path).size() > 1; }, 20'000));
        return pid_t(readFile(path).trimmed().toInt());
    }
    static bool ends(pid_t process)
    {
        const auto hasEnded = [stat = QString("/proc/%1/stat").arg(process)] {
            QFile file(stat);
            return !file.open(QIODevice::ReadOnly) ||
                   file.readAll().contains(") Z "); // or nobody has fetched it yet
        };
        return QTest::qWaitFor(hasEnded, 20'000);
    }

    QTemporaryDir folder;
    service::FreshService service;
    Presenter presenter;
    std::unique_ptr<Network> network;
    std::unique_ptr<UserProgram> program;
};

const QByteArray twoProcesses =
    "cd \"$(dirname \"$0\")\"\nsleep 1000 &\necho $! > second\necho $$ > first\nwait\n";

} // namespace

TEST_F(OwnProgram, GetsItsFourteenArgumentsAndNoSecret)
{
    qputenv(chatServiceKeyVariable, "service-key");
    use("printf '[%s]' \"$@\"; env");
    const QString said = answer("a \"fox\" $(id)");
    EXPECT_TRUE(
        said.startsWith("[-m][/models/own model.gguf][-t][10][-c][12986][--temp][16.0][--repeat-penalty][1.0]"
                        "[-ngl][512][-p][### Instruction: a \"fox\" $(id)\n### Response:]"))
        << said.toStdString();
    EXPECT_TRUE(said.endsWith("\nProcess terminated"));
    EXPECT_FALSE(said.contains("service-key"));
    qunsetenv(chatServiceKeyVariable);
}

TEST_F(OwnProgram, MayCutALetterInTwo)
{
    use("printf 'f\\303'; sleep 0.3; printf '\\274r'");
    EXPECT_EQ(answer("?"), "für\nProcess terminated");
}

TEST_F(OwnProgram, IsExplainedWhenItCannotStart)
{
    localModelExecutablePath.set(folder.filePath("missing"));
    program->setText("a fox");
    EXPECT_EQ(answer("a fox"), "a fox") << "the prompt stays";
    EXPECT_EQ(presenter.toast().headline, "Your program could not be started");

    use("echo never");
    EXPECT_FALSE(answer(QString(128 * 1024, 'a')).contains("never"));
    EXPECT_EQ(presenter.toast().headline, "This prompt is too long");
}

TEST_F(OwnProgram, IsStoppedWhenItPrintsWithoutEnd)
{
    use("echo $$ > \"$(dirname \"$0\")/first\"; exec yes");
    const QString said = answer("?");
    EXPECT_TRUE(said.startsWith("y\ny\n"));
    EXPECT_TRUE(said.endsWith("it said more than can be shown."));
    EXPECT_LT(said.size(), 200'000);
    EXPECT_TRUE(ends(started("first")));
}

TEST_F(OwnProgram, IsStoppedWithAllThatItStarted)
{
    use(twoProcesses);
    program->runLocalModel("?");
    pid_t first = started("first");
    pid_t second = started("second");
    program->runLocalModel("again"); // one at a time
    program->stopLocalModel();
    EXPECT_TRUE(ends(first) && ends(second));
    EXPECT_TRUE(QTest::qWaitFor([&] { return !program->inferencing(); }));

    for (const char *name : {"first", "second"})
        QFile::remove(folder.filePath(name));
    tests::outcome(network->session.signIn(service::sampleEmail, service::samplePassword));
    program->runLocalModel("?");
    first = started("first");
    network->session.signOut();
    EXPECT_FALSE(program->inferencing());
    QTest::qWait(300);
    EXPECT_EQ(program->text(), "") << "the next account finds an empty page";
    EXPECT_TRUE(ends(first));

    for (const char *name : {"first", "second"})
        QFile::remove(folder.filePath(name));
    program->runLocalModel("?");
    first = started("first");
    second = started("second");
    program.reset();
    EXPECT_TRUE(ends(first) && ends(second));
}

// However the application ends: here its part is played by a process that is killed.
TEST_F(OwnProgram, EndsWithAKilledApplication)
{
    use(twoProcesses);
    QProcess application;
    application.setProcessEnvironment([&] {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("TINDREL_TEST_PROGRAM", folder.filePath("main"));
        return environment;
    }());
    application.start(QCoreApplication::applicationFilePath(),
                      {"--gtest_also_run_disabled_tests", "--gtest_filter=KilledApplication.*"});
    const pid_t first = started("first");
    const pid_t second = started("second");
    application.kill();
    application.waitForFinished();
    EXPECT_TRUE(ends(first) && ends(second));
}

TEST(KilledApplication, DISABLED_RunsAProgram)
{
    tests::usePrivateBus();
    Network network;
    Presenter presenter;
    UserProgram program(network, presenter);
    localModelExecutablePath.set(qEnvironmentVariable("TINDREL_TEST_PROGRAM"));
    localModelFilePath.set("model.gguf");
    program.runLocalModel("?");
    QTest::qWait(60'000);
}

} // namespace tindrel
