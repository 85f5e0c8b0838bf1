#include "net/file_size.h"

#include "service/service.h"
#include "support/outcome.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{

using namespace std::chrono_literals;

TEST(FileSize, IsWhatTheHostSaysInTime)
{
    const QTemporaryDir folder;
    service::Service host(folder.path());
    const auto answer = [&](const QString &path, const service::Response &response) {
        host.on("GET", path, [response](const auto &) { return response; }, service::Access::everyone);
    };
    const service::Response file{200, QByteArray(3'000'000, 'a')};
    answer("/file", file);
    answer("/late", file);
    answer("/moved", {302, "elsewhere", "text/plain", {{"Location", "/file"}}});
    host.inject("/late", {.delay = 1min});
    host.listen();
    const auto sizeOf = [&](const QString &path) {
        return tests::outcome(sizeOfFile(QUrl(host.origin() + path), 500ms));
    };
    EXPECT_EQ(sizeOf("/file"), 3'000'000);
    EXPECT_EQ(sizeOf("/moved"), 3'000'000);
    EXPECT_EQ(sizeOf("/missing"), std::nullopt);
    EXPECT_EQ(sizeOf("/late"), std::nullopt);
    EXPECT_EQ(tests::outcome(sizeOfFile(QUrl("http://127.0.0.1:1/file"), 500ms)), std::nullopt);
}

} // namespace tindrel
