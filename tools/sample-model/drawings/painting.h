#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <initializer_list>

// What every drawing is made of: colours in linear light, gradients, noise.
namespace tindrel::drawings
{

struct Colour {
    float r = 0;
    float g = 0;
    float b = 0;

    Colour &operator+=(Colour other);
    Colour &operator*=(float factor);
};

Colour operator+(Colour a, Colour b);
Colour operator*(Colour a, float factor);
Colour operator*(Colour a, Colour b);

// From the usual "#RRGGBB" of a palette.
Colour hex(uint32_t rgb);
Colour mix(Colour a, Colour b, float amount);

// A place in the drawing: x from the middle to the right, y from the top (0) to the bottom (1).
struct Point {
    float x = 0;
    float y = 0;
};

// The sheet a painter works on. `pixel` is the size of one pixel, for clean edges.
struct Canvas {
    float aspect = 1;
    float pixel = 1.0F / 512;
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

float clamp01(float value);
float lerp(float a, float b, float amount);
float smoothstep(float from, float to, float value);
// 1 inside (distance below 0), 0 outside, with an edge as wide as `softness`.
float inside(float distance, float softness);

float random(int x, int y, int seed);               // 0 … 1, the same for the same numbers
float noise(float x, float y, int seed);            // smooth, about -1 … 1
float fbm(float x, float y, int octaves, int seed); // noise with finer and finer detail

} // namespace tindrel::drawings
