#include "store/images/normal_map.h"

#include <QPainter>
#include <gtest/gtest.h>

namespace tindrel::images
{

TEST(NormalMap, ShowsSlopesAndStaysFlatAtTheBorder)
{
    QImage picture(9, 9, QImage::Format_RGB32);
    picture.fill(Qt::black);
    QPainter(&picture).fillRect(0, 0, 4, 9, Qt::white); // falls to the right
    const QImage sideways = normalMap(picture);
    EXPECT_EQ(sideways.size(), picture.size());
    EXPECT_EQ(sideways.pixelColor(4, 4), QColor(255, 128, 255)); // 1.105 is as red as it gets
    for (const QPoint corner : {QPoint(0, 0), QPoint(8, 0), QPoint(0, 8), QPoint(8, 8)})
        EXPECT_EQ(sideways.pixelColor(corner), QColor(128, 128, 255));

    picture.fill(Qt::black);
    QPainter(&picture).fillRect(0, 5, 9, 4, QColor(100, 100, 100)); // falls upwards
    EXPECT_NEAR(normalMap(picture).pixelColor(4, 4).green(), 128 + 100 * 1.21 / 2, 1);
    EXPECT_TRUE(normalMap({}).isNull());
}

} // namespace tindrel::images
