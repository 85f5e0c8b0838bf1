/*
 * Checks with a sample model that tiles land where they were cut out, and that pictures which
 * can't be enlarged keep their size. The fixture installs the model as a link and takes the link
 * away again.
 */
#include "services/diffusion/upscaler.h"
#include "services/diffusion/vision_models.h"
#include "services/heavy_models.h"

#include <QDir>
#include <QPainter>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct UpscalerTest : testing::Test {
    UpscalerTest() { QFile::link(SAMPLE_MODELS "/upscaler/realesrgan512.mlmodelc", installed); }
    ~UpscalerTest() override { QFile::remove(installed); }

    // Initialized before the constructor's body runs, which needs the path as the link's place.
    QString installed = vision::modelFolder("realesrgan512");
    LoadedModels models;
    Job job;
};

TEST_F(UpscalerTest, TilesComeBackInTheirPlaces)
{
    const Qt::GlobalColor colors[] = {Qt::red, Qt::green, Qt::blue, Qt::yellow};
    for (const QSize size : {QSize(512, 512), QSize(1024, 512), QSize(512, 1024), QSize(1024, 1024)}) {
        QImage image(size, QImage::Format_RGB32);
        QPainter painter(&image);
        // The index gives column and row: 3 becomes 512, 512. What lies outside a smaller picture
        // is clipped.
        for (int i = 0; i < 4; ++i)
            painter.fillRect(i % 2 * 512, i / 2 * 512, 512, 512, colors[i]);
        painter.end();
        const QImage large = upscaled(image, models, job);
        ASSERT_EQ(large.size(), size * 4);
        // Looks at the middle of each tile, away from the seams: 256 is found at 1024 in the large
        // picture.
        for (int y = 256; y < size.height(); y += 512) {
            for (int x = 256; x < size.width(); x += 512)
                EXPECT_EQ(large.pixelColor(x * 4, y * 4), image.pixelColor(x, y)) << x << ", " << y;
        }
    }
}

TEST_F(UpscalerTest, OtherPicturesStayAsTheyAre)
{
    const QImage image(768, 512, QImage::Format_RGB32);
    EXPECT_EQ(upscaled(image, models, job).size(), QSize(768, 512));
    QFile::remove(installed);
    const QImage square(512, 512, QImage::Format_RGB32);
    EXPECT_EQ(upscaled(square, models, job).size(), QSize(512, 512));
}

} // namespace
} // namespace tindrel
