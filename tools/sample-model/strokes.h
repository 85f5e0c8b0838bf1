#pragma once

#include "drawings/drawings.h"

#include <array>
#include <cstdint>
#include <vector>

namespace tindrel
{

// What the pixels of a cell of 8 × 8 add to its colour, which the decoder enlarges smoothly: brightness for
// each pixel, then red and blue for each quarter. Each is one of 16 strengths.
struct Strokes {
    static constexpr size_t pixels = 64;
    static constexpr size_t count = pixels + 2 * 4;
    static const std::array<float, 16> strengths;
    static const Strokes none; // adds nothing

    std::array<uint8_t, count> indices;

    bool isVisible() const;
};

// Of all cells, row by row.
std::vector<Strokes> strokesOf(const drawings::Picture &picture);

// The mean colour of each block of pixels.
drawings::Picture reduced(const drawings::Picture &picture, int block);
// As the decoder enlarges: linear between the middles of the cells.
drawings::Picture enlarged(const drawings::Picture &small, int factor);

} // namespace tindrel
