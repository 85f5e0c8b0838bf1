/*
 * Checks the joint filter of several kinds, that a kind without patterns removes it, and that a
 * folder is requested as a folder.
 */
#include "services/file_type.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(FileType, SeveralKindsAreOnOffer)
{
    const QString filter = choose(photosAndVideos).nameFilters.value(0);
    EXPECT_TRUE(filter.startsWith("Image, Video (")) << filter.toStdString();
    EXPECT_TRUE(filter.contains("*.heic") && filter.contains("*.mp4"));
    EXPECT_TRUE(choose({FileType::pdf, FileType::all}).nameFilters.isEmpty());
    EXPECT_TRUE(choose(FileType::folder).folder);
}

} // namespace tindrel
