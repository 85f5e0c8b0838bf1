#include "drawings.h"
#include "ridge.h"
#include "sky.h"

#include <cmath>
#include <memory>

namespace tindrel::drawings
{

namespace
{

struct HillScene {
    Sky sky;
    uint32_t far = 0xC9A7B8;  // colour of the farthest ridge, where the air is thick
    uint32_t near = 0x1E2438; // and of the nearest
    uint32_t mist = 0xF2C9B4; // lies between the ridges
    float mistiness = 0.6F;
    float first = 0.5F; // where the farthest ridge stands
    int ridges = 6;
    float ruggedness = 0.5F;
    float height = 0.09F;
    float firs = 0.06F;
    float lake = 0; // where the water begins; 0: none
    int seed = 1;
};

const std::vector<HillScene> &scenes()
{
    static const std::vector<HillScene> list{
        // Dawn: rose mist in the valleys
        {.sky = {.colours = {{0, 0x5B6FA8}, {0.45F, 0xC79BB8}, {0.8F, 0xFFC9A8}, {1, 0xFFE3C2}},
                 .horizon = 0.62F,
                 .light = {0.16F, 0.40F},
                 .lightColour = 0xFFE2B8,
                 .disc = 0.035F,
                 .glow = 0.5F,
                 .clouds = 0.35F,
                 .cloudLight = 0xFFD5C2,
                 .cloudShade = 0xA888B4,
                 .seed = 11},
         .far = 0xE0A9B0,
         .near = 0x2A2547,
         .mist = 0xFFCDB8,
         .mistiness = 0.75F,
         .first = 0.47F,
         .ruggedness = 0.45F,
         .height = 0.08F,
         .firs = 0.075F,
         .seed = 21},
        // Golden evening
        {.sky = {.colours = {{0, 0x2F4A78}, {0.4F, 0x8E7C92}, {0.72F, 0xF2A65A}, {1, 0xFFD27A}},
                 .horizon = 0.58F,
                 .light = {-0.14F, 0.45F},
                 .lightColour = 0xFFD98A,
                 .disc = 0.05F,
                 .glow = 0.75F,
                 .clouds = 0.5F,
                 .cloudLight = 0xFFC27A,
                 .cloudShade = 0x6E5A78,
                 .seed = 5},
         .far = 0xD98A52,
         .near = 0x24170F,
         .mist = 0xFFBE6B,
         .mistiness = 0.6F,
         .first = 0.5F,
         .ruggedness = 0.15F,
         .height = 0.06F,
         .firs = 0,
         .seed = 33},
        // Blue hour with moon
        {.sky = {.colours = {{0, 0x0B1538}, {0.5F, 0x274B7F}, {1, 0x86B4CC}},
                 .horizon = 0.6F,
                 .light = {0.2F, 0.2F},
                 .lightColour = 0xF4F3E4,
                 .disc = 0.045F,
                 .glow = 0.3F,
                 .clouds = 0.2F,
                 .cloudLight = 0x8FB2CF,
                 .cloudShade = 0x2E4A75,
                 .stars = 0.8F,
                 .seed = 9},
         .far = 0x6E9BB8,
         .near = 0x081022,
         .mist = 0x9CC3D4,
         .mistiness = 0.6F,
         .first = 0.46F,
         .ruggedness = 0.8F,
         .height = 0.12F,
         .firs = 0.085F,
         .lake = 0.80F,
         .seed = 4},
        // Autumn
        {.sky = {.colours = {{0, 0x7FA6B8}, {0.6F, 0xD8D8C4}, {1, 0xF8E6C0}},
                 .horizon = 0.55F,
                 .light = {-0.3F, 0.2F},
                 .lightColour = 0xFFF1CC,
                 .disc = 0,
                 .glow = 0.4F,
                 .clouds = 0.5F,
                 .cloudLight = 0xFFF6E2,
                 .cloudShade = 0xB2B4B0,
                 .seed = 14},
         .far = 0xB7B39A,
         .near = 0x7A2E12,
         .mist = 0xF4DDB0,
         .mistiness = 0.45F,
         .first = 0.45F,
         .ruggedness = 0.3F,
         .height = 0.08F,
         .firs = 0.05F,
         .seed = 8},
        // High mountains at noon
        {.sky = {.colours = {{0, 0x1F63A8}, {0.6F, 0x6FB2DC}, {1, 0xCFE9F2}},
                 .horizon = 0.55F,
                 .light = {0.35F, 0.1F},
                 .lightColour = 0xFFFFF2,
                 .disc = 0,
                 .glow = 0.35F,
                 .clouds = 0.45F,
                 .cloudLight = 0xFFFFFF,
                 .cloudShade = 0xA9C3D6,
                 .seed = 17},
         .far = 0x9DBFD6,
         .near = 0x16382F,
         .mist = 0xD5E9EE,
         .mistiness = 0.5F,
         .first = 0.36F,
         .ruggedness = 1,
         .height = 0.16F,
         .firs = 0.07F,
         .lake = 0.82F,
         .seed = 12},
        // Violet dusk
        {.sky = {.colours = {{0, 0x2A1E5C}, {0.45F, 0x8A4C9E}, {0.8F, 0xF08AA0}, {1, 0xFFC0A0}},
                 .horizon = 0.6F,
                 .light = {0, 0.5F},
                 .lightColour = 0xFFC9B0,
                 .disc = 0.06F,
                 .glow = 0.6F,
                 .clouds = 0.45F,
                 .cloudLight = 0xFF9FA8,
                 .cloudShade = 0x5A3C86,
                 .stars = 0.3F,
                 .seed = 3},
         .far = 0xC46A9C,
         .near = 0x170F33,
         .mist = 0xF79CA8,
         .mistiness = 0.5F,
         .first = 0.52F,
         .ruggedness = 0.65F,
         .height = 0.1F,
         .firs = 0.06F,
         .seed = 40},
        // Spring green
        {.sky = {.colours = {{0, 0x5BAFD6}, {0.7F, 0xBCE4E8}, {1, 0xF4F7DC}},
                 .horizon = 0.55F,
                 .light = {-0.2F, 0.18F},
                 .lightColour = 0xFFFBE0,
                 .disc = 0,
                 .glow = 0.4F,
                 .clouds = 0.55F,
                 .cloudLight = 0xFFFFFF,
                 .cloudShade = 0xB5CDD8,
                 .seed = 23},
         .far = 0xA8CFC0,
         .near = 0x2F6B2A,
         .mist = 0xE4F2D0,
         .mistiness = 0.4F,
         .first = 0.5F,
         .ruggedness = 0.05F,
         .height = 0.06F,
         .firs = 0,
         .seed = 51},
        // Teal morning fog
        {.sky = {.colours = {{0, 0x3E7C86}, {0.6F, 0xA4CCC4}, {1, 0xF3EFD8}},
                 .horizon = 0.6F,
                 .light = {0.1F, 0.33F},
                 .lightColour = 0xFFF6DA,
                 .disc = 0.03F,
                 .glow = 0.45F,
                 .clouds = 0,
                 .seed = 2},
         .far = 0xB4D2C8,
         .near = 0x0E2B30,
         .mist = 0xEAF0DC,
         .mistiness = 0.9F,
         .first = 0.42F,
         .ruggedness = 0.55F,
         .height = 0.1F,
         .firs = 0.1F,
         .seed = 60},
    };
    return list;
}

Colour land(const HillScene &scene, Point p, float pixel)
{
    Colour colour = scene.sky.at(p);
    const Colour light = hex(scene.sky.lightColour);
    for (int i = 0; i < scene.ridges; ++i) {
        const float depth = static_cast<float>(i) / static_cast<float>(scene.ridges - 1); // 0: far, 1: near
        const Ridge ridge{scene.first + (0.94F - scene.first) * std::pow(depth, 1.25F),
                          scene.height * (0.7F + 0.5F * depth), 0.3F + 0.35F * depth,
                          scene.ruggedness * (1 - 0.6F * depth), scene.seed + i * 7};
        const float top = ridge.at(p.x);
        float distance = top - p.y;
        if (scene.firs > 0 && depth > 0.3F) {
            const Firs firs{scene.firs * depth * depth * 1.3F, 0.012F + 0.02F * depth, scene.seed + i};
            if (distance < scene.firs * 1.7F && distance > -0.01F) {
                distance = std::min(distance, firs.distance(p, ridge));
            }
        }
        const float cover = inside(distance, pixel * 1.5F);
        if (cover <= 0) {
            continue;
        }
        const float below = std::max(p.y - top, 0.0F);
        Colour ground = mix(hex(scene.far), hex(scene.near), std::pow(depth, 0.8F));
        ground *=
            1 + 0.25F * fbm(p.x * 9 / (0.4F + depth), p.y * 26 / (0.4F + depth), 4, scene.seed + 90 + i);
        const float fog = scene.mistiness * (1 - 0.75F * depth) * smoothstep(0, 0.16F, below);
        ground = mix(ground, hex(scene.mist), clamp01(fog));
        // The side towards the light catches some of it.
        const float near = std::exp(-3 * std::hypot(p.x - scene.sky.light.x, p.y - scene.sky.light.y));
        ground += light * (0.35F * scene.sky.glow * near * (1 - 0.6F * depth) * std::exp(-below * 30));
        colour = mix(colour, ground, cover);
    }
    return colour;
}

} // namespace

Painter hills(int variant, const Canvas &canvas)
{
    const auto &scene = scenes()[static_cast<size_t>(variant)];
    return [&scene, pixel = canvas.pixel](Point p) { return land(scene, p, pixel); };
}

} // namespace tindrel::drawings
