#include "compute/image.h"

#include <array>
#include <cmath>
#include <functional>
#include <gmock/gmock.h>

namespace tindrel::compute
{

namespace
{

using testing::ElementsAre;
using Pixel = std::array<uint8_t, 4>;

Image imageOf(Size size, const std::function<Pixel(int x, int y)> &pixelAt)
{
    Image image{size, {}};
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x)
            for (const uint8_t value : pixelAt(x, y))
                image.pixels.push_back(value);
    return image;
}

Pixel pixel(const Image &image, int x, int y)
{
    Pixel result;
    std::copy_n(&image.pixels[static_cast<size_t>(y * image.size.width + x) * 4], 4, result.begin());
    return result;
}

constexpr Pixel red{255, 0, 0, 255};
constexpr Pixel blue{0, 0, 255, 255};
constexpr Pixel clear{0, 255, 0, 0};

} // namespace

TEST(Image, FillsASizeAndCutsWhatSticksOut)
{
    // Red in the middle half, blue at both sides.
    const Image wide = imageOf({80, 40}, [](int x, int) { return x >= 20 && x < 60 ? red : blue; });
    for (const Size size : {Size{40, 40}, Size{20, 20}, Size{160, 160}}) {
        const Image filled = resizedToFill(wide, size);
        EXPECT_EQ(filled.size, size);
        EXPECT_EQ(pixel(filled, size.width / 8, 0), red);
        EXPECT_EQ(pixel(filled, size.width - 1 - size.width / 8, size.height - 1), red);
    }
    const Image squeezed = stretched(wide, {40, 40});
    EXPECT_EQ(pixel(squeezed, 2, 20), blue);
    EXPECT_EQ(pixel(squeezed, 20, 20), red);
}

TEST(Image, ShowsTheWholeWidthOrTheWholeHeight)
{
    const auto plain = [](int, int) { return red; };
    const Image wide = resizedByOrientation(imageOf({60, 40}, plain), {48, 48}); // 48 × 32
    EXPECT_EQ(wide.size, (Size{48, 48}));
    EXPECT_EQ(pixel(wide, 0, 7)[3], 0);
    EXPECT_EQ(pixel(wide, 0, 8), red);
    EXPECT_EQ(pixel(wide, 47, 39), red);
    EXPECT_EQ(pixel(wide, 47, 40)[3], 0);
    const Image high = resizedByOrientation(imageOf({40, 60}, plain), {48, 48});
    EXPECT_EQ(pixel(high, 7, 0)[3], 0);
    EXPECT_EQ(pixel(high, 8, 0), red);
}

TEST(Image, AveragesWhatItLeavesOutAndKeepsTheColoursOfClearPixelsOut)
{
    const Image stripes =
        imageOf({64, 64}, [](int x, int) { return x % 2 ? Pixel{200, 200, 200, 255} : Pixel{0, 0, 0, 255}; });
    EXPECT_NEAR(pixel(stretched(stripes, {8, 8}), 4, 4)[0], 100, 2);

    const Image edge = imageOf({64, 64}, [](int x, int) { return x % 2 ? red : clear; });
    const Pixel mixed = pixel(stretched(edge, {8, 8}), 4, 4);
    EXPECT_EQ(mixed[0], 255);
    EXPECT_EQ(mixed[1], 0);
    EXPECT_NEAR(mixed[3], 128, 2);
}

TEST(Image, BecomesATensorAndAnImageAgain)
{
    const Image image = imageOf({2, 1}, [](int x, int) { return x ? blue : red; });
    EXPECT_EQ(toTensor(image, Planes::rgb, -1, 1), (Tensor{{1, 3, 1, 2}, {1, -1, -1, -1, -1, 1}}));
    EXPECT_EQ(toTensor(image, Planes::blue, 0, 1), (Tensor{{1, 1, 1, 2}, {0, 1}}));
    EXPECT_EQ(toImage(toTensor(image, Planes::rgb, -1, 1), -1, 1), image);
    EXPECT_THAT(toImage({{1, 3, 1, 1}, {7, -7, NAN}}, -1, 1).pixels, ElementsAre(255, 0, 0, 255));
    EXPECT_THROW(toTensor({{2, 2}, {1}}, Planes::rgb, 0, 1), std::invalid_argument);
}

TEST(Image, SelectsByOpacityOrElseByBrightness)
{
    const auto mask = [](Pixel left, Pixel right) {
        return toMask(imageOf({2, 1}, [&](int x, int) { return x ? right : left; })).values;
    };
    EXPECT_THAT(mask({255, 255, 255, 255}, {0, 0, 0, 255}), ElementsAre(testing::FloatNear(1, 1e-5), 0));
    EXPECT_THAT(mask({0, 0, 0, 255}, {255, 255, 255, 0}), ElementsAre(1, 0));
}

} // namespace tindrel::compute
