#include "strokes.h"

#include <algorithm>
#include <cmath>

namespace tindrel
{

namespace
{

using drawings::Colour;
using drawings::Picture;

// As the decoder enlarges: linear between the middles of the cells.
Picture enlarged(const Picture &small, int factor)
{
    Picture result{small.width * factor, small.height * factor, {}};
    result.pixels.reserve(static_cast<size_t>(result.width) * static_cast<size_t>(result.height));
    struct Place {
        int first;
        int second;
        float amount;
    };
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

float brightness(const Colour &colour)
{
    return 0.299F * colour.r + 0.587F * colour.g + 0.114F * colour.b;
}

uint8_t nearest(const std::vector<float> &table, float value)
{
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

Strokes strokesOf(const Album &album)
{
    // Finer steps where the eye sees them: in even surfaces.
    Strokes result{.table = {-0.85F, -0.5F, -0.3F, -0.18F, -0.105F, -0.058F, -0.027F, 0, 0.027F, 0.058F,
                             0.105F, 0.18F, 0.3F, 0.5F, 0.85F, 1.3F},
                   .indices = {}};
    const auto pageCount = album.pages().size();
    const auto cells = static_cast<size_t>(album.latentWidth() * album.latentHeight());
    result.indices.resize(cells * pageCount * Strokes::perCell);
    for (size_t page = 0; page < pageCount; ++page) {
        const auto &picture = album.pages()[page].picture;
        auto difference = enlarged(reduced(picture, 8), 8);
        for (size_t i = 0; i < difference.pixels.size(); ++i) {
            difference.pixels[i] = picture.pixels[i] + difference.pixels[i] * -1;
        }
        const auto index = [&](int x, int y, int size, int plane) -> uint8_t & {
            const auto cell = static_cast<size_t>(y / size * album.latentWidth() + x / size);
            const auto place = static_cast<size_t>(plane + y % size * size + x % size);
            return result.indices[(cell * pageCount + page) * Strokes::perCell + place];
        };
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                const auto &colour = difference.pixels[static_cast<size_t>(y * picture.width + x)];
                index(x, y, 8, 0) = nearest(result.table, brightness(colour));
            }
        }
        const auto halved = reduced(difference, 2);
        for (int y = 0; y < halved.height; ++y) {
            for (int x = 0; x < halved.width; ++x) {
                const auto &colour = halved.pixels[static_cast<size_t>(y * halved.width + x)];
                index(x, y, 4, 64) = nearest(result.table, colour.r - brightness(colour));
                index(x, y, 4, 80) = nearest(result.table, colour.b - brightness(colour));
            }
        }
    }
    return result;
}

} // namespace tindrel
