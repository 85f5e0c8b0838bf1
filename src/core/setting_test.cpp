#include "core/setting.h"

#include "core/files.h"

#include <QDir>
#include <QTemporaryDir>
#include <cmath>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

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
        sameKey.onChange(
            &store, [&] { seen = sameKey.value(store); }, store);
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

TEST_F(SettingsFile, WhatAKilledWriteLeftGoesAndACopyOfSomebodysOwnStays)
{
    for (const char *name : {"settings.json.fTqWxa", "settings.json.copy.abcdeF", "settings.json.backup"})
        writeFile(folder.filePath(name), "{");
    const SettingsStore store(file);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{"settings.json.backup"});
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
