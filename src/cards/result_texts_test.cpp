#include "cards/result_texts.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(ResultTexts, NameOnlyTheFactsThatAreKnown)
{
    GeneratedVideo::Micro video;
    video.stepCount = 30;
    EXPECT_EQ(renderDetails(video), "Steps: 30");

    video.scheduler = "lcm";
    video.guidanceScale = 7.5F;
    video.generationTimeSeconds = -75; // as older versions wrote it
    video.durationSeconds = 5;
    video.deviceModel = "A desk";
    EXPECT_EQ(renderDetails(video), "Steps: 30\nScheduler: lcm\nGuidance Scale: 7.50\n"
                                    "Generation Time: 1m 15s\nSeconds Per Frame: 1.25\nDevice: A desk");
    video.durationSeconds = 0;
    EXPECT_FALSE(renderDetails(video).contains("Per Frame"));
    EXPECT_TRUE(renderDetails(GeneratedVideo::Global{{}, video})
                    .startsWith("Steps: 30\nGuidance Scale: 7.50\nScheduler: lcm\n"));
}

TEST(ResultTexts, AHiddenPromptIsNotPassedOn)
{
    GeneratedVideo::Micro video;
    video.prompts = QList{PromptSet{"a fox, ", "blurry"}, PromptSet{"a hare", {}}};
    EXPECT_EQ(shareText(video, true, true),
              "I made this AI video with the Tindrel App!\n\nHere's the prompts:\na fox\na hare.\n\n"
              "Get the Tindrel app, let's see what you create!");
    EXPECT_FALSE(shareText(video, false, false).contains("fox"));
}

TEST(ResultTexts, APromptNamesAFileOnEverySystem)
{
    EXPECT_EQ(fileTitle("a boat: 50% off,\n\nby night."), "a boat 50% off, by night");
    EXPECT_EQ(fileTitle("../.hidden/fox"), "hidden fox");
    EXPECT_EQ(fileTitle(QString("sails ").repeated(20)), QString("sails ").repeated(10).trimmed());
    EXPECT_EQ(fileTitle(QString(200, 'x')), QString(60, 'x'));
    EXPECT_EQ(fileTitle(" ?!"), "!");
    EXPECT_EQ(fileTitle({}), "Tindrel");
}

} // namespace tindrel
