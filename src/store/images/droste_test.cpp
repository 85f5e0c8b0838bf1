#include "store/images/droste.h"

#include <QPainter>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Droste, RepeatsThePictureInsideItself)
{
    // A red frame around whatever is in the middle.
    QImage image(128, 128, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter(&image).fillRect(0, 0, 128, 16, Qt::red);

    const Droste droste{.insetPoint0 = {32, 32}, .insetPoint1 = {96, 96}, .strands = 0};
    const QImage result = droste.apply(image);
    ASSERT_EQ(result.size(), image.size());
    const QColor red(Qt::red);
    for (const int edge : {8, 36, 50})
        EXPECT_EQ(result.pixelColor(64, edge), red) << edge;
    for (const int between : {24, 44})
        EXPECT_EQ(result.pixelColor(64, between), QColor(Qt::white)) << between;
}

TEST(Droste, WithoutARectangleThePictureStays)
{
    QImage image(16, 16, QImage::Format_RGB32);
    image.fill(Qt::red);
    EXPECT_EQ(Droste().apply(image), image);
    EXPECT_EQ((Droste{.insetPoint0 = {0, 0}, .insetPoint1 = {16, 16}}.apply(image)), image);
    EXPECT_EQ((Droste{.insetPoint0 = {2, 2}, .insetPoint1 = {8, 8}, .zoom = 0}.apply(image)), image);
    EXPECT_TRUE((Droste{.insetPoint0 = {2, 2}, .insetPoint1 = {8, 8}}.apply({}).isNull()));
}

TEST(Droste, IsStoredWithItsPointsAsLists)
{
    const Droste droste{.insetPoint0 = {1, 2}, .insetPoint1 = {3, 4}, .zoom = 2};
    const QByteArray json = toJson(droste);
    EXPECT_TRUE(json.contains(R"("insetPoint0":[1,2])")) << json.toStdString();
    EXPECT_EQ(fromJson<Droste>(json), droste);
    EXPECT_THROW(fromJson<Droste>(R"({"insetPoint0":[1,2]})"), CodingError);
}

} // namespace tindrel
