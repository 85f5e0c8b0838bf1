#include "service/describe_picture.h"

#include "service/sample_pictures.h"

#include <gtest/gtest.h>

namespace tindrel::service
{

TEST(DescribePicture, KnowsTheSampleDrawingsAndTellsTheColoursOfOthers)
{
    for (int number = 0; number < drawingCount(); ++number)
        EXPECT_EQ(describePicture(samplePicture(number, {512, 512})), samplePrompt(number));

    QImage flag(300, 200, QImage::Format_RGB32);
    flag.fill(QColor(20, 40, 90));
    for (int x = 0; x < 100; ++x) {
        for (int y = 0; y < 200; ++y)
            flag.setPixelColor(x, y, Qt::darkRed);
    }
    EXPECT_EQ(describePicture(flag), "A dark picture in blue and red");
    flag.fill(Qt::white);
    EXPECT_EQ(describePicture(flag), "A bright picture in white");
}

} // namespace tindrel::service
