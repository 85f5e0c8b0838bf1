#pragma once

#include "records/coordinates.h"

namespace tindrel
{

// A part of the world, in degrees.
struct MapRegion {
    Coordinates center{-111.891, 40.7608}; // where the map begins
    double latitudeSpan = 0.5;
    double longitudeSpan = 0.5;
};

} // namespace tindrel
