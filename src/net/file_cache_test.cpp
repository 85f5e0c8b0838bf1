#include "net/file_cache.h"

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

} // namespace tindrel
