/*
 * Checks the statistics against values worked out by hand, and that samples and a running start
 * survive the way through text.
 */
#include "compute/sample_timer.h"

#include "compute/error.h"

#include <cmath>
#include <gtest/gtest.h>

namespace tindrel::compute
{

TEST(SampleTimer, SumsUpWhatItMeasured)
{
    SampleTimer timer;
    EXPECT_EQ(timer.stop(), 0);
    EXPECT_EQ(timer.count(), 0);
    EXPECT_TRUE(std::isnan(timer.mean()) && std::isnan(timer.median()));

    for (const double seconds : {4, 1, 3, 2})
        timer.add(seconds);
    EXPECT_DOUBLE_EQ(timer.mean(), 2.5);
    EXPECT_DOUBLE_EQ(timer.median(), 2.5);
    // The squared distances from 2.5 are 2.25, 2.25, 0.25 and 0.25; their sum of 5 is divided by 4
    // - 1.
    EXPECT_DOUBLE_EQ(timer.variance(), 5 / 3.0);

    timer.reset();
    timer.start();
    EXPECT_GE(timer.stop(), 0);
    EXPECT_EQ(timer.count(), 1);
    EXPECT_EQ(timer.variance(), 0);
}

TEST(SampleTimer, TravelsAsText)
{
    SampleTimer timer;
    timer.add(1.5);
    timer.add(2);
    // Pins the order of the keys too. There is no startTime, as this timer was never started.
    EXPECT_EQ(timer.toJson(), R"({"sum":3.5E0,"sumOfSquares":6.25E0,"count":2,"samples":[1.5E0,2E0]})");
    SampleTimer read = SampleTimer::fromJson(timer.toJson());
    EXPECT_EQ(read.median(), 1.75);
    EXPECT_EQ(read.stop(), 0);

    timer.start();
    read = SampleTimer::fromJson(timer.toJson());
    EXPECT_NEAR(read.stop(), timer.stop(), 0.5);
    // Two samples came with the text, and stop() added the third.
    EXPECT_EQ(read.count(), 3);
    EXPECT_THROW(SampleTimer::fromJson("{}"), ModelError);
}

} // namespace tindrel::compute
