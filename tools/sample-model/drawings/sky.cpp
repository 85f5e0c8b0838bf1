/*
 * Works out the colour of the sky at a point by laying light over a vertical gradient: stars
 * first, then the glow around the light, its disc, and clouds over all of these. Cloud density
 * depends on nothing but the sky and the point, so it can be asked for twice, here and a step
 * nearer the light, to tell lit edges from shaded ones.
 */
#include "sky.h"

#include <algorithm>
#include <cmath>

namespace tindrel::drawings
{

namespace
{

// Clouds lie in a plane above: the nearer to the horizon, the flatter and closer together.
float cloudDensity(const Sky &sky, Point p)
{
    // The 0.12 keeps the division below finite at the horizon, where depth reaches 3.5.
    const float height = std::max(sky.horizon - p.y, 0.0F) + 0.12F;
    const float depth = 0.42F / height;
    const float x = p.x * depth * 1.5F * sky.cloudScale;
    const float y = depth * 2.6F * sky.cloudScale;
    const float shape = fbm(x + 0.6F * noise(x, y, sky.seed + 40), y, 6, sky.seed);
    return shape + 0.55F * (sky.clouds - 0.5F);
}

} // namespace

float Sky::starlight(Point p) const
{
    float light = 0;
    for (const float scale : {38.0F, 70.0F}) {
        const float x = p.x * scale;
        const float y = p.y * scale;
        const int cellX = static_cast<int>(std::floor(x));
        const int cellY = static_cast<int>(std::floor(y));
        const int id = seed + static_cast<int>(scale);
        // About three cells in ten hold a star; the others stay dark.
        if (random(cellX, cellY, id) > 0.3F) {
            continue;
        }
        const float dx = x - static_cast<float>(cellX) - 0.25F - 0.5F * random(cellX, cellY, id + 1);
        const float dy = y - static_cast<float>(cellY) - 0.25F - 0.5F * random(cellX, cellY, id + 2);
        // The high power keeps most stars small: a random 0.5 gives 0.046, and 1 gives 0.135.
        const float size = 0.045F + 0.09F * std::pow(random(cellX, cellY, id + 3), 6.0F);
        const float distance = (dx * dx + dy * dy) / (size * size * scale / 38);
        light += std::exp(-distance) * (0.25F + 2.2F * std::pow(random(cellX, cellY, id + 4), 4.0F));
    }
    return light;
}

Colour Sky::at(Point p, bool isMirrored) const
{
    const float height = clamp01(p.y / horizon);
    Colour colour = colours.at(height);
    const Colour shine = hex(lightColour);
    const float dx = p.x - light.x;
    const float dy = p.y - light.y;
    const float distance = std::sqrt(dx * dx + dy * dy);
    if (stars > 0 && !isMirrored) {
        // With its limits reversed, smoothstep falls: stars are at full strength down to height
        // 0.35 and gone from 0.95. The second one clears them away around the disc.
        colour += Colour{0.9F, 0.95F, 1.0F} * (stars * starlight(p) * smoothstep(0.95F, 0.35F, height) *
                                               smoothstep(disc, disc + 0.16F, distance));
    }
    const float halo = 0.55F * std::exp(-distance * 4.2F) + 0.6F * std::exp(-distance * 15);
    colour += shine * (glow * halo);
    if (disc > 0) {
        colour = mix(colour, shine * 1.25F, inside(distance - disc, 0.004F));
    }
    if (clouds > 0) {
        const float density = cloudDensity(*this, p);
        const float cover = smoothstep(0.02F, 0.34F, density) * smoothstep(1.02F, 0.86F, height);
        if (cover > 0) {
            // Less cloud in the direction of the light means a lit edge.
            const float step = 0.035F / std::max(distance, 0.05F);
            // Looks 0.035 towards the light, and less within 0.05 of it, so that the step does not
            // overshoot.
            const float towards = cloudDensity(*this, {p.x - dx * step, p.y - dy * step});
            const float lit = clamp01(0.42F + 2.6F * (density - towards) - 0.55F * (density - 0.2F) +
                                      0.5F * glow * std::exp(-distance * 3));
            colour = mix(colour, mix(hex(cloudShade), hex(cloudLight), lit) + shine * (0.35F * glow * halo),
                         cover * 0.9F);
        }
    }
    return colour;
}

} // namespace tindrel::drawings
