/*
 * Runs both removals on real files in the application's folders and checks what went, what stayed
 * and what the user is told. Each test fills the folders, waits for the task to end and then looks
 * at the disk and the presenter. The order of removal is read from the kernel's notices, and work
 * in progress is played by holding file locks.
 */
#include "services/local_content.h"

#include "core/file_lock.h"
#include "core/paths.h"
#include "records/library_files.h"
#include "services/diffusion/libraries.h"
#include "services/job_board.h"
#include "services/presenter.h"
#include "support/outcome.h"

#include <QDir>
#include <QFile>
#include <QSignalSpy>
#include <QTest>
#include <array>
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/inotify.h>
#include <unistd.h>

using namespace tindrel;

namespace
{

struct LocalContentTest : testing::Test {
    static void write(const QString &path)
    {
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        // A failed assertion leaves just this helper, the test itself goes on.
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write("x");
    }

    JobBoard jobs;
    Presenter presenter;
    // Keeps references to the two above, so it is declared after them and destroyed before them.
    LocalContent content{jobs, presenter};
};

} // namespace

TEST_F(LocalContentTest, RemovesWhatTheUserMadeAndNothingElse)
{
    QTemporaryDir elsewhere;
    write(elsewhere.filePath("kept.png"));
    write(paths::documents() + "/images/one.heic");
    QFile::link(elsewhere.path(), paths::documents() + "/link");
    // The lone byte e9 would not survive a conversion to QString and back, so this folder goes
    // only if removal works with the path itself. The folder inside makes it one that has to be
    // emptied first.
    std::filesystem::create_directories((paths::documents() + "/").toStdString() + "caf\xe9/old"); // no UTF-8
    write(paths::library() + "/model.zip");
    ImageLibrary pictures;
    pictures.save(GeneratedImage());

    QSignalSpy removed(&content, &LocalContent::documentsRemoved);
    tests::outcome(content.removeDocuments());
    EXPECT_EQ(removed.size(), 1);
    // The list may catch up after the task has ended, hence the wait.
    EXPECT_TRUE(QTest::qWaitFor([&] { return pictures.count() == 0; })) << "lists show what is left";
    EXPECT_TRUE(std::filesystem::is_empty(paths::documents().toStdString()));
    EXPECT_TRUE(QFile::exists(elsewhere.filePath("kept.png")));
    EXPECT_TRUE(QFile::exists(paths::library() + "/model.zip"));
    EXPECT_EQ(presenter.toast().headline, "Removed Documents");
    EXPECT_EQ(jobs.count(), 0);

    write(paths::cache() + "/picture");
    tests::outcome(content.clearCache());
    EXPECT_TRUE(QDir(paths::cache()).isEmpty());
    EXPECT_TRUE(QFile::exists(paths::library() + "/model.zip"));
}

// A picture without one would be lost to whoever withdraws it from the feed meanwhile.
TEST_F(LocalContentTest, ARecordGoesAfterItsPicture)
{
    const QString folder = imageLibraryFolder();
    // The record is written before its picture, so the order of creation can't pass for the right
    // order of removal.
    for (int i = 0; i < 20; ++i)
        for (const QString &ending : {".zdiff", ".heic"})
            write(QString("%1/%2%3").arg(folder).arg(i).arg(ending));
    // Doesn't block, so that reading fails instead of hanging when nothing was removed.
    const int watch = inotify_init1(IN_NONBLOCK);
    inotify_add_watch(watch, folder.toUtf8(), IN_DELETE);
    tests::outcome(content.removeDocuments());

    // Ample: 40 notices of 32 bytes, a header of 16 and a name padded to 16, take 1280.
    std::array<char, 16384> events;
    const QByteArrayView removed(events.data(), read(watch, events.data(), events.size()));
    close(watch);
    for (int i = 0; i < 20; ++i) {
        const QByteArray name = QByteArray::number(i);
        // The names are searched for in the raw notices. The zero before a name is the last byte
        // of its header, and keeps "1.heic" from being found in "11.heic".
        const qsizetype picture = removed.indexOf('\0' + name + ".heic");
        // A name that is missing gives -1, which fails on either side.
        EXPECT_TRUE(picture > 0 && picture < removed.indexOf('\0' + name + ".zdiff")) << i;
    }
}

TEST_F(LocalContentTest, WhatWorkNeedsStaysInTheCache)
{
    const QString model = paths::cache() + "/models/one";
    // The lock on the model below has to protect the folder ending in ".part" as well.
    for (const QString &file : {"/weights", ".part/weights"})
        write(model + file);
    write(paths::cache() + "/models/another/weights");
    const QTemporaryDir elsewhere;
    write(elsewhere.filePath("kept.png"));
    QFile::link(elsewhere.path(), paths::cache() + "/link");
    {
        const FileLock download(model, {});
        // Names a path through the link, so the link has to stay although it isn't locked itself.
        const FileLock film(paths::cache() + "/link/film", {});
        tests::outcome(content.clearCache());
    }
    EXPECT_TRUE(QFile::exists(elsewhere.filePath("kept.png")));
    EXPECT_TRUE(QFile::exists(model + "/weights"));
    EXPECT_TRUE(QFile::exists(model + ".part/weights"));
    EXPECT_FALSE(QFile::exists(paths::cache() + "/models/another"));
    EXPECT_EQ(presenter.toast().message, "Successfully cleared cache. What is in use has stayed.");

    // Both locks ended with the block above, so now everything goes.
    tests::outcome(content.clearCache());
    EXPECT_TRUE(QDir(paths::cache()).isEmpty());
}
