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

TEST(WebAddress, IsShownWithoutAPassword)
{
    const std::pair<const char *, const char *> cases[] = {
        {"http://ada:secret@b.org:80/a", "http://b.org:80/a"},
        {"http://:secret@b.org", "http://b.org"},
        {"http://ada@b.org", "http://ada@b.org"},
        {"http://b.org/@ada?to=c:d@e.org#f:g@h", "http://b.org/@ada?to=c:d@e.org#f:g@h"},
    };
    for (const auto &[address, shown] : cases)
        EXPECT_EQ(withoutPassword(QUrl(address)).toString().toStdString(), shown);
}

} // namespace tindrel
