/*
 * Tests the file functions on real folders: which paths are accepted, what a failed write leaves
 * behind, what is still there after a power failure and what counts towards a folder's size.
 */
#include "core/files.h"

#include "core/error.h"
#include "support/failing_disk.h"
#include "support/full_disk.h"

#include <QDir>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Files, APathFromOutsideStaysInItsFolder)
{
    for (const char *path : {"a", "unet/config.json", "./a", ".hidden", "a..b/...", "a//b"})
        EXPECT_TRUE(staysInFolder(path)) << path;
    // Each ".." segment is refused, even in "a/..", which would only lead back to the folder.
    // "C:\\a" fails for its backslash.
    for (const char *path : {"", "/", "/etc/passwd", "//etc/passwd", "..", "../a", "a/..", "a/../../b",
                             "a/b/..", "..\\a", "\\\\host\\a", "C:\\a"})
        EXPECT_FALSE(staysInFolder(path)) << path;
    // Two dots and a null are not equal to "..", so the comparison of segments alone would let
    // this through.
    EXPECT_FALSE(staysInFolder(QString("..") + QChar::Null)) << "the system reads up to there";
}

TEST(Files, AFullDiskIsSeenAndLeavesWhatWasThere)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("record");
    writeFile(path, "before");
    // 100 bytes wait in the buffer until flush(), while 100,000 are too many for it and reach the
    // disk in write().
    for (const int size : {100, 100'000}) {
        const tests::FullDisk disk(10);
        EXPECT_THROW(writeFile(path, QByteArray(size, 'x')), Error) << size;
    }
    EXPECT_EQ(readFile(path), "before");
    // The unfinished temporary file must be gone, too.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{"record"});
}

TEST(Files, WhatWasWrittenOutlastsAPowerCut)
{
    tests::FailingDisk disk;
    if (!disk.isThere())
        GTEST_SKIP() << "No disk can be mounted here.";
    const QString settings = disk.filePath("settings");
    const QString record = disk.filePath("new/folders/record");
    ASSERT_TRUE(QFile::link("new/folders/record", disk.filePath("link")));
    // The first round creates the files and the second replaces them. The record comes before the
    // link, so the link has a target when it is written through.
    for (const QByteArray text : {"first", "second"}) {
        for (const QString &path : {settings, record, disk.filePath("link")}) {
            writeFile(path, text);
            disk.failPower();
            ASSERT_TRUE(disk.isThere());
            EXPECT_EQ(readFile(path), text) << path.toStdString();
        }
    }
}

TEST(Files, AFoldersSizeIsThatOfWhatLiesInItself)
{
    const QTemporaryDir folder;
    EXPECT_EQ(directorySize(folder.path()), 0);
    EXPECT_EQ(directorySize(folder.filePath("missing")), 0);
    writeFile(folder.filePath("a"), "12345");
    writeFile(folder.filePath(".b"), "123");
    writeFile(folder.filePath("more/c"), QByteArray(100'000, 'x'));
    ASSERT_TRUE(QFile::link("more/c", folder.filePath("link")));
    // 8 is 5 + 3 bytes for the two files, hidden one included, and 6 is the length of "more/c",
    // the link's own size. The subfolder adds its own entry, not the 100,000 bytes inside.
    EXPECT_EQ(directorySize(folder.path()), 8 + 6 + QFileInfo(folder.filePath("more")).size());
}

} // namespace tindrel
