#include "app/single_window.h"

#include "core/error.h"
#include "core/paths.h"

#include <QProcess>
#include <QTest>
#include <csignal>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

QString answering()
{
    return paths::state() + "/window"; // there while a window answers other starts
}

struct Program : QProcess {
    Program() { start(TINDREL_PROGRAM, {}); }
    ~Program() override
    {
        kill();
        waitForFinished();
    }
    bool hasEnded() const { return state() == NotRunning; }
};

} // namespace

TEST(SingleWindow, OneOfManyStartsStaysOpenAndTheNextWorksAfterAKill)
{
    {
        std::array<Program, 5> starts;
        const auto ended = [&] { return std::ranges::count_if(starts, &Program::hasEnded); };
        ASSERT_TRUE(QTest::qWaitFor([&] { return ended() == 4; }, 60'000));
        for (const Program &start : starts)
            EXPECT_EQ(start.exitCode(), 0);
        EXPECT_EQ(SingleWindow(paths::state()).claim(), SingleWindow::ShownByOther);
        EXPECT_EQ(ended(), 4);
    }
    ASSERT_TRUE(QFile::remove(answering())) << "what a killed process leaves";
    const Program next;
    EXPECT_TRUE(QTest::qWaitFor([] { return QFile::exists(answering()); }, 60'000));
}

TEST(SingleWindow, OneThatHangsIsNamed)
{
    Program program;
    ASSERT_TRUE(program.waitForStarted());
    ASSERT_TRUE(QTest::qWaitFor([] { return QFile::exists(answering()); }, 60'000));
    kill(pid_t(program.processId()), SIGSTOP);
    try {
        SingleWindow(paths::state(), std::chrono::milliseconds(200)).claim();
        FAIL() << "nobody answers";
    } catch (const Error &error) {
        EXPECT_TRUE(error.message().contains(QString::number(program.processId()))) << error.what();
    }
}

} // namespace tindrel
