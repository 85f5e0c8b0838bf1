#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <optional>

// What every drawing is made of: colours in linear light, gradients, noise.
namespace tindrel::drawings
{

struct Colour {
    float r = 0;
    float g = 0;
    float b = 0;

    Colour &operator+=(Colour other) { return *this = *this + other; }
    Colour &operator*=(float factor) { return *this = *this * factor; }

    friend Colour operator+(Colour a, Colour b) { return {a.r + b.r, a.g + b.g, a.b + b.b}; }
    friend Colour operator*(Colour a, float factor) { return {a.r * factor, a.g * factor, a.b * factor}; }
};

// From the usual "#RRGGBB" of a palette.
Colour hex(uint32_t rgb);

inline Colour mix(Colour a, Colour b, float amount)
{
    return a * (1 - amount) + b * amount;
}

// A place in the drawing: x from the middle to the right, y from the top (0) to the bottom (1).
struct Point {
    float x = 0;
    float y = 0;
};

// What is painted. A drawing's foreground can stand elsewhere before its background, so each is needed alone.
struct Layers {
    bool hasForeground = true;
    std::optional<Colour> background; // one colour in place of the drawing's own
};

// The sheet a painter works on. `pixel` is the size of one pixel, for clean edges.
struct Canvas {
    float aspect = 1;
    float pixel = 1.0F / 512;
    Layers layers;
};

using Painter = std::function<Colour(Point)>;

// Colours along a line from 0 to 1, mixed as the eye sees them.
class Gradient
{
public:
    struct Stop {
        float position;
        uint32_t rgb;
    };

    Gradient(std::initializer_list<Stop> stops);
    Colour at(float position) const;

private:
    std::array<Colour, 257> m_table;
};

inline float clamp01(float value)
{
    return std::clamp(value, 0.0F, 1.0F);
}

inline float lerp(float a, float b, float amount)
{
    return a + (b - a) * amount;
}

inline float smoothstep(float from, float to, float value)
{
    const float t = clamp01((value - from) / (to - from));
    return t * t * (3 - 2 * t);
}

// 1 inside (distance below 0), 0 outside, with an edge as wide as `softness`.
inline float inside(float distance, float softness)
{
    return clamp01(0.5F - distance / softness);
}

float random(int x, int y, int seed);               // 0 … 1, the same for the same numbers
float noise(float x, float y, int seed);            // smooth, about -1 … 1
float fbm(float x, float y, int octaves, int seed); // noise with finer and finer detail

} // namespace tindrel::drawings
