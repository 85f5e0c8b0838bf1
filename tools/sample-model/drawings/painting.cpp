/*
 * Supplies the colours and the noise for the drawings. Hex colours become linear light through a
 * table, and a Gradient blends them in Oklab once, then answers from its own table. All randomness
 * comes from one integer hash of cell and seed, so the same arguments give the same picture. noise
 * builds on that hash, and fbm adds up layers of noise.
 */
#include "painting.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace tindrel::drawings
{

namespace
{

float toLinear(float value)
{
    return value <= 0.04045F ? value / 12.92F : std::pow((value + 0.055F) / 1.055F, 2.4F);
}

// Oklab: equal steps look equal, so gradients stay clean between far colours.
Colour toPerceptual(Colour c)
{
    const float l = std::cbrt(0.4122215F * c.r + 0.5363326F * c.g + 0.0514460F * c.b);
    const float m = std::cbrt(0.2119035F * c.r + 0.6806995F * c.g + 0.1073970F * c.b);
    const float s = std::cbrt(0.0883025F * c.r + 0.2817188F * c.g + 0.6299787F * c.b);
    return {0.2104543F * l + 0.7936178F * m - 0.0040720F * s,
            1.9779985F * l - 2.4285922F * m + 0.4505937F * s,
            0.0259040F * l + 0.7827718F * m - 0.8086758F * s};
}

// Some blends fall outside the colours a screen can show; negative channels are cut to 0.
Colour fromPerceptual(Colour c)
{
    const auto cube = [](float value) { return value * value * value; };
    const float l = cube(c.r + 0.3963378F * c.g + 0.2158038F * c.b);
    const float m = cube(c.r - 0.1055613F * c.g - 0.0638542F * c.b);
    const float s = cube(c.r - 0.0894842F * c.g - 1.2914855F * c.b);
    return {std::max(0.0F, 4.0767417F * l - 3.3077116F * m + 0.2309699F * s),
            std::max(0.0F, -1.2684380F * l + 2.6097574F * m - 0.3413194F * s),
            std::max(0.0F, -0.0041961F * l - 0.7034186F * m + 1.7076147F * s)};
}

uint32_t scramble(int x, int y, int seed)
{
    uint32_t h = static_cast<uint32_t>(x) * 0x8DA6B343U ^ static_cast<uint32_t>(y) * 0xD8163841U ^
                 static_cast<uint32_t>(seed) * 0xCB1AB31FU;
    h = (h ^ (h >> 15)) * 0x2C1B3C6DU;
    h = (h ^ (h >> 12)) * 0x297A2D39U;
    return h ^ (h >> 15);
}

// std::floor is a call on older processors, and noise is most of the work.
int floored(float value)
{
    // The cast rounds towards 0, so negative fractions need one less: -1.5 becomes -1, then -2,
    // while -2.0 stays.
    const int whole = static_cast<int>(value);
    return whole - (value < static_cast<float>(whole) ? 1 : 0);
}

// The hash picks one of eight unit directions for the grid corner; the result is how far the
// offset runs along it.
float slope(int x, int y, int seed, float dx, float dy)
{
    constexpr float diagonal = 0.7071068F;
    constexpr float directions[8][2] = {{1, 0},  {diagonal, diagonal},   {0, 1},  {-diagonal, diagonal},
                                        {-1, 0}, {-diagonal, -diagonal}, {0, -1}, {diagonal, -diagonal}};
    const auto &direction = directions[scramble(x, y, seed) & 7];
    return direction[0] * dx + direction[1] * dy;
}

} // namespace

Colour hex(uint32_t rgb)
{
    // Filled once, on the first call, to spare a power for each channel.
    static const auto linear = [] {
        std::array<float, 256> table{};
        for (size_t i = 0; i < table.size(); ++i) {
            table[i] = toLinear(static_cast<float>(i) / 255);
        }
        return table;
    }();
    return {linear[rgb >> 16 & 0xFF], linear[rgb >> 8 & 0xFF], linear[rgb & 0xFF]};
}

// Needs at least two stops with rising positions. Places before the first or after the last take
// that stop's colour.
Gradient::Gradient(std::initializer_list<Stop> stops)
{
    const std::vector<Stop> list(stops);
    size_t next = 1;
    for (size_t i = 0; i < m_table.size(); ++i) {
        const float position = static_cast<float>(i) / static_cast<float>(m_table.size() - 1);
        while (next + 1 < list.size() && position > list[next].position) {
            ++next;
        }
        const auto &from = list[next - 1];
        const auto &to = list[next];
        const float amount = clamp01((position - from.position) / (to.position - from.position));
        m_table[i] = fromPerceptual(mix(toPerceptual(hex(from.rgb)), toPerceptual(hex(to.rgb)), amount));
    }
}

Colour Gradient::at(float position) const
{
    const float place = clamp01(position) * static_cast<float>(m_table.size() - 1);
    // Stops at the last but one entry, so that index + 1 exists even at position 1.
    const auto index = std::min(static_cast<size_t>(place), m_table.size() - 2);
    return mix(m_table[index], m_table[index + 1], place - static_cast<float>(index));
}

float random(int x, int y, int seed)
{
    // The upper 24 bits fit a float exactly, which keeps the result below 1.
    return static_cast<float>(scramble(x, y, seed) >> 8) / 16777216.0F;
}

float noise(float x, float y, int seed)
{
    const int ix = floored(x);
    const int iy = floored(y);
    const float dx = x - static_cast<float>(ix);
    const float dy = y - static_cast<float>(iy);
    // Flat at both ends, so neighbouring cells join without a crease.
    const auto ease = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const float top = lerp(slope(ix, iy, seed, dx, dy), slope(ix + 1, iy, seed, dx - 1, dy), ease(dx));
    const float bottom =
        lerp(slope(ix, iy + 1, seed, dx, dy - 1), slope(ix + 1, iy + 1, seed, dx - 1, dy - 1), ease(dx));
    // The blend reaches about 0.707 at most, so this brings it close to -1 … 1.
    return 1.4F * lerp(top, bottom, ease(dy));
}

float fbm(float x, float y, int octaves, int seed)
{
    float sum = 0;
    float weight = 0.5F;
    for (int i = 0; i < octaves; ++i) {
        sum += weight * noise(x, y, seed + i);
        // Turned a little each time, so that no grid shows.
        const float turned = 1.62F * x - 1.18F * y;
        // This needs the old x, so turned is stored first. The step also doubles the scale: the
        // length of (1.62, 1.18) is about 2.
        y = 1.18F * x + 1.62F * y;
        x = turned;
        weight *= 0.5F;
    }
    return sum;
}

} // namespace tindrel::drawings
