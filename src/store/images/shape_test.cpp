/*
 * Checks the shape functions on small pictures whose result can be worked out by hand. Most cases
 * paint four coloured quarters, apply an effect and read one pixel from the middle of each
 * quarter, so that a wrong direction shows up as a wrong order of colours. The others look at
 * corners, at a red square on white, or at sizes alone.
 */
#include "store/images/shape.h"

#include <QPainter>
#include <gtest/gtest.h>
#include <numbers>

namespace tindrel::images
{

namespace
{

// Four quarters: red, green / blue, white.
QImage quarters(int side)
{
    QImage image(side, side, QImage::Format_RGB32);
    QPainter painter(&image);
    const int half = side / 2;
    painter.fillRect(0, 0, half, half, Qt::red);
    painter.fillRect(half, 0, half, half, Qt::green);
    painter.fillRect(0, half, half, half, Qt::blue);
    painter.fillRect(half, half, half, half, Qt::white);
    return image;
}

QList<QColor> colorsOfQuarters(const QImage &image)
{
    // For a side of 16 these are 4 and 12, well away from the borders where interpolation mixes
    // colours. The order is that of quarters(): upper row first, each from the left.
    const int near = image.width() / 4;
    const int far = image.width() * 3 / 4;
    return {image.pixelColor(near, near), image.pixelColor(far, near), image.pixelColor(near, far),
            image.pixelColor(far, far)};
}

const QColor red(Qt::red), green(Qt::green), blue(Qt::blue), white(Qt::white);

} // namespace

TEST(Shape, EffectsOfNoStrengthGiveTheSource)
{
    const QImage image = quarters(16);
    EXPECT_EQ(zoomedIn(image, 1), image);
    EXPECT_EQ(zoomedIn(image, 0), image);
    EXPECT_EQ(straightened(image, 0), image);
    EXPECT_EQ(straightened(image, 360), image);
    EXPECT_EQ(rotated(image, 0), image);
    // One whole width and two whole heights, which leave no shift.
    EXPECT_EQ(wrappedOffset(image, 16, -32), image);
    EXPECT_EQ(bumpDistorted(image, 0), image);
    EXPECT_EQ(bubbleDistorted(image, 0), image);
    // Zero angles have no shortcut, so this runs the full projection. The format is converted back
    // because QImage's comparison takes it into account.
    EXPECT_EQ(perspectiveRotated(image, 0, 0, 0).convertToFormat(image.format()), image);
}

TEST(Shape, TurnsAreAnticlockwise)
{
    // The right column, green over white, becomes the upper row, and the left column, red over
    // blue, the lower one.
    const QList<QColor> turned{green, white, red, blue};
    EXPECT_EQ(colorsOfQuarters(straightened(quarters(16), 90)), turned);
    EXPECT_EQ(colorsOfQuarters(rotated(quarters(16), 90)), turned);
    EXPECT_EQ(colorsOfQuarters(perspectiveRotated(quarters(16), 0, 0, std::numbers::pi / 2)), turned);
}

TEST(Shape, StraighteningLeavesNoEmptyCorner)
{
    QImage image(40, 20, QImage::Format_ARGB32);
    image.fill(Qt::red);
    for (const double degrees : {-170.0, -10.0, 3.0, 45.0, 100.0}) {
        const QImage result = straightened(image, degrees);
        EXPECT_EQ(result.size(), image.size());
        for (const QPoint corner : {QPoint(0, 0), QPoint(39, 0), QPoint(0, 19), QPoint(39, 19)})
            EXPECT_EQ(result.pixelColor(corner), red) << degrees;
    }
    // The counterpart: here the corner reads from (0, -30) off the middle, far above a picture
    // that ends at -10.
    EXPECT_EQ(rotated(image, 45).pixelColor(0, 0).alpha(), 0);
}

TEST(Shape, OffsetsMoveRightAndUpAndComeBackOnTheOtherSide)
{
    EXPECT_EQ(colorsOfQuarters(wrappedOffset(quarters(16), 8, 0)), QList({green, red, white, blue}));
    // -24 leaves -8 after whole widths are taken off, and 8 to the left is 8 to the right in a
    // width of 16.
    EXPECT_EQ(wrappedOffset(quarters(16), -24, 0), wrappedOffset(quarters(16), 8, 0));
    // Row 6 shows what was in row 10, which lies in the lower half.
    EXPECT_EQ(wrappedOffset(quarters(16), 0, 4).pixelColor(1, 6), blue);
}

TEST(Shape, BumpsEnlargeTheMiddleAndLeaveTheRim)
{
    QImage dot(64, 64, QImage::Format_RGB32);
    dot.fill(Qt::white);
    // The painter is a temporary, so painting has ended before the image is read.
    QPainter(&dot).fillRect(28, 28, 8, 8, Qt::red);
    for (const double amount : {0.3, 1.0}) {
        const QImage result = bumpDistorted(dot, amount);
        // Column 27 lies just outside the square. White has a green of 255 and red one of 0, so a
        // value below 128 means that the square has grown over it.
        EXPECT_EQ(result.pixelColor(27, 32).green() < 128, true) << amount;
        EXPECT_EQ(result.pixelColor(0, 32), white);
    }
}

TEST(Shape, SizesFollowTheLongestSideOrCover)
{
    const auto wide = QImage(2000, 1000, QImage::Format_RGB32);
    EXPECT_EQ(resizedToLongestSide(wide, 1080).size(), QSize(1080, 540));
    // Upright, the height is the longest side.
    EXPECT_EQ(resizedToLongestSide(wide.transformed(QTransform().rotate(90)), 1080).size(), QSize(540, 1080));
    EXPECT_EQ(resized(wide, {200, 200}).size(), QSize(200, 200));
    EXPECT_EQ(scaledToCover(wide, {300, 300}).size(), QSize(600, 300));
    EXPECT_EQ(scaledToCoverCentred(wide, {300, 300}).size(), QSize(300, 300));
    EXPECT_TRUE(resized({}, {10, 10}).isNull());
    EXPECT_TRUE(straightened({}, 10).isNull());
}

} // namespace tindrel::images
