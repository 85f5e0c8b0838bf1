#include "core/files.h"

#include "core/error.h"

#include <QDir>
#include <QTemporaryDir>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

namespace tindrel
{
namespace
{

// While it lives, no file can take more than this, as on a full disk.
class FullDisk
{
public:
    explicit FullDisk(rlim_t bytes)
    {
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit small{bytes, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &m_before);
        std::signal(SIGXFSZ, m_handler);
    }

private:
    void (*m_handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
    rlimit m_before{};
};

} // namespace

TEST(Files, AFullDiskIsSeenAndLeavesWhatWasThere)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("record");
    writeFile(path, "before");
    for (const int size : {100, 100'000}) {
        const FullDisk disk(10);
        EXPECT_THROW(writeFile(path, QByteArray(size, 'x')), Error) << size;
    }
    EXPECT_EQ(readFile(path), "before");
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{"record"});
}

} // namespace tindrel
