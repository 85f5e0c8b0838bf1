#pragma once

#include "painting.h"

namespace tindrel::drawings
{

// A sky with its light: gradient, sun or moon with its glow, clouds, stars.
struct Sky {
    Gradient colours; // from the top to the horizon
    float horizon = 0.6F;
    Point light{0, 0.4F}; // where sun or moon stand
    uint32_t lightColour = 0xFFE9C0;
    float disc = 0.04F;  // radius; 0: behind clouds
    float glow = 0.5F;   // strength of the light around the disc
    float clouds = 0.5F; // 0: clear, 1: covered
    uint32_t cloudLight = 0xFFD9B0;
    uint32_t cloudShade = 0x8A6A8A;
    float cloudScale = 1;
    float stars = 0;
    int seed = 1;

    Colour at(Point p, bool isMirrored = false) const; // water shows no stars
    float starlight(Point p) const;                    // brightness of the stars alone
};

} // namespace tindrel::drawings
