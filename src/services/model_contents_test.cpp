/*
 * Tries the check for damage on a model of one small file, with loaders that succeed, fail or lack
 * memory. What decides is whether the folder holds a list, and whether all its files can be read.
 */
#include "services/model_contents.h"

#include "compute/program/huge_memory.h"
#include "core/files.h"

#include <QDir>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

void load(const QString &) {}
void failToLoad(const QString &)
{
    throw compute::ModelError("There is no network.");
}
void lackMemory(const QString &)
{
    throw compute::TooLittleMemory();
}

struct ModelContents : testing::Test {
    ModelContents() { writeFile(weights, "weights"); }

    // Each of these is built from the one before, so their order matters.
    QTemporaryDir place;
    QString folder = place.filePath("model");
    QString weights = folder + "/unet/weights";
};

} // namespace

TEST_F(ModelContents, AModelThatNobodyRemembersGoesOnlyWhenItCannotLoad)
{
    // There is no list yet, so the loader decides. The calls that keep the model come first.
    EXPECT_FALSE(removeDamagedModel(folder, load));
    EXPECT_FALSE(removeDamagedModel(folder, lackMemory));
    EXPECT_TRUE(QFile::exists(weights));
    EXPECT_TRUE(removeDamagedModel(folder, failToLoad));
    EXPECT_FALSE(QDir(folder).exists());
}

TEST_F(ModelContents, WhatCannotBeReadNowStays)
{
    const QString elsewhere = place.filePath("another disk"), link = folder + "/decoder";
    ASSERT_TRUE(QFile::link(elsewhere, link));
    // The link leads nowhere, so hashing fails before the loader is asked.
    EXPECT_FALSE(removeDamagedModel(folder, failToLoad));
    writeFile(elsewhere, "weights");
    // Now there is a list, and the lost file must still count as unreadable, not as changed.
    rememberContents(folder);
    ASSERT_TRUE(QFile::remove(elsewhere));
    EXPECT_FALSE(removeDamagedModel(folder, failToLoad));
    EXPECT_TRUE(QFile::exists(weights));
}

TEST_F(ModelContents, NothingGoesThatIsOnlyLinked)
{
    const QString link = place.filePath("link");
    ASSERT_TRUE(QFile::link(folder, link));
    // Reads the files through the link, but renames and removes the link alone.
    EXPECT_TRUE(removeDamagedModel(link, failToLoad));
    EXPECT_FALSE(QFileInfo::exists(link));
    EXPECT_TRUE(QFile::exists(weights));
}

} // namespace tindrel
