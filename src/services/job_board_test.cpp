#include "services/job_board.h"

#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>
#include <thread>

namespace tindrel
{

TEST(JobBoard, AnEntryEndsWithItsJobAndOnlyErrorsStay)
{
    JobBoard board;
    {
        const Job job = board.start("Downloading");
        EXPECT_TRUE(board.busy());
    }
    EXPECT_EQ(board.count(), 0);

    qint64 id = 0;
    {
        Job job = board.start("Generating");
        job.fail("Out of memory");
        id = job.id();
    }
    ASSERT_EQ(board.count(), 1);
    EXPECT_FALSE(board.busy()) << "an error keeps nobody busy";
    EXPECT_EQ(board.value(0, "text"), "Out of memory");
    const Job other = board.start("Downloading");
    EXPECT_EQ(board.count(), 2);
    {
        const Job next = board.start("Generating");
        EXPECT_EQ(board.count(), 2) << "the next run takes the place of the one that failed";
    }
    board.dismiss(id);
    EXPECT_EQ(board.count(), 1);
}

TEST(JobBoard, WorkersReportFromTheirThreadAndCanBeStopped)
{
    JobBoard board;
    QSignalSpy removals(&board, &JobBoard::rowsRemoved);
    Job job = board.start("Initializing", true, JobBoard::Work, "A picture");
    const qint64 id = job.id();
    std::jthread worker([job = std::move(job)]() mutable {
        job.setTitle("Generating");
        job.progress(0.5, "Step 1 / 2");
        while (!job.isCancelled())
            std::this_thread::yield();
        Job ended = std::move(job);
    });
    ASSERT_TRUE(QTest::qWaitFor([&] { return board.value(0, "fraction") == 0.5; }));
    EXPECT_EQ(board.running(), QStringList{"A picture"}) << "the work, whatever step it is at";
    board.cancel(id);
    EXPECT_TRUE(removals.count() > 0 || removals.wait());
}

} // namespace tindrel
