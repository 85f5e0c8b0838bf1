#pragma once

// Web maps show the world as a square of side 1 with its corner in the north-west (Web Mercator). It ends at
// latitudes of about 85 degrees.

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tindrel::mercator
{

constexpr double lastLatitude = 85.051128779806;

inline double xOf(double longitude)
{
    return longitude / 360 + 0.5;
}

inline double yOf(double latitude)
{
    const double angle = std::clamp(latitude, -lastLatitude, lastLatitude) * std::numbers::pi / 180;
    return 0.5 - std::asinh(std::tan(angle)) / (2 * std::numbers::pi);
}

inline double longitudeOf(double x)
{
    return (x - 0.5) * 360;
}

inline double latitudeOf(double y)
{
    return std::atan(std::sinh((0.5 - y) * 2 * std::numbers::pi)) * 180 / std::numbers::pi;
}

} // namespace tindrel::mercator
