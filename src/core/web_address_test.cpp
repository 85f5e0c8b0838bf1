#include "core/web_address.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(WebAddress, AdmitsOnlyTheWeb)
{
    for (const char *text :
         {"file:///etc/passwd", "javascript:alert(1)", "https:///path", "", "qrc:/x", "a b"})
        EXPECT_FALSE(webAddress(text)) << text;
    EXPECT_EQ(webAddress("https://example.com/a b"), QUrl("https://example.com/a%20b"));
    EXPECT_TRUE(webAddressOrEmpty(std::nullopt).isEmpty());
}

} // namespace tindrel
