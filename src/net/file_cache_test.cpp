#include "net/file_cache.h"

#include "core/error.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(FileCache, EachAddressHasAFileOfItsOwn)
{
    const QUrl address("https://cdn.example/models/a.zip");
    for (const char *other : {"https://cdn2.example/models/a.zip", "https://cdn.example/models/a.zip?v=2",
                              "https://cdn.example/modelsa.zip", "https://cdn.example/models/a%2Ezip/"})
        EXPECT_NE(file_cache::keyOf(address), file_cache::keyOf(QUrl(other))) << other;
}

TEST(FileCache, StoresOverAnOlderFileAndSaysWhenItCannot)
{
    const QUrl address("https://cdn.example/a.zip");
    EXPECT_FALSE(file_cache::find(address));
    QTemporaryDir folder;
    for (const QByteArray content : {"old", "new"}) {
        QFile file(folder.filePath("download"));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
        file.close();
        file_cache::store(file.fileName(), file_cache::keyOf(address));
        QFile cached(file_cache::find(address).value());
        ASSERT_TRUE(cached.open(QIODevice::ReadOnly));
        EXPECT_EQ(cached.readAll(), content);
    }
    EXPECT_THROW(file_cache::store(folder.filePath("nothing"), file_cache::keyOf(address)), Error);
    EXPECT_TRUE(file_cache::find(address));
}

} // namespace tindrel
