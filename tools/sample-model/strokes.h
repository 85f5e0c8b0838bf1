#pragma once

#include "album.h"

#include <cstdint>
#include <vector>

namespace tindrel
{

// What latents are too coarse for: the difference between a drawing and its enlarged latents. Brightness is
// kept for every pixel, colour for every second one in both directions.
struct Strokes {
    static constexpr int perCell = 64 + 2 * 16; // of a cell of 8 × 8 pixels

    std::vector<float> table;     // 16 strengths
    std::vector<uint8_t> indices; // [cell, page, perCell]
};

Strokes strokesOf(const Album &album);

} // namespace tindrel
