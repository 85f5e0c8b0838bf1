/*
 * Checks the accepted forms of the text, the fallback to black, blending with its clamp, and that
 * random colours vary and are opaque.
 */
#include "core/color.h"

#include <QSet>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Color, IsHexadecimalText)
{
    for (const char *text : {"#FF8000", "FF8000", " ff8000\n"})
        EXPECT_EQ(colorFromHexText(text), QColor(255, 128, 0)) << text;
    EXPECT_EQ(colorFromHexText("FF800080").alpha(), 128);
    // The short form of three digits is not expanded; its length matches neither 6 nor 8.
    EXPECT_EQ(colorFromHexText("F80"), QColor(Qt::black));
    EXPECT_EQ(hexText(QColor(255, 128, 0)), "FF8000");
    EXPECT_EQ(hexText(Qt::red, true), "FF0000FF");
    // Half of 65535 is rounded up to 32768, whose upper byte is 0x80.
    EXPECT_EQ(hexText(interpolated(Qt::black, Qt::white, 0.5)), "808080");
    EXPECT_EQ(hexText(interpolated(Qt::black, Qt::white, 1.7)), "FFFFFF");
}

TEST(Color, ChanceGivesManyOpaqueOnes)
{
    QSet<QRgb> colors;
    for (int i = 0; i < 20; ++i)
        colors.insert(randomColor().rgba());
    // Asking for more than 10 of 20 leaves room for repeated colours.
    EXPECT_GT(colors.size(), 10);
    for (const QRgb color : colors)
        EXPECT_EQ(qAlpha(color), 255);
}

} // namespace tindrel
