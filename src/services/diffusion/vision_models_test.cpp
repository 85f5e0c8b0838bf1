/*
 * Checks the edge and depth finders with small programs that the first test writes into the model
 * folders itself. Each program takes one channel of the picture and subtracts 128, so the red
 * corner of the test picture has to come out white and the rest black. The second test checks the
 * conversion to gray alone, without a model.
 */
#include "core/error.h"
#include "sample-model/program_writer.h"
#include "services/diffusion/vision_models.h"
#include "services/heavy_models.h"

#include <QDir>
#include <QPainter>
#include <gtest/gtest.h>
#include <limits>

namespace tindrel
{

// A model that finds whatever is red.
static void installRedFinder(const QString &name, const char *input, int side, const char *output)
{
    ProgramWriter program(vision::modelFolder(name).toStdString());
    const auto picture = program.input(input, {1, 3, side, side});
    const auto red = program.binary("sub", program.slice(picture, 1, 0, 1), 128.0F);
    program.output(output, red);
    program.finish();
}

// The red square touches the top and lies right of the middle, so a mirrored picture or swapped
// axes would move it off the points that the tests look at.
static QImage redOnTheRight()
{
    QImage image(800, 400, QImage::Format_RGB32);
    image.fill(Qt::black);
    QPainter(&image).fillRect(600, 0, 200, 200, Qt::red);
    return image;
}

TEST(VisionModels, AreUsedWhereTheyAreInstalled)
{
    LoadedModels models;
    EXPECT_THROW(vision::depth(redOnTheRight(), models), Error);
    // At 512 x 256 the square covers x from 384 to 511 and y from 0 to 127. This point is far from
    // its outlines, so the plain filter leaves it black.
    EXPECT_EQ(vision::edges(redOnTheRight(), {512, 256}, models).pixelColor(475, 60),
              QColor(Qt::black)); // inside

    for (const char *name : {"EdgeDetectorModel", "HED_fuse"}) {
        installRedFinder(name, "data", 500, "upscore-fuse");
        const QImage edges = vision::edges(redOnTheRight(), {512, 256}, models);
        EXPECT_EQ(edges.size(), QSize(512, 256));
        EXPECT_EQ(qGray(edges.pixel(475, 60)), 255) << name;
        // Below the square, where the model finds nothing.
        EXPECT_EQ(qGray(edges.pixel(475, 200)), 0) << name;
        // Each round starts without the folder of the one before, so the name under test is the
        // one that gets used.
        QDir(vision::modelFolder(name)).removeRecursively();
    }
    const auto findsDepth = [&](const char *name) {
        const QImage depth = vision::depth(redOnTheRight(), models);
        // In a 256 x 256 picture the square covers x from 192 and y up to 127.
        EXPECT_EQ(qGray(depth.pixel(240, 60)), 255) << name;
        EXPECT_EQ(qGray(depth.pixel(60, 240)), 0) << name;
        QDir(vision::modelFolder(name)).removeRecursively();
    };
    installRedFinder("DPTSwinV2Tiny", "pixel_values", 256, "predicted_depth");
    findsDepth("DPTSwinV2Tiny");
    installRedFinder("MiDaS", "input_image", 256, "1319");
    findsDepth("MiDaS");
}

TEST(VisionModels, GraysRunFromTheSmallestToTheLargestValue)
{
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    const QImage image = vision::grayImage({{1, 2, 3}, {-1, 0, 1, 3, none, 1}});
    // The range from -1 to 3 spans 4, so 0 becomes 255 / 4 = 63.75, cut to 63, and 1 becomes 127.
    // NaN comes out black and must not disturb the range.
    const int expected[] = {0, 63, 127, 255, 0, 127};
    for (int i = 0; i < 6; ++i)
        EXPECT_EQ(qGray(image.pixel(i % 3, i / 3)), expected[i]) << i;
    // The smallest value is the largest here, a range of zero, and white is expected.
    EXPECT_EQ(qGray(vision::grayImage({{1, 1}, {5}}).pixel(0, 0)), 255);
}

} // namespace tindrel
