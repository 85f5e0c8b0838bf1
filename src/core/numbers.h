#pragma once

namespace tindrel
{

constexpr double lerp(double start, double end, double fraction)
{
    return start + (end - start) * fraction;
}

constexpr double inverseLerp(double start, double end, double value)
{
    return (value - start) / (end - start);
}

// 5 from 0…10 to 100…200 is 150.
constexpr double remapped(double value, double fromMinimum, double fromMaximum, double toMinimum,
                          double toMaximum)
{
    return lerp(toMinimum, toMaximum, inverseLerp(fromMinimum, fromMaximum, value));
}

} // namespace tindrel
