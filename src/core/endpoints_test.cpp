/*
 * Leads the hosts elsewhere through the environment and checks precedence, the demand for https
 * and the joining of paths. The variables belong to the whole process, so each test removes its
 * own at the end.
 */
#include "core/endpoints.h"

#include "core/error.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(Endpoints, PlainConnectionsStayOnThisMachine)
{
    qputenv("TINDREL_SERVICE", "http://127.0.0.1:7341");
    EXPECT_EQ(Endpoints::current().socketPath("/v1/heartbeat"), QUrl("ws://127.0.0.1:7341/v1/heartbeat"));
    // The variable of one host outranks the service, so this address alone makes current() throw.
    qputenv("TINDREL_WEBSITE", "http://elsewhere.example");
    EXPECT_THROW(Endpoints::current(), Error);
    qputenv("TINDREL_WEBSITE", "https://elsewhere.example");
    EXPECT_EQ(Endpoints::current().website, QUrl("https://elsewhere.example"));
    qunsetenv("TINDREL_WEBSITE");
    qunsetenv("TINDREL_SERVICE");
}

TEST(Endpoints, ASlashAtTheEndOfAHostIsNotDoubled)
{
    qputenv("TINDREL_SERVICE", "http://127.0.0.1:7341/");
    // Both levels end with a slash here: api takes its own variable, content the service plus
    // "/content".
    qputenv("TINDREL_API", "http://127.0.0.1:7342/");
    EXPECT_EQ(Endpoints::current().socketPath("/v1/heartbeat"), QUrl("ws://127.0.0.1:7342/v1/heartbeat"));
    EXPECT_EQ(Endpoints::current().content, QUrl("http://127.0.0.1:7341/content"));
    qunsetenv("TINDREL_API");
    qunsetenv("TINDREL_SERVICE");
}

} // namespace tindrel
