/*
 * Plays an animation in a real window and counts its coloured pixels to see it appear and vanish
 * again.
 */
#include "support/interface.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

namespace
{

int drawnPixels(const QImage &image)
{
    int drawn = 0;
    for (int y = 0; y < image.height(); ++y) {
        // Greys, black and white have no saturation, so a plain background adds nothing.
        for (int x = 0; x < image.width(); ++x)
            drawn += image.pixelColor(x, y).saturation() > 50;
    }
    return drawn;
}

} // namespace

// The headphones draw themselves from nothing; backwards they vanish again.
TEST(LottieView, PlaysForwardsThenBackwards)
{
    tests::QmlView window(
        "LottieView { width: 100; height: 100; name: 'headphones-required'; autoReverses: true }");
    const auto drawn = [&] { return drawnPixels(window.grabWindow()); };
    // This has to come first: a view that hasn't drawn anything yet would pass the second check at
    // once.
    EXPECT_TRUE(QTest::qWaitFor([&] { return drawn() > 900; }, 10000));
    EXPECT_TRUE(QTest::qWaitFor([&] { return drawn() < 50; }, 20000));
}

} // namespace tindrel
