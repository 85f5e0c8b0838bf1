/*
 * Checks that a lock rests on the kernel's flock and not on the file's existence, content or age,
 * and that it admits one holder at a time. The tests share a fixture whose temporary folder is new
 * for each of them.
 */
#include "core/file_lock.h"

#include "core/files.h"
#include "core/task.h"

#include <QDateTime>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

namespace tindrel
{

struct FileLocks : testing::Test {
    // Without waiting for it.
    bool isFree() const
    {
        std::stop_source waiting;
        // Stopped beforehand, so the constructor tries once and then throws Cancelled instead of
        // trying again every 100 ms.
        waiting.request_stop();
        try {
            // Released on return: a successful probe also removes the lock file.
            const FileLock lock(film, waiting.get_token());
            return true;
        } catch (const Cancelled &) {
            return false;
        }
    }

    QTemporaryDir folder;
    QString film = folder.filePath("film");
    QString lockFile = film + ".lock";
};

TEST_F(FileLocks, WhatAKillLeftKeepsNobodyWaiting)
{
    const QByteArray own =
        QByteArray::number(getpid()); // a process may get the number of one that was killed
    // An empty file, and one that names a living process, this one. Neither is locked, so both
    // count as free.
    for (const QByteArray &left : {QByteArray(), own + "\ncore_tests\nhost\n\n\n"}) {
        writeFile(lockFile, left);
        EXPECT_TRUE(isFree()) << left.constData();
        EXPECT_FALSE(QFile::exists(lockFile));
    }
}

TEST_F(FileLocks, BelongToAProcessAsLongAsItLives)
{
    QProcess other;
    // With --no-fork the command replaces flock and inherits the locked descriptor, so kill()
    // below reaches the holder itself. The line from echo tells that the lock has been taken.
    other.start("flock", {"--no-fork", lockFile, "sh", "-c", "echo; exec sleep 60"});
    ASSERT_TRUE(other.waitForReadyRead());
    QFile lock(lockFile);
    ASSERT_TRUE(lock.open(QIODevice::ReadWrite));
    // A day old, yet still held: age does not free it.
    lock.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime);
    EXPECT_FALSE(isFree());
    other.kill();
    other.waitForFinished();
    // The kernel dropped the lock with the process, although the file it left is still there.
    EXPECT_TRUE(isFree());
}

TEST_F(FileLocks, OneWorksAtATime)
{
    std::atomic<int> working = 0, mostAtOnce = 0;
    {
        // The threads are joined at the end of this block, before the results are read.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 6; ++i)
            threads.emplace_back([&] {
                for (int round = 0; round < 200; ++round) {
                    // An empty stop token never asks to stop, so each thread waits until it gets
                    // the lock.
                    const FileLock lock(film, {});
                    mostAtOnce = std::max(mostAtOnce.load(), ++working);
                    // Gives the other threads a chance to run while the lock is held; one that got
                    // in would raise the count to 2.
                    std::this_thread::yield();
                    --working;
                }
            });
    }
    EXPECT_EQ(mostAtOnce, 1);
    // Each holder unlinks the file as it finishes, so none is left after the last.
    EXPECT_FALSE(QFile::exists(lockFile));
}

} // namespace tindrel
