/*
 * Paints hilly landscapes as a function from a point to a colour. The constructor lays out a row
 * of ridges from far to near once; each point then starts with the sky and is covered by one ridge
 * after the other. A scene may have a lake, which mirrors the sky and the ridges behind it by
 * running the same ridge code for a reflected point. The nearest ridges form a foreground of their
 * own, so a ready background colour can take the place of everything behind them.
 */
#include "drawings.h"
#include "ridge.h"
#include "sky.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace tindrel::drawings
{

namespace
{

struct Scene {
    Sky sky;
    Gradient land;            // from the farthest ridge to the nearest
    // Also colours the bright line at the far shore of the lake.
    uint32_t mist = 0xF2C9B4; // lies between the ridges
    float mistiness = 0.6F;
    // Height in the picture, where 0 is the top; the other ridges follow below it.
    float first = 0.5F; // where the farthest ridge stands
    // Must be at least two, since the depth is divided by this number less one. The layout of a
    // lake is tuned to six.
    int ridges = 6;
    float ruggedness = 0.5F;
    float height = 0.09F;
    // Tree size before the scaling by depth: 0.06 becomes 0.081 on the nearest ridge and 0 on the
    // farthest.
    float firs = 0.06F;
    // Weakened by depth, and used only on ridges in the far half.
    float snow = 0;  // on the far mountains
    float lake = 0;  // where the water begins; 0: none
    // Compared with a random number per cell, so more means more flowers; 0 turns them off.
    float bloom = 0; // how many flowers the near meadows have
    int seed = 1;
};

const std::vector<Scene> &scenes()
{
    // The position in the list is the variant number. It is static since each painter refers to
    // its entry for as long as it lives.
    static const std::vector<Scene> list{
        // Dawn: rose mist in the valleys
        {.sky = {.colours = {{0, 0x4F6BB0}, {0.45F, 0xC894BC}, {0.8F, 0xFFC4A4}, {1, 0xFFE6C4}},
                 .horizon = 0.58F,
                 .light = {0.16F, 0.385F},
                 .lightColour = 0xFFE2B0,
                 .disc = 0.034F,
                 .glow = 0.5F,
                 .clouds = 0.45F,
                 .cloudLight = 0xFFD2C4,
                 .cloudShade = 0xA582B8,
                 .seed = 11},
         .land = {{0, 0xE9A3B4}, {0.5F, 0x9A6C9C}, {1, 0x221C46}},
         .mist = 0xFFC9BC,
         .mistiness = 0.8F,
         .first = 0.47F,
         .ruggedness = 0.5F,
         .height = 0.085F,
         .firs = 0.085F,
         .seed = 21},
        // Golden evening over a lake
        {.sky = {.colours = {{0, 0x274672}, {0.4F, 0xA07C8C}, {0.72F, 0xF5A052}, {1, 0xFFD87E}},
                 .horizon = 0.56F,
                 .light = {-0.12F, 0.44F},
                 .lightColour = 0xFFD98A,
                 .disc = 0.045F,
                 .glow = 0.7F,
                 .clouds = 0.62F,
                 .cloudLight = 0xFFB868,
                 .cloudShade = 0x6A4E74,
                 .seed = 5},
         .land = {{0, 0xE0904E}, {0.5F, 0x8A4630}, {1, 0x1D1016}},
         .mist = 0xFFB85E,
         .mistiness = 0.55F,
         .first = 0.48F,
         .ruggedness = 0.6F,
         .height = 0.09F,
         .firs = 0.075F,
         .lake = 0.7F,
         .seed = 33},
        // Blue hour with moon
        {.sky = {.colours = {{0, 0x0A1334}, {0.5F, 0x21447A}, {1, 0x7FB0CC}},
                 .horizon = 0.56F,
                 .light = {0.19F, 0.2F},
                 .lightColour = 0xF4F1DC,
                 .disc = 0.042F,
                 .glow = 0.22F,
                 .clouds = 0.3F,
                 .cloudLight = 0x86ABCB,
                 .cloudShade = 0x28426E,
                 .stars = 0.6F,
                 .seed = 9},
         .land = {{0, 0x6C9DBE}, {0.5F, 0x2C5480}, {1, 0x060B1C}},
         .mist = 0x8FBBD2,
         .mistiness = 0.6F,
         .first = 0.45F,
         .ruggedness = 0.9F,
         .height = 0.13F,
         .firs = 0.09F,
         .snow = 0.7F,
         .lake = 0.72F,
         .seed = 4},
        // Autumn
        {.sky = {.colours = {{0, 0x5E97B4}, {0.6F, 0xBBD2CC}, {1, 0xFBEBC8}},
                 .horizon = 0.52F,
                 .light = {-0.26F, 0.22F},
                 .lightColour = 0xFFF0C4,
                 .disc = 0,
                 .glow = 0.5F,
                 .clouds = 0.62F,
                 .cloudLight = 0xFFF8E8,
                 .cloudShade = 0x9DAFB6,
                 .seed = 14},
         .land = {{0, 0xAFBCB0}, {0.35F, 0xD09A4C}, {0.7F, 0xC2501E}, {1, 0x5A1712}},
         .mist = 0xF8DCA4,
         .mistiness = 0.42F,
         .first = 0.44F,
         .ruggedness = 0.35F,
         .height = 0.085F,
         .firs = 0.08F,
         .seed = 8},
        // High mountains at noon
        {.sky = {.colours = {{0, 0x1658A4}, {0.6F, 0x5FA9DA}, {1, 0xCBE8F3}},
                 .horizon = 0.52F,
                 .light = {0.33F, 0.08F},
                 .lightColour = 0xFFFFF2,
                 .disc = 0,
                 .glow = 0.35F,
                 .clouds = 0.52F,
                 .cloudLight = 0xFFFFFF,
                 .cloudShade = 0x9DBCD4,
                 .seed = 17},
         .land = {{0, 0x7FA6C6}, {0.45F, 0x4C7C8C}, {0.75F, 0x2D6A4C}, {1, 0x0E3324}},
         .mist = 0xD2E8F0,
         .mistiness = 0.4F,
         .first = 0.4F,
         .ruggedness = 1,
         .height = 0.17F,
         .firs = 0.085F,
         .snow = 1,
         .lake = 0.68F,
         .seed = 12},
        // Violet dusk
        {.sky = {.colours = {{0, 0x241A58}, {0.45F, 0x8A4AA2}, {0.8F, 0xF5859E}, {1, 0xFFC2A0}},
                 .horizon = 0.58F,
                 .light = {0.02F, 0.47F},
                 .lightColour = 0xFFCBA8,
                 .disc = 0.055F,
                 .glow = 0.55F,
                 .clouds = 0.55F,
                 .cloudLight = 0xFF98A6,
                 .cloudShade = 0x563A86,
                 .stars = 0.35F,
                 .seed = 3},
         .land = {{0, 0xD0689C}, {0.5F, 0x6E3480}, {1, 0x120B2C}},
         .mist = 0xFB9AA8,
         .mistiness = 0.5F,
         .first = 0.51F,
         .ruggedness = 0.8F,
         .height = 0.11F,
         .firs = 0.07F,
         .seed = 40},
        // Spring green
        {.sky = {.colours = {{0, 0x3F9FD2}, {0.7F, 0xB2E2EC}, {1, 0xF6F9E0}},
                 .horizon = 0.5F,
                 .light = {-0.2F, 0.16F},
                 .lightColour = 0xFFFBE0,
                 .disc = 0,
                 .glow = 0.4F,
                 .clouds = 0.7F,
                 .cloudLight = 0xFFFFFF,
                 .cloudShade = 0xA4C4D8,
                 .seed = 23},
         .land = {{0, 0x9CCAC8}, {0.35F, 0x9CCB74}, {0.7F, 0x4F9E3C}, {1, 0x1B5A2A}},
         .mist = 0xE8F4C8,
         .mistiness = 0.35F,
         .first = 0.46F,
         .ruggedness = 0.08F,
         .height = 0.075F,
         .firs = 0.045F,
         .bloom = 0.75F,
         .seed = 51},
        // Morning fog
        {.sky = {.colours = {{0, 0x2F7480}, {0.6F, 0x9CCAC2}, {1, 0xF7F2DA}},
                 .horizon = 0.56F,
                 .light = {0.1F, 0.3F},
                 .lightColour = 0xFFF4D2,
                 .disc = 0.03F,
                 .glow = 0.5F,
                 .clouds = 0,
                 .seed = 2},
         .land = {{0, 0xB2D4CA}, {0.5F, 0x4F8C88}, {1, 0x06222A}},
         .mist = 0xEDF2DE,
         .mistiness = 0.95F,
         .first = 0.41F,
         .ruggedness = 0.6F,
         .height = 0.11F,
         .firs = 0.115F,
         .seed = 60},
    };
    return list;
}

class HillPainter
{
public:
    HillPainter(const Scene &scene, const Canvas &canvas)
        : m_scene(scene)
        , m_pixel(canvas.pixel)
        , m_layers(canvas.layers)
    {
        // The ridges depend only on the scene and the canvas, so they are built here and not again
        // for each point. Their order, from far to near, is what land() relies on.
        for (int i = 0; i < scene.ridges; ++i) {
            const float depth = static_cast<float>(i) / static_cast<float>(scene.ridges - 1);
            // Water lies before the last ridge; the others stand behind it.
            const bool isShore = scene.lake > 0 && i == scene.ridges - 1;
            // With a lake, the last ridge behind it ends just above the water line, so that no sky
            // shows between them.
            const float last = scene.lake > 0 ? scene.lake - 0.015F : 0.95F;
            // The shore takes the last depth, so the ridge before it has only 0.8 of six. The
            // factor 1.25 brings that to 1 and so right to the water. Another number of ridges
            // would need another factor.
            const float progress = scene.lake > 0 ? depth * 1.25F : depth;
            // The exponent above 1 crowds the far ridges together and leaves more room between the
            // near ones. The shore does not follow it and stays low at 0.97.
            const float top = isShore ? 0.97F : lerp(scene.first, last, std::pow(progress, 1.3F));
            // Behind a lake the ridges get flatter towards the water; without one they grow from
            // 0.75 to 1.15 times the height.
            const float height = scene.height * (scene.lake > 0 ? 1 - 0.7F * depth : 0.75F + 0.4F * depth);
            m_rows.push_back(
                {depth,
                 Ridge({top, isShore ? 0.06F : height, 0.32F + 0.34F * depth,
                        scene.ruggedness * (1 - 0.65F * depth), scene.seed + i * 7},
                       canvas),
                 Firs{scene.firs * std::pow(depth, 1.7F) * 1.35F, 0.007F + 0.014F * depth, scene.seed + i}});
        }
    }

    Colour operator()(Point p) const
    {
        // Counts the ridges in the background. A lake leaves just the shore in front, otherwise
        // two ridges stand there: with six, that is five or four behind.
        const size_t behind = m_rows.size() - (m_scene.lake > 0 ? 1 : 2);
        const Colour colour = m_layers.background ? *m_layers.background : background(p, behind);
        return m_layers.hasForeground ? land(p, behind, m_rows.size(), colour) : colour;
    }

private:
    struct Row {
        float depth; // 0: far, 1: near
        Ridge ridge;
        Firs firs;
    };

    Colour background(Point p, size_t behind) const
    {
        // Below the water line the lake replaces the ridges, which cuts off their lower parts.
        const bool isWater = m_scene.lake > 0 && p.y > m_scene.lake;
        return isWater ? water(p, behind) : land(p, 0, behind, m_scene.sky.at(p));
    }

    Colour water(Point p, size_t behind) const
    {
        const float below = p.y - m_scene.lake;
        // Stands for the distance in perspective: dividing by it makes the ripples finer towards
        // the far shore. The 0.02 keeps the division finite at the water line.
        const float near = 0.02F + below;
        const float ripple = fbm(p.x * 3 / near, 5 / near, 3, m_scene.seed + 70);
        // Both shifts grow with the distance from the shore, so the reflection joins the land
        // without a break at the water line. The mirrored point lies above that line, which is why
        // land() can be used for it directly.
        const Point mirrored{p.x + 0.02F * ripple * below,
                             m_scene.lake - below * 1.05F + 0.05F * ripple * below};
        const Colour reflected = land(mirrored, 0, behind, m_scene.sky.at(mirrored, true));
        const Colour deep = m_scene.land.at(0.85F);
        // The water takes on more of its own dark colour towards the viewer, from 12 up to 62
        // percent.
        Colour colour = mix(reflected * 0.92F, deep, 0.12F + 0.5F * smoothstep(0, 0.3F, below));
        // Glitter on the crests of the ripples, in a column below the light.
        colour += hex(m_scene.sky.lightColour) * (0.3F * m_scene.sky.glow * smoothstep(0.15F, 0.5F, ripple) *
                                                  std::exp(-std::abs(p.x - m_scene.sky.light.x) * 9));
        // A bright line where the water meets the shore.
        return colour + hex(m_scene.mist) * (0.25F * std::exp(-below * 160));
    }

    Colour land(Point p, size_t from, size_t to, Colour colour) const
    {
        for (size_t i = from; i < to; ++i) {
            const auto &[depth, ridge, firs] = m_rows[i];
            const float top = ridge.at(p.x);
            // Positive above the ridge, negative within it.
            float distance = top - p.y;
            // Asks for the trees only in a narrow band around the ridge line, as they cannot
            // matter elsewhere. Ridges whose trees would be smaller than 0.008 have none, which
            // includes the farthest.
            if (firs.height > 0.008F && distance < firs.height * 1.6F && distance > -0.012F) {
                // The smaller distance joins trees and ridge into one outline.
                distance = std::min(distance, firs.distance(p, ridge));
            }
            const float cover = inside(distance, m_pixel * 1.5F);
            if (cover > 0) {
                // Points in the trees lie above the ridge line and would give a negative depth
                // below it; they count as 0 and get the colour of the crest.
                colour = mix(colour, ground(p, depth, std::max(p.y - top, 0.0F), static_cast<int>(i)), cover);
            }
        }
        return colour;
    }

    Colour ground(Point p, float depth, float below, int row) const
    {
        const float scale = 0.4F + depth;
        const float texture = fbm(p.x * 9 / scale, p.y * 20 / scale, 4, m_scene.seed + 90 + row);
        Colour colour = m_scene.land.at(depth) * (1 + 0.3F * texture);
        const auto &light = m_scene.sky.light;
        // With six ridges these are the first three, at depths 0, 0.2 and 0.4.
        if (m_scene.snow > 0 && depth < 0.5F) {
            // Snow lies on ledges that run down the slope; the sunny side is bright.
            const float side = light.x > 0 ? 1.0F : -1.0F;
            // Shifting x by the height down the slope slants the pattern, and the side of the
            // light decides which way.
            const float slope = fbm((p.x + side * below * 0.8F) * 15, p.y * 5, 4, m_scene.seed + 30 + row);
            // Snow is thickest at the crest and ends about 0.13 below it. The share of the depth
            // lowers that reach on nearer ridges.
            const float cover = smoothstep(0.13F - 0.05F * slope, 0.02F, below + 0.12F * depth) *
                                smoothstep(-0.14F, 0.02F, slope + 0.15F * (0.1F - below));
            const Colour snow = mix(m_scene.land.at(0.12F) * 1.25F, hex(m_scene.sky.lightColour),
                                    0.35F + 0.65F * smoothstep(-0.05F, 0.2F, slope));
            colour = mix(colour, snow, m_scene.snow * cover * (1 - depth));
        }
        // Comes before the mist, so that the mist covers the flowers too.
        if (m_scene.bloom > 0 && depth > 0.5F) {
            colour = flowers(p, depth, below, colour);
        }
        // No mist on the crest, full strength 0.15 below it, so each ridge stands out against the
        // mist in front of the one behind. Depth thins it: a mistiness of 0.8 leaves about 0.03 on
        // the nearest ridge.
        const float fog = m_scene.mistiness * (1 - 0.96F * depth) * smoothstep(0, 0.15F, below);
        colour = mix(colour, hex(m_scene.mist), clamp01(fog));
        // The side towards the light catches some of it.
        const float near = std::exp(-3 * std::hypot(p.x - light.x, p.y - light.y));
        return colour + hex(m_scene.sky.lightColour) *
                            (0.35F * m_scene.sky.glow * near * (1 - 0.6F * depth) * std::exp(-below * 30));
    }

    // Poppies and daisies, larger towards the viewer.
    Colour flowers(Point p, float depth, float below, Colour colour) const
    {
        // The depth must not be below 0.5, or the power has no real value; ground() sees to that.
        // Cells measure about 0.006 at depth 0.6 and 0.021 at depth 1.
        const float cell = 0.005F + 0.045F * std::pow(depth - 0.5F, 1.5F);
        const int column = static_cast<int>(std::floor(p.x / cell));
        // Rows are 1.6 times as dense as columns, as the meadow is seen at a slant.
        const int row = static_cast<int>(std::floor(p.y / cell * 1.6F));
        // Varies slowly over the meadow, so the flowers gather in patches.
        const float drift = 0.5F + 0.9F * noise(p.x * 7, p.y * 16, m_scene.seed + 60);
        // The second condition keeps flowers off the crest and out of the trees, where below is 0.
        if (random(column, row, 1) > m_scene.bloom * drift || below < cell) {
            return colour;
        }
        // The middle keeps 0.25 of a cell from the sides, and the largest radius is 0.24 cells.
        // Flowers therefore fit sideways and the neighbouring columns need no search.
        const Point middle{(static_cast<float>(column) + 0.25F + 0.5F * random(column, row, 2)) * cell,
                           (static_cast<float>(row) + 0.25F + 0.5F * random(column, row, 3)) * cell / 1.6F};
        const float away = std::hypot(p.x - middle.x, (p.y - middle.y) * 1.4F);
        const float kind = random(column, row, 4);
        // About 45 percent are red, 30 white and 25 yellow.
        const Colour petals = hex(kind < 0.45F ? 0xF0402C : kind < 0.75F ? 0xFFFFF4 : 0xFFD23C);
        return mix(colour, petals,
                   0.9F * inside(away - cell * (0.14F + 0.1F * random(column, row, 5)), m_pixel * 1.5F));
    }

    const Scene &m_scene;
    float m_pixel;
    Layers m_layers;
    std::vector<Row> m_rows;
};

} // namespace

Painter hills(int variant, const Canvas &canvas)
{
    // The variant is used directly as an index and has to be from 0 to 7.
    return HillPainter(scenes()[static_cast<size_t>(variant)], canvas);
}

} // namespace tindrel::drawings
