#include "core/setting.h"

#include "core/files.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>
#include <atomic>
#include <cmath>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <thread>

namespace
{
enum Disk { works, hangs, isWaitedFor };
std::atomic<Disk> disk = works;
} // namespace

// In place of the system's, also for Qt.
extern "C" int fdatasync(int)
{
    Disk hanging = hangs;
    disk.compare_exchange_strong(hanging, isWaitedFor);
    disk.wait(isWaitedFor);
    return 0;
}

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

// While it lives, no file can be opened.
class NoMoreFiles
{
public:
    NoMoreFiles()
    {
        getrlimit(RLIMIT_NOFILE, &m_before);
        const rlimit none{0, m_before.rlim_max};
        setrlimit(RLIMIT_NOFILE, &none);
    }
    ~NoMoreFiles() { setrlimit(RLIMIT_NOFILE, &m_before); }

private:
    rlimit m_before{};
};

const Setting<int> frames{"frames", 24, {{1, 60}}};
const Setting<std::optional<QString>> name{"name"};
const Setting<double> zoom{"zoom", 1};

struct SettingsFile : testing::Test {
    QTemporaryDir folder;
    QString file = folder.filePath("settings.json");
};

} // namespace

TEST_F(SettingsFile, ReadersSeeWritesAtOnceAndAfterARestart)
{
    {
        SettingsStore store(file);
        const Setting<int> sameKey{"frames", 30};
        int seen = 0;
        sameKey.onChange(&store, [&] { seen = sameKey.value(store); }, store);
        EXPECT_EQ(frames.value(store), 24);
        frames.set(48, store);
        EXPECT_EQ(seen, 48);
        name.set("Ada", store);
    }
    SettingsStore store(file);
    EXPECT_EQ(frames.value(store), 48);
    EXPECT_EQ(name.value(store), "Ada");
    name.set(std::nullopt, store);
    EXPECT_EQ(name.value(store), std::nullopt);
}

TEST_F(SettingsFile, AFileCutInHalfFallsBackToTheLastGoodCopy)
{
    {
        SettingsStore store(file);
        frames.set(48, store);
    }
    ASSERT_TRUE(QFile::resize(file, QFile(file).size() / 2));
    {
        SettingsStore store(file);
        EXPECT_EQ(frames.value(store), 48);
        zoom.set(2, store);
    }
    SettingsStore store(file);
    EXPECT_EQ(frames.value(store), 48);
    EXPECT_EQ(zoom.value(store), 2);
}

TEST_F(SettingsFile, WhatCantBeReadNowIsReadAgainLater)
{
    {
        SettingsStore store(file);
        frames.set(48, store);
    }
    const auto open = [this] { const SettingsStore store(file); };
    {
        const NoMoreFiles limit;
        EXPECT_THROW(open(), Error);
    }
    ASSERT_TRUE(QFile::resize(file, 1)); // the copy is all there is
    {
        const NoMoreFiles limit;
        EXPECT_THROW(open(), Error);
    }
    const SettingsStore store(file);
    EXPECT_EQ(frames.value(store), 48);
}

TEST_F(SettingsFile, ASlowDiskHoldsNobodyUpAndHasTheNewestInTheEnd)
{
    SettingsStore store(file);
    disk = hangs;
    frames.set(12, store);
    ASSERT_TRUE(QTest::qWaitFor([] { return disk == isWaitedFor; }));
    frames.set(48, store);
    const std::jthread later([] {
        std::this_thread::sleep_for(50ms);
        disk = works;
        disk.notify_all();
    });
    EXPECT_TRUE(store.flush());
    EXPECT_EQ(frames.value(SettingsStore(file)), 48);
}

TEST_F(SettingsFile, WhatAKilledWriteLeftGoesAndACopyOfSomebodysOwnStays)
{
    for (const char *name : {"settings.json.fTqWxa", "settings.json.copy.abcdeF", "settings.json.backup"})
        writeFile(folder.filePath(name), "{");
    SettingsStore store(file);
    frames.set(48, store);
    store.flush();
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files),
              QStringList({"settings.json", "settings.json.backup", "settings.json.copy"}));
}

TEST_F(SettingsFile, UnreadableValuesAreKeptAsideAndImpossibleOnesRefused)
{
    SettingsStore store(file);
    store.setValue("frames", "many");
    EXPECT_EQ(frames.value(store), 24);
    frames.set(12, store);
    EXPECT_EQ(store.value("frames.damaged"), "many");

    zoom.set(2, store);
    zoom.set(std::nan(""), store);
    EXPECT_EQ(zoom.value(store), 2);

    store.forgetDamaged();
    EXPECT_TRUE(store.value("frames.damaged").isUndefined());
    EXPECT_EQ(frames.value(store), 12);
}

} // namespace tindrel
