#pragma once

#include <optional>
#include <string_view>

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

// The number that the whole text is, in no locale; also in its hexadecimal form, infinite or not a number.
std::optional<double> numberFromText(std::string_view text);

} // namespace tindrel
