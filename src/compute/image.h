#pragma once

#include "compute/model.h"

#include <cstdint>
#include <vector>

namespace tindrel::compute
{

struct Size {
    int width = 0;
    int height = 0;

    bool operator==(const Size &) const = default;
    bool isWithin(Size minimum, Size maximum) const
    {
        return minimum.width <= width && width <= maximum.width && minimum.height <= height &&
               height <= maximum.height;
    }
};

// A picture as it crosses the border of this room: eight bits for red, green, blue and alpha (not
// premultiplied), row by row from the top, without padding.
struct Image {
    Size size;
    std::vector<uint8_t> pixels;

    bool operator==(const Image &) const = default;
};

// Scaled to cover `size` with its proportions kept; what sticks out is cut off equally on both sides.
Image resizedToFill(const Image &image, Size size);
// Scaled to the full width, or a portrait picture to the full height, and centred: where `size` has another
// shape, what sticks out is cut off and what is left over stays clear.
Image resizedByOrientation(const Image &image, Size size);
// Scaled to exactly `size`, whatever that does to its proportions.
Image stretched(const Image &image, Size size);

// Planes of an image as a tensor [1, planes, height, width], with 0 … 255 mapped to low … high.
enum class Planes { rgb, blue };
Tensor toTensor(const Image &image, Planes planes, float low, float high);

// How much of each pixel a mask selects, 0 … 1, as a tensor [1, 1, height, width]: the more opaque the more
// where the mask has transparency, else the brighter the more.
Tensor toMask(const Image &image);

// The first picture of a tensor [N, 3, height, width], with low … high mapped to 0 … 255 and the rest
// clipped.
Image toImage(const Tensor &tensor, float low, float high);

} // namespace tindrel::compute
