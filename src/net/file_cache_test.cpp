#include "net/file_cache.h"

#include "core/error.h"
#include "core/file_in_use.h"
#include "core/files.h"

#include <QDir>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

namespace tindrel
{

TEST(FileCache, EachAddressHasAFileOfItsOwn)
{
    const QUrl address("https://cdn.example/models/a.zip");
    for (const char *other : {"https://cdn2.example/models/a.zip", "https://cdn.example/models/a.zip?v=2",
                              "https://cdn.example/modelsa.zip", "https://cdn.example/models/a%2Ezip/"})
        EXPECT_NE(file_cache::keyOf(address), file_cache::keyOf(QUrl(other))) << other;
}

TEST(FileCache, ANamedFileReplacesTheOlderOne)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("download");
    for (const char *content : {"old", "new"}) {
        writeFile(file, content);
        EXPECT_EQ(readFile(file_cache::storeNamed(file, "voices.zip")), content);
        EXPECT_FALSE(QFile::exists(file));
    }
    EXPECT_THROW(file_cache::storeNamed(file, "voices.zip"), Error);
    EXPECT_EQ(readFile(file_cache::folder() + "/voices.zip"), "new");
    EXPECT_THROW(file_cache::storeNamed(file, "../voices.zip"), Error);
}

TEST(FileCache, FoldersOfThisMachineOutliveItsPorts)
{
    const QString folder = file_cache::folderOf(QUrl("http://127.0.0.1:7341/content/a.zip"));
    EXPECT_EQ(folder, file_cache::folderOf(QUrl("http://127.0.0.1:40123/content/a.zip")));
    EXPECT_NE(folder, file_cache::folderOf(QUrl("http://127.0.0.1:7341/content/b.zip")));
    EXPECT_NE(file_cache::folderOf(QUrl("https://cdn.example/a.zip")),
              file_cache::folderOf(QUrl("https://cdn.example:8443/a.zip")));
}

TEST(FileCache, NobodyTakesWhatIsBeingRemovedForAWholeModel)
{
    const QTemporaryDir elsewhere;
    const QString used = file_cache::folderOf(QUrl("https://cdn.example/used.zip"));
    const QString unused = file_cache::folderOf(QUrl("https://cdn.example/unused.zip"));
    const QString linked = file_cache::folderOf(QUrl("https://cdn.example/linked.zip"));
    writeFile(used + "/weights", "weights");
    writeFile(unused + "/weights", "weights");
    ASSERT_TRUE(QFile::link(elsewhere.path(), linked));
    const FileInUse use(used);
    file_cache::setFoldersAside();
    EXPECT_TRUE(QFile::exists(used + "/weights"));
    EXPECT_FALSE(QFile::exists(unused));
    EXPECT_TRUE(QFile::exists(unused + ".part/weights"));
    EXPECT_TRUE(QFile::exists(linked)); // where it leads to, nothing is removed
}

TEST(FileCache, TidiesAlsoBesideALockThatCannotBeTaken)
{
    const QDir media(file_cache::mediaFolder());
    for (const char *name : {"a.new", "b.new"})
        writeFile(media.filePath(name), "half a film");
    ASSERT_TRUE(media.mkdir("a.lock"));
    file_cache::removeUnfinishedMedia();
    EXPECT_FALSE(media.exists("b.new"));
}

TEST(FileCache, FindsRoomWhileOtherFilesComeAndGo)
{
    const QDir media(file_cache::mediaFolder());
    for (int i = 0; i < 60; ++i)
        writeFile(media.filePath(QString::number(i)), "picture");
    std::jthread downloads([&](const std::stop_token &stop) {
        while (!stop.stop_requested()) {
            for (int i = 0; i < 60; ++i)
                writeFile(media.filePath(QString("%1.lock").arg(i)), {});
            for (int i = 0; i < 60; ++i)
                QFile::remove(media.filePath(QString("%1.lock").arg(i)));
        }
    });
    for (int i = 0; i < 300; ++i)
        file_cache::limitMedia(1'000'000);
    EXPECT_TRUE(QFile::exists(media.filePath("59")));
    file_cache::limitMedia(0);
    EXPECT_FALSE(QFile::exists(media.filePath("59")));
}

} // namespace tindrel
