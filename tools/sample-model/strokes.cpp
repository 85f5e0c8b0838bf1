/*
 * Splits a picture into cells of 8 × 8 pixels and records what a smooth enlargement of their mean
 * colours misses. strokesOf() shrinks with reduced(), enlarges again with enlarged(), subtracts,
 * and stores the rest as indices into a table of 16 strengths. Brightness is kept for each pixel,
 * red and blue for each 4 × 4 block.
 */
#include "strokes.h"

#include <algorithm>
#include <cmath>

namespace tindrel
{

namespace
{

using drawings::Colour;
using drawings::Picture;

// The weights add up to 1, so a grey's brightness is its own value and its red and blue differ
// from it by nothing.
float brightness(const Colour &colour)
{
    return 0.299F * colour.r + 0.587F * colour.g + 0.114F * colour.b;
}

// Values beyond the table take its first or last entry. 0.02 is 0.0065 from 0.0135 and 0.009 from
// 0.029, so it gets index 8; a tie goes to the upper entry.
uint8_t nearestStrength(float value)
{
    const auto &table = Strokes::strengths;
    const auto after = std::ranges::lower_bound(table, value);
    if (after == table.begin()) {
        return 0;
    }
    if (after == table.end()) {
        return static_cast<uint8_t>(table.size() - 1);
    }
    const bool isBefore = value - *(after - 1) < *after - value;
    return static_cast<uint8_t>(after - table.begin() - (isBefore ? 1 : 0));
}

} // namespace

const Strokes Strokes::none = [] {
    // Index 0 stands for -0.425, so zeroed indices would not mean "no strokes". This number has to
    // follow any change to the table's order.
    constexpr uint8_t zero = 7; // its place among the strengths
    Strokes strokes{};
    strokes.indices.fill(zero);
    return strokes;
}();

// Finer steps where the eye sees them: in even surfaces.
const std::array<float, 16> Strokes::strengths{-0.425F,  -0.25F, -0.15F,  -0.09F, -0.0525F, -0.029F,
                                               -0.0135F, 0,      0.0135F, 0.029F, 0.0525F,  0.09F,
                                               0.15F,    0.25F,  0.425F,  0.65F};

bool Strokes::isVisible() const
{
    constexpr float faint = 0.02F;
    float sum = 0;
    for (const auto index : indices) {
        sum += strengths.at(index) * strengths.at(index);
    }
    // The bound equals a quarter of `count` entries at strength 0.02, so a few weak strokes do not
    // reach it.
    return sum > faint * faint * count / 4;
}

// Both sides have to be multiples of 8: reduced() drops a remainder, and the enlarged picture
// would no longer match pixel for pixel.
std::vector<Strokes> strokesOf(const Picture &picture)
{
    const auto small = reduced(picture, 8);
    auto difference = enlarged(small, 8);
    for (size_t i = 0; i < difference.pixels.size(); ++i) {
        difference.pixels[i] = picture.pixels[i] + difference.pixels[i] * -1;
    }
    std::vector<Strokes> result(small.pixels.size());
    // With size 8, pixel (10, 3) is in cell 1 at place 3 * 8 + 2 = 26. With size 2, x and y count
    // 4 × 4 blocks, two to a cell's side.
    const auto index = [&](int x, int y, int size, size_t plane) -> uint8_t & {
        const auto cell = static_cast<size_t>(y / size * small.width + x / size);
        return result[cell].indices.at(plane + static_cast<size_t>(y % size * size + x % size));
    };
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            const auto &colour = difference.pixels[static_cast<size_t>(y * picture.width + x)];
            index(x, y, 8, 0) = nearestStrength(brightness(colour));
        }
    }
    const auto quarters = reduced(difference, 4);
    for (int y = 0; y < quarters.height; ++y) {
        for (int x = 0; x < quarters.width; ++x) {
            const auto &colour = quarters.pixels[static_cast<size_t>(y * quarters.width + x)];
            // Green needs no entry: the three differences from brightness, weighted as in
            // brightness(), add up to zero.
            index(x, y, 2, Strokes::pixels) = nearestStrength(colour.r - brightness(colour));
            index(x, y, 2, Strokes::pixels + 4) = nearestStrength(colour.b - brightness(colour));
        }
    }
    return result;
}

Picture enlarged(const Picture &small, int factor)
{
    Picture result{small.width * factor, small.height * factor, {}};
    result.pixels.reserve(static_cast<size_t>(result.width) * static_cast<size_t>(result.height));
    struct Place {
        int first;
        int second;
        float amount;
    };
    // Measured between pixel centres: at factor 8, pixel 12 lies at 12.5 / 8 - 0.5 = 1.0625,
    // mostly 1 with a little of 2. At the borders, max() and min() repeat the outermost pixel.
    const auto place = [factor](int pixel, int size) {
        const float middle =
            std::max((static_cast<float>(pixel) + 0.5F) / static_cast<float>(factor) - 0.5F, 0.0F);
        const int first = static_cast<int>(middle);
        return Place{first, std::min(first + 1, size - 1), middle - static_cast<float>(first)};
    };
    for (int y = 0; y < result.height; ++y) {
        const auto row = place(y, small.height);
        for (int x = 0; x < result.width; ++x) {
            const auto column = place(x, small.width);
            const auto at = [&](int line) {
                const auto *pixels = &small.pixels[static_cast<size_t>(line * small.width)];
                return mix(pixels[column.first], pixels[column.second], column.amount);
            };
            result.pixels.push_back(mix(at(row.first), at(row.second), row.amount));
        }
    }
    return result;
}

// Takes the mean of each whole block; rows and columns left over at the bottom and right are
// ignored.
Picture reduced(const Picture &picture, int block)
{
    Picture result{picture.width / block, picture.height / block, {}};
    for (int y = 0; y < result.height; ++y) {
        for (int x = 0; x < result.width; ++x) {
            Colour sum;
            for (int row = y * block; row < (y + 1) * block; ++row) {
                for (int column = x * block; column < (x + 1) * block; ++column) {
                    sum += picture.pixels[static_cast<size_t>(row * picture.width + column)];
                }
            }
            result.pixels.push_back(sum * (1 / static_cast<float>(block * block)));
        }
    }
    return result;
}

} // namespace tindrel
