/*
 * Paints cities by a river, one point at a time. A scene holds the colours and measures of a
 * picture, and the painter lays its parts over each other from back to front: sky, birds, rows of
 * towers, bridge, old houses. Points below the water line ask for the shore above them, mirrored,
 * and rain or snow comes last. Nothing is remembered between points: buildings, windows and flakes
 * follow from their index and a seed, so neighbouring points agree about them. Heights grow
 * downwards, and x is 0 in the middle.
 */
#include "drawings.h"
#include "shapes.h"
#include "sky.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace tindrel::drawings
{

namespace
{

enum class Weather { dry, rain, snow };

// One picture. Members that a scene does not name keep the defaults given here.
struct Scene {
    Sky sky;
    Gradient walls;           // from the farthest row of buildings to the nearest
    uint32_t haze = 0xE8B090; // between the rows
    float haziness = 0.6F;
    float lights = 0.4F; // share of lit windows
    std::array<uint32_t, 3> lightColours{0xFFD890, 0xFFC060, 0xFFEEC8};
    // As a height: points with a smaller y belong to the shore, the others to the river. Towers,
    // bridge and houses are all measured upwards from it.
    float water = 0.8F; // where the river begins
    // The river's own colour, which outweighs the mirrored shore more and more towards the lower
    // edge.
    uint32_t deep = 0x101830;
    bool hasHouses = false; // a row of old gabled houses in front
    bool hasBridge = false;
    Weather weather = Weather::dry;
    int birds = 0;
    // For buildings, birds and ripples; the sky has a seed of its own.
    int seed = 1;
};

// The position in this list is the variant that city() takes, so a scene inserted before others
// renumbers them. The list is static because painters keep a reference to their scene.
const std::vector<Scene> &scenes()
{
    static const std::vector<Scene> list{
        // Evening sun between the towers
        {.sky = {.colours = {{0, 0x34487C}, {0.4F, 0xB06C84}, {0.75F, 0xFA9A58}, {1, 0xFFD684}},
                 .horizon = 0.76F,
                 .light = {0.05F, 0.56F},
                 .lightColour = 0xFFDC94,
                 .disc = 0.075F,
                 .glow = 0.75F,
                 .clouds = 0.55F,
                 .cloudLight = 0xFFAE74,
                 .cloudShade = 0x74527E,
                 .seed = 4},
         .walls = {{0, 0xE08A60}, {0.5F, 0x8C4A5C}, {1, 0x1E1632}},
         .haze = 0xFFB870,
         .haziness = 0.6F,
         .lights = 0.2F,
         .deep = 0x3A2244,
         .birds = 5,
         .seed = 2},
        // Night by the river
        {.sky = {.colours = {{0, 0x060A22}, {0.6F, 0x14265A}, {1, 0x3C5C96}},
                 .horizon = 0.76F,
                 .light = {0.27F, 0.16F},
                 .lightColour = 0xF6F0DC,
                 .disc = 0.045F,
                 .glow = 0.2F,
                 .clouds = 0.4F,
                 .cloudLight = 0x6C84B4,
                 .cloudShade = 0x1C2C58,
                 .stars = 0.5F,
                 .seed = 19},
         .walls = {{0, 0x36548C}, {0.5F, 0x1A2A58}, {1, 0x080C20}},
         .haze = 0x4C70A8,
         .haziness = 0.5F,
         .lights = 0.42F,
         .deep = 0x060A1C,
         .hasBridge = true,
         .seed = 7},
        // Rose morning in the haze
        {.sky = {.colours = {{0, 0x94A8D8}, {0.5F, 0xE4BCD4}, {0.85F, 0xFFD4C4}, {1, 0xFFE8D4}},
                 .horizon = 0.78F,
                 .light = {-0.16F, 0.42F},
                 .lightColour = 0xFFF0D8,
                 .disc = 0.05F,
                 .glow = 0.5F,
                 .clouds = 0.5F,
                 .cloudLight = 0xFFE4DC,
                 .cloudShade = 0xBCA4CC,
                 .seed = 27},
         .walls = {{0, 0xEEC4D0}, {0.5F, 0xB890BC}, {1, 0x6C5890}},
         .haze = 0xFFDCD4,
         .haziness = 0.85F,
         .lights = 0.05F,
         .deep = 0x9C88B8,
         .birds = 4,
         .seed = 15},
        // Rain and neon
        {.sky = {.colours = {{0, 0x120A2C}, {0.6F, 0x3A1860}, {1, 0x9C3C8C}},
                 .horizon = 0.78F,
                 .light = {-0.05F, 0.6F},
                 .lightColour = 0xF06CB8,
                 .disc = 0,
                 .glow = 0.5F,
                 .clouds = 0.8F,
                 .cloudLight = 0x8C3C8C,
                 .cloudShade = 0x20103C,
                 .seed = 33},
         .walls = {{0, 0x7C3484}, {0.5F, 0x30185C}, {1, 0x0C0820}},
         .haze = 0xB04C9C,
         .haziness = 0.55F,
         .lights = 0.46F,
         .lightColours = {0x4CF0F0, 0xFF5CB4, 0xFFD468},
         .water = 0.77F,
         .deep = 0x0C0820,
         .weather = Weather::rain,
         .seed = 23},
        // Snow in the old town
        {.sky = {.colours = {{0, 0x40587C}, {0.6F, 0x8CA4BC}, {1, 0xE0DCDC}},
                 .horizon = 0.74F,
                 .light = {0.2F, 0.4F},
                 .lightColour = 0xFFF0E0,
                 .disc = 0,
                 .glow = 0.3F,
                 .clouds = 0.75F,
                 .cloudLight = 0xC8D0DC,
                 .cloudShade = 0x64809C,
                 .seed = 40},
         .walls = {{0, 0xA0B0C4}, {0.5F, 0x5C7490}, {1, 0x2C3C54}},
         .haze = 0xDCE0E8,
         .haziness = 0.75F,
         .lights = 0.6F,
         .water = 0.84F,
         .deep = 0x2C4460,
         .hasHouses = true,
         .weather = Weather::snow,
         .seed = 31},
        // Houses by a canal at noon
        {.sky = {.colours = {{0, 0x2C8CCC}, {0.7F, 0x98D4EC}, {1, 0xE8F6F2}},
                 .horizon = 0.74F,
                 .light = {-0.3F, 0.08F},
                 .lightColour = 0xFFFFF0,
                 .disc = 0,
                 .glow = 0.35F,
                 .clouds = 0.62F,
                 .cloudLight = 0xFFFFFF,
                 .cloudShade = 0xA8CCE0,
                 .seed = 12},
         .walls = {{0, 0xACCCD8}, {1, 0x84A8B8}},
         .haze = 0xE0F0F0,
         .haziness = 0.6F,
         .lights = 0.06F,
         .water = 0.8F,
         .deep = 0x1C6074,
         .hasHouses = true,
         .birds = 3,
         .seed = 44},
        // A bridge in green fog
        {.sky = {.colours = {{0, 0x4C8C8C}, {0.6F, 0xA8CCBC}, {1, 0xF0EED4}},
                 .horizon = 0.76F,
                 .light = {0.18F, 0.36F},
                 .lightColour = 0xFFF8DC,
                 .disc = 0.045F,
                 .glow = 0.5F,
                 .clouds = 0,
                 .seed = 5},
         .walls = {{0, 0xC0D8C8}, {0.5F, 0x7CA8A0}, {1, 0x1C4848}},
         .haze = 0xECF0DC,
         .haziness = 0.95F,
         .lights = 0.03F,
         .water = 0.78F,
         .deep = 0x2C6464,
         .hasBridge = true,
         .birds = 5,
         .seed = 52},
        // Violet hour
        {.sky = {.colours = {{0, 0x241C5C}, {0.45F, 0x7440A0}, {0.8F, 0xEC7C9C}, {1, 0xFFBC94}},
                 .horizon = 0.76F,
                 .light = {-0.12F, 0.62F},
                 .lightColour = 0xFFC8A0,
                 .disc = 0.06F,
                 .glow = 0.55F,
                 .clouds = 0.5F,
                 .cloudLight = 0xF88CA4,
                 .cloudShade = 0x4C3484,
                 .stars = 0.35F,
                 .seed = 8},
         .walls = {{0, 0xC06CA0}, {0.5F, 0x5C3484}, {1, 0x140E34}},
         .haze = 0xF490A4,
         .haziness = 0.55F,
         .lights = 0.36F,
         .deep = 0x1C1444,
         .seed = 66},
    };
    return list;
}

class CityPainter
{
public:
    CityPainter(const Scene &scene, const Canvas &canvas)
        : m_scene(scene)
        , m_pixel(canvas.pixel)
        , m_layers(canvas.layers)
    {
    }

    // Weather is laid over shore and river alike, after the mirroring, so drops and flakes in
    // front of the viewer are not reflected.
    Colour operator()(Point p) const
    {
        Colour colour = p.y < m_scene.water ? shore(p, false) : river(p);
        if (m_scene.weather == Weather::rain) {
            colour = rain(p, colour);
        } else if (m_scene.weather == Weather::snow) {
            colour = snowfall(p, colour);
        }
        return colour;
    }

private:
    // A given background replaces the sky, the birds and the two far rows; without a foreground
    // nothing is added to it. The river is made from this too, so its reflections follow the same
    // layers.
    Colour shore(Point p, bool isMirrored) const
    {
        constexpr int farRows = 2;
        Colour colour = m_layers.background ? *m_layers.background : skyline(p, farRows, isMirrored);
        if (!m_layers.hasForeground) {
            return colour;
        }
        // Rows 2 and 3 have a nearness of 2/3 and 1. Old houses take their place.
        for (int row = farRows; row < 4 && !m_scene.hasHouses; ++row) {
            colour = towers(p, row, static_cast<float>(row) / 3, colour);
        }
        if (m_scene.hasBridge) {
            colour = bridge(p, colour);
        }
        return m_scene.hasHouses ? houses(p, colour) : colour;
    }

    // Sky, birds and the given number of rows, starting with the farthest, so that nearer towers
    // cover those behind them.
    Colour skyline(Point p, int rows, bool isMirrored) const
    {
        Colour colour = m_scene.sky.at(p, isMirrored);
        for (int i = 0; i < m_scene.birds; ++i) {
            // Birds keep to x from -0.3 to 0.3 in the upper sky.
            const Point middle{-0.3F + 0.6F * random(i, 1, m_scene.seed),
                               0.1F + 0.2F * random(i, 2, m_scene.seed)};
            colour = mix(colour, m_scene.walls.at(0.9F),
                         0.85F * inside(bird(p, middle, 0.025F + 0.025F * random(i, 3, m_scene.seed)),
                                        m_pixel * 1.5F));
        }
        for (int row = 0; row < rows; ++row) {
            colour = towers(p, row, static_cast<float>(row) / 3, colour);
        }
        return colour;
    }

    // Mixes several mirrored points of the shore, shifted by ripples, with the colour of the deep
    // water.
    Colour river(Point p) const
    {
        const float below = p.y - m_scene.water;
        // Packs ripples densely at the shore and spreads them towards the viewer: the first 0.04
        // below the water line spans 4.9 units of noise, the 0.04 from 0.16 on only 1.3. The added
        // 0.04 keeps the logarithm finite at the line itself.
        const float away = std::log(below + 0.04F);
        const float ripple = fbm(p.x / (below + 0.12F), away * 7, 3, m_scene.seed + 3);
        // Lights are drawn out downwards: several heights answer for one place.
        constexpr int samples = 5;
        Colour mirrored;
        for (int i = 0; i < samples; ++i) {
            // From 0.88 to 1.52: a point 0.1 below the line looks at heights from about 0.09 to
            // 0.15 above it, which smears a lit window downwards.
            const float stretch = 1.2F + (static_cast<float>(i) - 2) * 0.16F;
            const Point place{p.x + 0.012F * ripple * (0.4F + below * 3),
                              m_scene.water - 0.003F - below * stretch - 0.05F * ripple * below};
            mirrored += shore(place, true) * (1.0F / samples);
        }
        const Colour colour =
            mix(mirrored * (0.92F + 0.35F * ripple), hex(m_scene.deep), 0.18F + 0.9F * below);
        // A thin bright seam along the shore: 0.35 haze at the water line, less than 0.1 a
        // hundredth below it.
        return mix(colour, hex(m_scene.haze), 0.35F * std::exp(-below * 130));
    }

    // Edges in the picture's own measure. Styles 1 to 4 change the roof in towers(); others leave
    // it flat.
    struct Tower {
        float left, right, top;
        int style;
    };

    // Works out a tower from its index and row alone, so each point that asks gets the same one.
    // The row shifts the seed, or all rows would repeat the same pattern.
    Tower tower(int index, int row, float nearness) const
    {
        const int seed = m_scene.seed + row * 17;
        // towers() finds the cell of a point with the same formula; the two must change together.
        const float width = 0.055F + 0.05F * nearness;
        const float middle =
            (static_cast<float>(index) + 0.5F + 0.3F * (random(index, 0, seed) - 0.5F)) * width;
        const float half = width * (0.34F + 0.26F * random(index, 1, seed));
        // A skyline gathers towards one side of the middle.
        const float gathered =
            std::exp(-std::pow((middle - 0.08F * static_cast<float>(row % 2 == 0 ? 1 : -1)) / 0.36F, 2.0F));
        // Nearer rows are lower, so the far ones still show above them: at most 0.56 × 1.05 = 0.59
        // in the farthest row and 0.56 × 0.55 = 0.31 in the nearest.
        const float tall =
            (0.1F + 0.46F * gathered * (0.35F + 0.65F * random(index, 2, seed))) * (1.05F - 0.5F * nearness);
        return {middle - half, middle + half, m_scene.water - tall,
                static_cast<int>(random(index, 3, seed) * 6)};
    }

    Colour towers(Point p, int row, float nearness, Colour colour) const
    {
        const float width = 0.055F + 0.05F * nearness;
        const int cell = static_cast<int>(std::floor(p.x / width));
        // A tower's middle strays up to 0.15 widths from that of its cell, and half of it measures
        // up to 0.6 widths. It can thus reach 0.25 widths into the next cell, but no further, so
        // one neighbour on each side is enough. Where they overlap, the right one is painted last.
        for (int index = cell - 1; index <= cell + 1; ++index) {
            const auto [left, right, top, style] = tower(index, row, nearness);
            const float half = (right - left) / 2;
            const float aside = p.x - (left + right) / 2;
            // Below 0 inside the tower and above 0 outside. In what follows, a minimum adds a part
            // to the shape and a maximum cuts one off. There is no lower edge, as the river begins
            // before it would matter.
            float outline = std::max(std::abs(aside) - half, top - p.y);
            if (style == 1) { // stepped
                outline = std::min(outline, std::max(std::abs(aside) - half * 0.62F, top - 0.03F - p.y));
                outline = std::min(outline, std::max(std::abs(aside) - half * 0.3F, top - 0.05F - p.y));
            } else if (style == 2) { // mast
                outline = std::min(outline, std::max(std::abs(aside) - 0.0022F, top - 0.06F - p.y));
            } else if (style == 3) { // slanted
                // Cuts the roof along a line that falls to the right, as y grows with the distance
                // from the middle.
                outline = std::max(outline, top + 0.025F + aside * 0.7F - p.y);
            } else if (style == 4) { // spire
                // The half width grows from 0 at the tip, 0.09 above the roof, to 0.8 of the
                // tower's own at the roof.
                outline = std::min(
                    outline, std::max(std::abs(aside) - half * clamp01((p.y - top + 0.09F) / 0.09F) * 0.8F,
                                      top - 0.09F - p.y));
            }
            const float cover = inside(outline, m_pixel * 1.5F);
            // Most work lies in the windows, so it is spared for points outside the tower.
            if (cover > 0) {
                colour = mix(colour, wall(p, {left, right, top, style}, index, row, nearness), cover);
            }
        }
        return colour;
    }

    // Gives the colour of a point on a tower: the wall, shaded by the side the light comes from,
    // then a grid of windows, then haze over both.
    Colour wall(Point p, const Tower &tower, int index, int row, float nearness) const
    {
        const int seed = m_scene.seed + row * 17;
        const float across = (p.x - tower.left) / (tower.right - tower.left);
        Colour colour = m_scene.walls.at(nearness) * (0.86F + 0.28F * random(index, 5, seed));
        const bool isLightRight = m_scene.sky.light.x > (tower.left + tower.right) / 2;
        colour *= 0.88F + 0.24F * smoothstep(0.3F, 0.7F, isLightRight ? across : 1 - across);
        const float pitch = 0.0105F + 0.005F * nearness;
        const float u = (p.x - tower.left) / pitch;
        const float v = (p.y - tower.top) / (pitch * 1.35F);
        const int column = static_cast<int>(std::floor(u));
        const int floor = static_cast<int>(std::floor(v));
        // Measured in window cells and below 0 within a pane, which takes 0.54 of the cell's width
        // and 0.6 of its height. Multiplying by the pitch below turns it back into the picture's
        // measure.
        const float edge =
            std::max(std::abs(u - std::floor(u) - 0.5F) - 0.27F, std::abs(v - std::floor(v) - 0.5F) - 0.3F);
        // Windows end 0.7 cells before the right edge, where a column would be cut. Steps, masts
        // and spires stay without any, since v is negative above the roof line.
        const bool isInside = p.x + pitch < tower.right + 0.3F * pitch && v > 0.4F;
        const float pane = isInside ? inside(edge * pitch, m_pixel * 1.2F) : 0;
        // Lit windows come in groups: someone's floor, someone's office.
        const float group = random(floor / 2, column / 3 + index * 31, seed + 6);
        // The group, two floors by three columns, moves the chance between 0.45 and 1.55 times the
        // scene's share: with 0.4, from 0.18 to 0.62.
        if (random(column + index * 31, floor, seed + 7) < m_scene.lights * (0.45F + 1.1F * group)) {
            const auto &lights = m_scene.lightColours;
            // Three floors of a tower share a colour. The factor stays just below 3 so that even a
            // random 1 gives the last index, 2.
            const auto which = static_cast<size_t>(random(index, floor / 3, seed + 8) * 2.99F);
            const Colour lit =
                hex(lights.at(which)) * (0.55F + 0.6F * random(column, floor + index, seed + 9));
            colour = mix(colour, lit, pane * (0.35F + 0.6F * nearness));
        } else {
            // Dark panes are darker than their wall and take on a little of the sky.
            colour = mix(colour, colour * 0.72F + m_scene.sky.colours.at(0.5F) * 0.1F, pane * 0.7F);
        }
        const float height = (m_scene.water - p.y) / 0.3F;
        // Haze is thickest at the water and gone 0.315 above it. The farthest row gets all of it,
        // the nearest a fifth.
        return mix(colour, hex(m_scene.haze),
                   m_scene.haziness * (1 - 0.8F * nearness) * clamp01(1.05F - height));
    }

    // Joins deck, towers and main cables into one distance, so that they meet without seams;
    // hangers and lamps are added afterwards.
    Colour bridge(Point p, Colour colour) const
    {
        const Colour steel = m_scene.walls.at(1) * 1.1F;
        const float deck = m_scene.water - 0.055F;
        // Main cables hang between the towers; thin ones carry the deck.
        constexpr float span = 0.54F;
        // The towers stand at x = -0.27 and 0.27 and repeat every 0.54.
        const float between = std::remainder(p.x, span) / (span / 2); // -1 and 1 at the towers
        // A parabola: 0.015 above the deck halfway between the towers and 0.19 at them, just under
        // their tops at 0.2.
        const float cable = deck - 0.015F - 0.175F * between * between;
        const float tower = std::max((1 - std::abs(between)) * span / 2 - 0.009F, deck - 0.2F - p.y);
        float distance = std::min(std::abs(p.y - deck) - 0.0055F, tower);
        // Where the cable slopes, the distance straight up or down is longer than the shortest
        // one. The factor makes up for part of it, or the cable would look thin near the towers.
        distance = std::min(distance, std::abs(p.y - cable) * 0.75F - 0.0022F);
        colour = mix(colour, steel, inside(distance, m_pixel * 1.5F));
        const float hanger = std::abs(std::remainder(p.x, 0.03F)) - 0.0006F;
        if (p.y > cable && p.y < deck) {
            colour = mix(colour, steel, 0.75F * inside(hanger, m_pixel * 1.5F));
        }
        // Only scenes with many lit windows get lamps, one every 0.06 and slightly above the deck.
        // Their glow is added to the colour, a sharp core and a wide halo.
        if (m_scene.lights > 0.2F) {
            const float lamp = std::hypot(std::remainder(p.x, 0.06F), p.y - deck + 0.012F);
            colour +=
                hex(m_scene.lightColours[0]) * (0.9F * std::exp(-lamp * 220) + 0.12F * std::exp(-lamp * 60));
        }
        return colour;
    }

    // Paints a closed row of gabled houses and the quay in front. Each house keeps within its own
    // cell, so unlike with towers one index is enough for a point.
    Colour houses(Point p, Colour colour) const
    {
        constexpr float width = 0.125F;
        constexpr std::array<uint32_t, 8> paints{0xC8503C, 0xE8B04C, 0x4C7C8C, 0xF0E0C4,
                                                 0x8C4448, 0x6C9C7C, 0xE08C64, 0x5C6C94};
        const int index = static_cast<int>(std::floor(p.x / width));
        const float aside = p.x / width - static_cast<float>(index) - 0.5F;
        const int seed = m_scene.seed + 3;
        const float eaves = m_scene.water - 0.012F - 0.21F - 0.07F * random(index, 1, seed);
        const int gable = static_cast<int>(random(index, 2, seed) * 3.99F);
        // 0 in the middle of the house and 1 at its sides; the gables below give their height over
        // the eaves by it.
        const float u = std::abs(aside) * 2;
        float rise = 0.075F * (1 - u); // pointed
        if (gable == 1) {
            // Whole steps of 0.018: five in the middle, two halfway to the side.
            rise = 0.018F * std::floor((1 - u) * 5); // stepped
        } else if (gable == 2) {
            // The limit of 0.42 keeps the root real, as 0.42² = 0.176 is still less than 0.18.
            rise = u < 0.42F ? 0.055F + 0.03F * std::sqrt(1 - u * u / 0.18F)
                             : 0.05F * std::pow(1 - u, 0.8F) * 1.1F; // bell
        } else if (gable == 3) {
            rise = 0.03F + 0.02F * std::cos(u * 1.5F);
        }
        const float top = eaves - rise;
        // Leaves a narrow gap between neighbours, through which what lies behind shows.
        const float outline = std::max(top - p.y, (u - 0.985F) * width / 2);
        const float cover = inside(outline, m_pixel * 1.5F);
        const bool isWinter = m_scene.weather == Weather::snow;
        if (cover > 0) {
            // Indexes left of the middle are negative, and so is their remainder: -1 gives -3, and
            // adding 8 makes it 5. Steps of 3 through 8 paints use each one before any returns.
            Colour wall = hex(paints.at(static_cast<size_t>(((index * 3) % 8 + 8) % 8)));
            wall = isWinter ? mix(wall * 0.45F, hex(0x4C6080), 0.3F) : wall;
            wall *= 0.94F + 0.1F * fbm(p.x * 40, p.y * 60, 3, index) - 0.18F * smoothstep(0.8F, 1, u);
            wall = window(p, aside, eaves, index, wall);
            const float crown = inside(top + 0.007F - p.y, m_pixel * 1.5F);
            // The uppermost 0.007 along the gable keep the light colour, as snow in winter and as
            // a painted edge otherwise.
            wall = mix(hex(isWinter ? 0xF4F6FA : 0xF8F2E4), wall, crown);
            colour = mix(colour, wall, cover);
        }
        // Falls below 0 under the quay's upper edge, 0.014 above the water. It is painted last and
        // hides the feet of the houses.
        const float quay = m_scene.water - 0.014F - p.y;
        const Colour stone = isWinter ? hex(0xE4EAF2) : hex(0xA89C8C);
        return mix(colour, stone * (1 - 0.4F * smoothstep(-0.003F, -0.009F, quay)),
                   inside(quay, m_pixel * 1.5F));
    }

    Colour window(Point p, float aside, float eaves, int index, Colour wall) const
    {
        // Runs from -0.2 to 3.2 across the house: three windows with a margin on both sides.
        const float column = (aside + 0.5F) * 3.4F - 0.2F;
        const float row = (p.y - eaves + 0.004F) / 0.056F;
        const float u = column - std::floor(column) - 0.5F;
        const float v = row - std::floor(row) - 0.5F;
        // Row -1 lies above the eaves, in the gable, where only the middle column has room for a
        // window.
        const bool isFacade = column > 0 && column < 3 && row > -1 && (row > 0 || std::floor(column) == 1.0F);
        if (!isFacade || p.y > m_scene.water - 0.02F) {
            return wall;
        }
        // A cell is 0.125 / 3.4 = 0.037 wide and 0.056 high; these factors bring u and v back to
        // the picture's measure, so frames are equally thick in both directions.
        const float frame = std::max(std::abs(u) * 0.037F - 0.0125F, std::abs(v) * 0.056F - 0.0195F);
        // Below 0 on the glazing bars, one upright and one across, a little above the middle.
        // Negated below, it cuts them out of the glass, so the frame's colour stays visible there.
        const float bars = std::min(std::abs(u) * 0.037F, std::abs(v + 0.1F) * 0.056F) - 0.0009F;
        const bool isLit = random(index * 5 + static_cast<int>(std::floor(column)),
                                  static_cast<int>(std::floor(row)), m_scene.seed) < m_scene.lights;
        const Colour glass = isLit ? hex(m_scene.lightColours[0]) * (0.95F - 0.5F * v)
                                   : mix(hex(0x24384C), m_scene.sky.colours.at(0.4F), 0.25F - 0.3F * v);
        wall = mix(wall, hex(0xF6F2E8) * (m_scene.weather == Weather::snow ? 0.6F : 1),
                   inside(frame, m_pixel * 1.3F));
        return mix(wall, glass, inside(std::max(frame + 0.0026F, -bars), m_pixel * 1.3F));
    }

    // Adds three layers of slanting streaks, each with narrower columns than the one before.
    Colour rain(Point p, Colour colour) const
    {
        for (int layer = 0; layer < 3; ++layer) {
            const float scale = 60 + 45 * static_cast<float>(layer);
            const float x = (p.x + p.y * 0.12F) * scale;
            const int column = static_cast<int>(std::floor(x));
            // Each column is shifted by its own amount, or the drops would fall in level rows.
            const float y = p.y * 4.5F + random(column, layer, 3) * 20;
            const float drop = y - std::floor(y);
            const bool isThere = random(column, static_cast<int>(std::floor(y)), layer + 9) < 0.35F;
            const float aside = std::abs(x - std::floor(x) - 0.5F);
            colour +=
                hex(0xD8C8F0) * (isThere ? 0.13F * smoothstep(0.16F, 0.02F, aside) *
                                               smoothstep(0, 0.25F, drop) * smoothstep(0.32F, 0.25F, drop)
                                         : 0);
        }
        return colour;
    }

    // Lays four grids of flakes over the picture, with cells from 0.04 to 0.124; larger cells have
    // larger flakes, which look nearer.
    Colour snowfall(Point p, Colour colour) const
    {
        for (int layer = 0; layer < 4; ++layer) {
            const float cell = 0.04F + 0.028F * static_cast<float>(layer);
            const int column = static_cast<int>(std::floor(p.x / cell));
            const int row = static_cast<int>(std::floor(p.y / cell));
            if (random(column, row, layer) < 0.5F) {
                const float size = cell * (0.025F + 0.035F * random(column, row, layer + 10));
                // The middle keeps 0.2 cells away from the border and the radius is at most 0.06
                // cells, so a flake stays in its cell and neighbours need not be asked.
                const Point middle{
                    (static_cast<float>(column) + 0.2F + 0.6F * random(column, row, layer + 20)) * cell,
                    (static_cast<float>(row) + 0.2F + 0.6F * random(column, row, layer + 30)) * cell};
                colour =
                    mix(colour, hex(0xFFFFFF), 0.8F * inside(disc(p, middle, size), size * 0.6F + m_pixel));
            }
        }
        return colour;
    }

    // Not owned: it must outlive the painter, as the static list in scenes() does.
    const Scene &m_scene;
    float m_pixel;
    Layers m_layers;
};

} // namespace

// Variants count from 0 to 7 in the order of scenes(); the caller must keep within that.
Painter city(int variant, const Canvas &canvas)
{
    return CityPainter(scenes()[static_cast<size_t>(variant)], canvas);
}

} // namespace tindrel::drawings
