/*
 * Checks the tone functions, and the line drawing of lines.h, on flat pictures and on a ramp from
 * black to white. Flat ones make means exact and have no spread, while the ramp has each gray
 * level in a column of its own, so that column x stands for level x.
 */
#include "store/images/tone.h"

#include "store/images/lines.h"

#include <QPainter>
#include <gtest/gtest.h>

namespace tindrel::images
{

namespace
{

QImage filled(const QColor &color)
{
    QImage image(8, 4, QImage::Format_RGB32);
    image.fill(color);
    return image;
}

// Black to white, from left to right.
QImage ramp()
{
    QImage image(256, 4, QImage::Format_RGB32);
    for (int x = 0; x < image.width(); ++x)
        QPainter(&image).fillRect(x, 0, 1, 4, QColor(x, x, x));
    return image;
}

} // namespace

TEST(Tone, MeanLuminanceWeighsTheChannels)
{
    EXPECT_NEAR(*meanLuminance(filled(Qt::white)), 1, 1e-9);
    EXPECT_NEAR(*meanLuminance(filled(Qt::black)), 0, 1e-9);
    EXPECT_NEAR(*meanLuminance(filled(Qt::red)), 0.2126, 1e-9);
    EXPECT_FALSE(meanLuminance({}));
}

TEST(Tone, BrightnessMatchesTheReference)
{
    const QImage gray = filled(QColor(120, 128, 140));
    for (const int level : {90, 128, 170}) {
        const QImage reference = filled(QColor(level, level, level));
        const QImage matched = brightnessMatched(gray, reference);
        // The tolerance is one level, since the offset is a fraction but channels hold whole
        // numbers. For 90 it is about -37.17, and the result's luminance is near 90.17.
        EXPECT_NEAR(*meanLuminance(matched), *meanLuminance(reference), 1 / 255.0);
    }
    EXPECT_EQ(brightnessMatched(gray, gray), gray);
}

TEST(Tone, ColorsMatchInMeanAndSpread)
{
    const QImage reference = filled(QColor(200, 100, 50));
    // The flat reference has a spread of 0, so the factor is 0 and each level lands on the
    // reference's mean.
    EXPECT_EQ(colorMatched(ramp(), reference, "Match Frame 0 HSV").pixelColor(10, 0), QColor(200, 100, 50));
    // Matched with itself, the factor is 1 and the means cancel out.
    EXPECT_EQ(colorMatched(ramp(), ramp(), "Match Frame 0 LAB"), ramp());
    // Here the ramp serves as the gradient, and white looks up its last column.
    EXPECT_EQ(colorMatched(filled(Qt::white), ramp(), "Match Frame 0 RGB"), filled(Qt::white));
}

TEST(Tone, InversionKeepsTransparency)
{
    QImage image(1, 1, QImage::Format_ARGB32);
    image.setPixelColor(0, 0, QColor(255, 0, 0, 100));
    EXPECT_EQ(inverted(image).pixelColor(0, 0), QColor(0, 255, 255, 100));
}

TEST(Tone, QuartilesAreClipped)
{
    const QImage clipped = quartileClipped(ramp());
    // Of 1024 sorted levels, entry 256 comes from column 64 and entry 768 from column 192. Both
    // thresholds are themselves clipped; column 100 lies between them and stays.
    EXPECT_EQ(clipped.pixelColor(64, 0), QColor(Qt::black));
    EXPECT_EQ(clipped.pixelColor(100, 0), QColor(100, 100, 100));
    EXPECT_EQ(clipped.pixelColor(192, 0), QColor(Qt::white));
    // With both thresholds at the same level, black wins.
    EXPECT_EQ(quartileClipped(filled(Qt::white)), filled(Qt::black));
}

TEST(Lines, AreDrawnWhereColorsMeet)
{
    // Without a border between colours only the background is left: white for lineArt, black for
    // edges.
    EXPECT_EQ(lineArt(filled(Qt::green), 100, 0), filled(Qt::white));
    EXPECT_EQ(edges(filled(Qt::green)), filled(Qt::black));

    QImage halves(40, 40, QImage::Format_RGB32);
    halves.fill(Qt::white);
    // The two halves meet at x = 20, where the checks below look for a line.
    QPainter(&halves).fillRect(20, 0, 20, 40, Qt::black);
    const QImage lines = lineArt(halves, 100, 0.42F);
    EXPECT_EQ(lines.size(), halves.size());
    EXPECT_EQ(lines.pixelColor(20, 20), QColor(Qt::black));
    EXPECT_EQ(lines.pixelColor(30, 20), QColor(Qt::white));
    EXPECT_EQ(edges(halves).pixelColor(20, 20), QColor(Qt::white));
    EXPECT_EQ(edgeMapDilated(halves).pixelColor(21, 20), QColor(Qt::white));
}

} // namespace tindrel::images
