#include "compute/sample_timer.h"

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
    EXPECT_DOUBLE_EQ(timer.variance(), 5 / 3.0);

    timer.reset();
    timer.start();
    EXPECT_GE(timer.stop(), 0);
    EXPECT_EQ(timer.count(), 1);
    EXPECT_EQ(timer.variance(), 0);
}

} // namespace tindrel::compute
