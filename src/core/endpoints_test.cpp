#include "core/endpoints.h"

#include "core/error.h"
#include "core/web_address.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(Endpoints, PlainConnectionsStayOnThisMachine)
{
    qputenv("TINDREL_SERVICE", "http://127.0.0.1:7341");
    EXPECT_EQ(Endpoints::current().socketPath("/v1/heartbeat"), QUrl("ws://127.0.0.1:7341/v1/heartbeat"));
    qputenv("TINDREL_WEBSITE", "http://elsewhere.example");
    EXPECT_THROW(Endpoints::current(), Error);
    qputenv("TINDREL_WEBSITE", "https://elsewhere.example");
    EXPECT_EQ(Endpoints::current().website, QUrl("https://elsewhere.example"));
    qunsetenv("TINDREL_WEBSITE");
    qunsetenv("TINDREL_SERVICE");
}

TEST(WebAddress, AdmitsOnlyTheWeb)
{
    for (const char *text :
         {"file:///etc/passwd", "javascript:alert(1)", "https:///path", "", "qrc:/x", "a b"})
        EXPECT_FALSE(webAddress(text)) << text;
    EXPECT_EQ(webAddress("https://example.com/a b"), QUrl("https://example.com/a%20b"));
}

} // namespace tindrel
