/*
 * Works out the colour of a seascape one point at a time, for a scene picked from a fixed list. A
 * point starts as sky above the horizon or water below it; breakers, beach and figures are then
 * laid over it in that order, each step mixing into the colour it was handed. The water gets its
 * reflection by asking for the sky again at a mirrored point, so cliffs and icebergs painted there
 * are mirrored as well. Nothing changes between calls and the randomness comes from seeds, so a
 * point keeps its colour however often it is asked for.
 */
#include "drawings.h"
#include "shapes.h"
#include "sky.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace tindrel::drawings
{

namespace
{

enum class Subject { none, sailor, lighthouse, palms, cliffs, icebergs, swell };

struct Scene {
    Sky sky;
    uint32_t deep = 0x0B2A44;    // where the sea looks at the viewer
    uint32_t shallow = 0x3C7C92; // far out, and where light falls through a wave
    float waves = 0.5F;          // 0: like glass
    float glitter = 0.7F;
    Subject subject = Subject::none;
    Point place{0, 0.55F};
    float size = 0.1F;
    uint32_t dark = 0x1A1420; // of whatever stands against the light
    float beach = 0;          // where the sand begins; 0: none
    int birds = 0;
    int seed = 1;
};

// Built on the first call and kept until the program ends. Painters hold a reference into this
// list, so it has to stay static and unchanged. A scene's place in it is its variant number: one
// inserted in the middle renumbers those after it.
const std::vector<Scene> &scenes()
{
    static const std::vector<Scene> list{
        // Sailing into the evening sun
        {.sky = {.colours = {{0, 0x2C3E72}, {0.4F, 0x9E5F86}, {0.75F, 0xF58B58}, {1, 0xFFCF7A}},
                 .horizon = 0.56F,
                 .light = {0.08F, 0.47F},
                 .lightColour = 0xFFD486,
                 .disc = 0.06F,
                 .glow = 0.7F,
                 .clouds = 0.6F,
                 .cloudLight = 0xFF9E6A,
                 .cloudShade = 0x5E4478,
                 .seed = 31},
         .deep = 0x2A2148,
         .shallow = 0xC86A5A,
         .waves = 0.45F,
         .glitter = 1,
         .subject = Subject::sailor,
         .place = {-0.14F, 0.60F},
         .size = 0.2F,
         .birds = 5,
         .seed = 2},
        // Lighthouse in a clear night
        {.sky = {.colours = {{0, 0x050B26}, {0.6F, 0x12305C}, {1, 0x3F7896}},
                 .horizon = 0.6F,
                 .light = {-0.25F, 0.17F},
                 .lightColour = 0xEFF0DE,
                 .disc = 0.036F,
                 .glow = 0.22F,
                 .clouds = 0.35F,
                 .cloudLight = 0x6C92B4,
                 .cloudShade = 0x1B3157,
                 .stars = 0.8F,
                 .seed = 18},
         .deep = 0x04101F,
         .shallow = 0x2A5C7C,
         .waves = 0.5F,
         .glitter = 0.75F,
         .subject = Subject::lighthouse,
         .place = {0.2F, 0.625F},
         .size = 0.34F,
         .dark = 0x070D1C,
         .seed = 5},
        // A bay in the south
        {.sky = {.colours = {{0, 0x0E7CC4}, {0.7F, 0x76C8EA}, {1, 0xDDF5F4}},
                 .horizon = 0.46F,
                 .light = {-0.2F, 0.05F},
                 .lightColour = 0xFFFFF0,
                 .disc = 0,
                 .glow = 0.35F,
                 .clouds = 0.64F,
                 .cloudLight = 0xFFFFFF,
                 .cloudShade = 0xA6CCE0,
                 .seed = 6},
         .deep = 0x0692A8,
         .shallow = 0x2CC7C6,
         .waves = 0.35F,
         .glitter = 0.3F,
         .subject = Subject::palms,
         .place = {0.25F, 0.47F},
         .size = 0.16F,
         .dark = 0x1F5C48,
         .beach = 0.8F,
         .seed = 9},
        // Pink dawn on still water
        {.sky = {.colours = {{0, 0x8FA6D8}, {0.5F, 0xE6B6D2}, {0.85F, 0xFFD6C8}, {1, 0xFFEBD6}},
                 .horizon = 0.54F,
                 .light = {0.0F, 0.40F},
                 .lightColour = 0xFFF0D6,
                 .disc = 0.045F,
                 .glow = 0.45F,
                 .clouds = 0.55F,
                 .cloudLight = 0xFFDCD8,
                 .cloudShade = 0xB69CCB,
                 .seed = 41},
         .deep = 0x6F7FB4,
         .shallow = 0xE0B2CC,
         .waves = 0.16F,
         .glitter = 0.6F,
         .subject = Subject::sailor,
         .place = {0.2F, 0.575F},
         .size = 0.11F,
         .dark = 0x6A5C90,
         .birds = 3,
         .seed = 12},
        // Storm
        {.sky = {.colours = {{0, 0x25343C}, {0.5F, 0x4C6468}, {0.85F, 0x9AA89A}, {1, 0xD8D2B0}},
                 .horizon = 0.42F,
                 .light = {0.22F, 0.33F},
                 .lightColour = 0xF4EBC4,
                 .disc = 0,
                 .glow = 0.5F,
                 .clouds = 1.05F,
                 .cloudLight = 0xB4BAA6,
                 .cloudShade = 0x2B3A42,
                 .seed = 77},
         .deep = 0x0C2A30,
         .shallow = 0x3E8C84,
         .waves = 1,
         .glitter = 0.35F,
         .subject = Subject::swell,
         .birds = 4,
         .seed = 3},
        // Ice
        {.sky = {.colours = {{0, 0x6FA0C8}, {0.6F, 0xC0D8E6}, {1, 0xF8EDE4}},
                 .horizon = 0.52F,
                 .light = {0.3F, 0.4F},
                 .lightColour = 0xFFF4E0,
                 .disc = 0.03F,
                 .glow = 0.5F,
                 .clouds = 0.5F,
                 .cloudLight = 0xFFF8F2,
                 .cloudShade = 0xA4B8D0,
                 .seed = 52},
         .deep = 0x123A58,
         .shallow = 0x6FB0C8,
         .waves = 0.25F,
         .glitter = 0.5F,
         .subject = Subject::icebergs,
         .place = {-0.12F, 0.56F},
         .size = 0.28F,
         .seed = 8},
        // Violet coast
        {.sky = {.colours = {{0, 0x1C1850}, {0.45F, 0x6A3A92}, {0.8F, 0xE8709A}, {1, 0xFFB694}},
                 .horizon = 0.55F,
                 .light = {-0.08F, 0.5F},
                 .lightColour = 0xFFC49C,
                 .disc = 0.05F,
                 .glow = 0.55F,
                 .clouds = 0.55F,
                 .cloudLight = 0xF5809C,
                 .cloudShade = 0x46307A,
                 .stars = 0.45F,
                 .seed = 63},
         .deep = 0x16103C,
         .shallow = 0x9A4E94,
         .waves = 0.4F,
         .glitter = 0.9F,
         .subject = Subject::cliffs,
         .dark = 0x150E30,
         .birds = 4,
         .seed = 15},
        // Fog over green water
        {.sky = {.colours = {{0, 0x8FB4AC}, {0.6F, 0xC4D8C8}, {1, 0xEDF0DC}},
                 .horizon = 0.5F,
                 .light = {0.12F, 0.24F},
                 .lightColour = 0xFFFBE6,
                 .disc = 0.04F,
                 .glow = 0.45F,
                 .clouds = 0,
                 .seed = 4},
         .deep = 0x1E5C58,
         .shallow = 0xA8CCBE,
         .waves = 0.3F,
         .glitter = 0.45F,
         .subject = Subject::cliffs,
         .dark = 0x2C5C5A,
         .birds = 3,
         .seed = 30},
    };
    return list;
}

class SeaPainter
{
public:
    SeaPainter(const Scene &scene, const Canvas &canvas)
        : m_scene(scene)
        , m_pixel(canvas.pixel)
        , m_layers(canvas.layers)
        , m_horizon(scene.sky.horizon)
    {
    }

    // The order is the depth of the picture, with the figures last because they stand in front.
    // Breakers and beach count as background and are painted even without a foreground, while the
    // cliffs and icebergs of above() are not.
    Colour operator()(Point p) const
    {
        Colour colour = p.y < m_horizon ? above(p) : water(p);
        if (m_scene.subject == Subject::swell) {
            colour = breakers(p, colour);
        }
        if (m_scene.beach > 0) {
            colour = beach(p, colour);
        }
        return m_layers.hasForeground ? figures(p, colour) : colour;
    }

private:
    // Everything that the water mirrors.
    Colour above(Point p, bool isMirrored = false) const
    {
        // A given background replaces the whole sky, also in the reflection; the water still mixes
        // in its own colours.
        const Colour colour = m_layers.background ? *m_layers.background : m_scene.sky.at(p, isMirrored);
        if (!m_layers.hasForeground) {
            return colour;
        }
        switch (m_scene.subject) {
        case Subject::cliffs:
            return cliffs(p, colour);
        case Subject::icebergs:
            return icebergs(p, colour);
        default:
            return colour;
        }
    }

    float swell(Point p) const
    {
        // The finer the farther: a wave is as high as its distance lets it be.
        const float below = p.y - m_horizon;
        // Dividing by the distance below the horizon gives the perspective. At the horizon x is
        // divided by 0.09, and 0.44 lower by 0.53, so the same wave grows about six times as wide.
        // The small additions here and in the logarithm keep both finite at the horizon; a point
        // 0.03 or more above it must not be passed in.
        const float across = p.x / (below + 0.09F);
        const float away = std::log(below + 0.03F);
        const float large = noise(across * 0.9F + 0.3F * away, away * 4.5F, m_scene.seed + 4);
        return 0.75F * fbm(across * 2.2F, away * 11, 5, m_scene.seed) + m_scene.waves * 0.5F * large;
    }

    Colour water(Point p) const
    {
        const float below = p.y - m_horizon;
        const float wave = swell(p);
        // How far above the horizon the mirrored point lies: on flat water, 0.2 below looks 0.18
        // above. The wave's share fades in with the distance from the horizon, and the limit at 0
        // in the lookup keeps a deep trough from looking under it.
        const float height = 0.9F * below + m_scene.waves * 0.22F * wave * smoothstep(-0.02F, 0.2F, below);
        const Colour mirrored =
            above({p.x + 0.12F * m_scene.waves * wave * below, m_horizon - std::max(height, 0.0F)}, true);
        const float depth = smoothstep(0, 0.42F, below);
        // A crest takes away depth and so shows more of the shallow colour, as if light came
        // through it; a trough looks deeper.
        Colour body =
            mix(hex(m_scene.shallow), hex(m_scene.deep), clamp01(depth - 0.5F * m_scene.waves * wave));
        Colour colour = mix(mirrored, body, 0.25F + 0.55F * depth);
        colour *= 1 + 0.7F * m_scene.waves * wave;
        // The light's path: the more a wave leans, the farther from the middle it still shines.
        const float reach = 0.045F + 0.34F * below;
        const float aside = std::abs(p.x - m_scene.sky.light.x) / reach;
        // Straight below the light, flat water already shines at about 0.96. At aside = 1 the sum
        // is wave - 0.12, so only waves above 0.12 catch the light there, which breaks the sides
        // of the path into glints. The exponential then dims what is left farther out.
        const float shine =
            smoothstep(0.0F, 0.32F, wave + 0.28F - 0.4F * aside) * std::exp(-aside * aside * 0.7F);
        colour += hex(m_scene.sky.lightColour) * (m_scene.glitter * shine * (0.95F - 0.5F * depth));
        const Colour air = m_scene.sky.colours.at(1);
        // Haze softens the seam with the sky: 55% of the sky's lowest colour at the horizon
        // itself, under 7% at 0.05 below.
        return mix(colour, air, 0.55F * std::exp(-below * 42));
    }

    // Rows of high waves, each with light in its crest and foam on it.
    Colour breakers(Point p, Colour colour) const
    {
        constexpr int rows = 8;
        // Goes from the farthest row to the nearest, because a wave paints everything under its
        // crest and the next one must cover it.
        for (int i = 0; i < rows; ++i) {
            const float nearness = static_cast<float>(i) / (rows - 1);
            const float length = 0.1F + 0.5F * nearness * nearness;
            const float height = 0.012F + 0.15F * nearness;
            // Height of the crest at x, as a share of `height`. One wave spans one unit of u: it
            // climbs over 62% of it and falls over the other 38%. It is 0 at both ends, so
            // neighbours of different random heights meet without a step.
            const auto crest = [&](float x) {
                const float u =
                    x / length + random(i, 0, m_scene.seed) * 9 + 0.35F * noise(x / length, 2.2F, i);
                // Leaning with the wind, steep in front.
                const float phase = u - std::floor(u);
                const float lean = phase < 0.62F ? phase / 0.62F : (1 - phase) / 0.38F;
                return lean * lean * (0.55F + 0.45F * random(static_cast<int>(std::floor(u)), i, 4));
            };
            const float base = lerp(m_horizon + 0.012F, 1.02F, std::pow(nearness, 1.35F));
            const float top = base - height * crest(p.x) - 0.006F * height * fbm(p.x * 60, 0, 2, i);
            const float below = p.y - top;
            // Spray reaches up to 0.03 above the crest, so points within that distance must go on
            // to the end of the loop.
            if (below < -0.03F) {
                continue;
            }
            const float depth = clamp01(below / (height * 1.15F));
            const float streaks =
                fbm(p.x / length * 4 + below * 5, below / height * 2.5F, 5, m_scene.seed + i);
            Colour wave = mix(hex(m_scene.shallow) * 1.25F, hex(m_scene.deep), std::pow(depth, 0.6F));
            wave *= 1 + 0.5F * streaks;
            const float high = crest(p.x);
            // Foam gathers at the top of high waves, as the crest's share falls off quickly
            // downwards. The streaks tear it open; where the crest adds nothing, they must exceed
            // 0.22 on their own before foam appears.
            const float foam =
                smoothstep(0.1F, 0.32F, streaks + 0.75F * high * std::exp(-below / height * 5) - 0.12F);
            wave = mix(wave, hex(0xEFF3E8), 0.9F * foam * (1 - 0.75F * depth));
            wave = mix(m_scene.sky.colours.at(0.9F), wave, 1 - 0.55F * std::pow(1 - nearness, 4.0F));
            colour = mix(colour, wave, inside(-below, m_pixel * 1.5F));
            // Spray that the wind takes from the crest.
            const float spray = fbm(p.x * 30 - p.y * 25, p.y * 50, 4, i) + 0.6F * high + below * 30;
            colour =
                mix(colour, hex(0xEFF3E8), below < 0 ? 0.55F * nearness * smoothstep(0.35F, 0.7F, spray) : 0);
        }
        return colour;
    }

    Colour cliffs(Point p, Colour colour) const
    {
        // Rows of rock that step back towards the light and pale on the way.
        for (int i = 0; i < 4; ++i) {
            const auto nearness = static_cast<float>(i) / 3;
            // Rows take turns on the right and the left, and the seed decides which side begins.
            // Multiplying x by the side lets both use the same formula, with `inland` positive
            // over land.
            const float side = (i + m_scene.seed) % 2 == 0 ? 1.0F : -1.0F;
            const float from = 0.04F + 0.1F * nearness;
            const float inland = side * p.x - from;
            const float rise = smoothstep(0, 0.06F + 0.05F * nearness, inland) * (0.05F + 0.15F * nearness) *
                               (0.75F + 0.35F * clamp01(inland * 2.5F));
            const float rough = 0.02F * fbm(p.x * 14, static_cast<float>(i), 4, m_scene.seed + i) * rise * 14;
            const float top = m_horizon - rise - rough * 0.5F;
            const Colour rock = mix(m_scene.sky.colours.at(0.9F), hex(m_scene.dark), 0.3F + 0.65F * nearness);
            const float grain = 1 + 0.35F * fbm(p.x * 26, p.y * 8, 3, m_scene.seed + 8 + i);
            colour = mix(colour, rock * grain, inland > 0 ? inside(top - p.y, m_pixel * 1.5F) : 0);
        }
        return colour;
    }

    Colour icebergs(Point p, Colour colour) const
    {
        struct Berg {
            float x, width, height;
        };
        // Small bergs come first, since the large one stands in front and has to cover them.
        // `width` is half the berg's width: the outline comes down to 0 at x - width and x +
        // width.
        for (const auto &[x, width, height] : {Berg{0.36F, 0.1F, 0.035F}, Berg{-0.38F, 0.17F, 0.08F},
                                               Berg{0.17F, 0.15F, 0.07F}, Berg{-0.09F, 0.25F, 0.23F}}) {
            const int seed = static_cast<int>(x * 100) + m_scene.seed;
            const auto outline = [&, x = x, width = width](float across) {
                const float u = (across - x) / width;
                const float peaks = 1 - 0.9F * std::abs(noise(u * 1.3F + 0.4F, 1.5F, seed)) -
                                    0.22F * std::abs(noise(u * 3.4F, 2.5F, seed));
                return (1 - std::pow(std::abs(u), 2.4F)) * peaks;
            };
            if (std::abs(p.x - x) > width) {
                continue;
            }
            const float top = m_horizon - height * outline(p.x);
            // Planes that meet in sharp edges, lit from the right.
            const float down = (p.y - top) / height;
            const float plane = p.x + 0.16F * height * down * (noise(p.x * 16, down * 2, seed));
            // The slope of the outline stands in for the direction a plane faces. Where it falls
            // to the right the value is negative and the ice is lit; a level spot gets about 0.44
            // before the grain is added.
            const float rise = (outline(plane + 0.012F) - outline(plane)) * 6 +
                               0.45F * fbm(plane * 13 + down, down * 2.5F, 3, seed + 2);
            const float lit = smoothstep(0.3F, -0.35F, rise);
            Colour ice = mix(hex(0x5E9AC6), hex(0xFFF8EE), lit);
            ice = mix(ice, hex(0x36A8BE), 0.7F * std::exp((p.y - m_horizon) * 60));
            ice = mix(ice, m_scene.sky.colours.at(0.9F), height < 0.1F ? 0.45F : 0);
            colour = mix(colour, ice, inside(top - p.y, m_pixel * 1.5F));
        }
        return colour;
    }

    Colour beach(Point p, Colour colour) const
    {
        const float bend = 0.05F * std::sin(p.x * 4 + 1) + 0.012F * noise(p.x * 9, 0, m_scene.seed);
        // Positive on the sand, negative in the water. The tint, the foam and the sand are all
        // measured from this bent line, so they follow the same curve.
        const float inland = p.y - m_scene.beach - bend;
        // Light sand shows through shallow water.
        colour = mix(colour, hex(0x9CE8D8), 0.75F * smoothstep(-0.24F, 0, inland));
        const float lace = 0.012F * fbm(p.x * 22, p.y * 30, 4, m_scene.seed + 3);
        // Three lines of foam, the last on the water's edge itself. The sand below is shifted by
        // the same `lace`, so that foam and sand keep together.
        for (const float wave : {-0.075F, -0.028F, 0.0F}) {
            const float distance = std::abs(inland - wave + lace) - 0.004F + wave * 0.02F;
            colour = mix(colour, hex(0xFFFFFF), 0.85F * inside(distance, 0.006F));
        }
        const float sand = smoothstep(-0.004F, 0.006F, inland + lace);
        const float grain = 1 + 0.16F * fbm(p.x * 30, p.y * 60, 4, 7);
        const Colour dry = mix(hex(0xD8B880), hex(0xFBE6BC), smoothstep(0, 0.07F, inland));
        return mix(colour, dry * grain, sand);
    }

    // `distance` is in units of the sheet, because the soft edge is measured in its pixels.
    // Distances in figure coordinates must first be multiplied by the scene's size, or the edges
    // come out too sharp.
    void add(Colour &colour, float distance, Colour paint) const
    {
        colour = mix(colour, paint, inside(distance, m_pixel * 1.5F));
    }

    Colour figures(Point p, Colour colour) const
    {
        const Colour dark = hex(m_scene.dark);
        const Point local = relative(p, m_scene.place, m_scene.size);
        const float scaled = m_scene.size;
        if (m_scene.subject == Subject::sailor) {
            if (local.y > 0) {
                // The reflection is the ship upside down, pushed sideways by the swell: a point
                // 0.5 below the waterline asks for the ship at 0.55 above it. It is painted first,
                // so that the hull, which dips 0.03 below the waterline, covers it.
                const Point mirrored{local.x + 0.05F * swell(p), -local.y * 1.1F};
                const float shadow = std::min(boat(mirrored), sails(mirrored)) * scaled;
                colour = mix(colour, dark, 0.45F * inside(shadow, 0.012F) * smoothstep(1.2F, 0.1F, local.y));
            }
            const Colour cloth = mix(dark, hex(m_scene.sky.lightColour), 0.28F + 0.25F * clamp01(-local.y));
            add(colour, sails(local) * scaled, cloth);
            add(colour, boat(local) * scaled, dark);
        }
        if (m_scene.subject == Subject::lighthouse) {
            colour = lighthouse(p, local, colour);
        }
        if (m_scene.subject == Subject::palms) {
            colour = island(p, local, colour);
        }
        // The seed scatters the birds between -0.3 and 0.3 across and from 0.14 to 0.34 down.
        // Their paint takes a fifth of what lies behind, so they look farther off than the other
        // figures.
        for (int i = 0; i < m_scene.birds; ++i) {
            const Point middle{-0.3F + 0.6F * random(i, 1, m_scene.seed),
                               0.14F + 0.2F * random(i, 2, m_scene.seed)};
            add(colour, bird(p, middle, 0.028F + 0.03F * random(i, 3, m_scene.seed)),
                mix(dark, colour, 0.2F));
        }
        return colour;
    }

    static float boat(Point p)
    {
        const float hull = polygon(p, {{-0.42F, -0.1F}, {0.46F, -0.1F}, {0.3F, 0.03F}, {-0.32F, 0.03F}});
        return std::min(hull, line(p, {0, -0.1F}, {0, -1.02F}, 0.016F));
    }

    static float sails(Point p)
    {
        // Almost nothing at the waterline and at the masthead, 0.06 halfway up. Added for one sail
        // and subtracted for the other, it pushes both away from the mast.
        const float belly = 0.06F * std::sin(clamp01(-p.y) * 3.1F);
        const float main = polygon({p.x + belly, p.y}, {{-0.03F, -1}, {-0.03F, -0.16F}, {-0.4F, -0.16F}});
        const float jib = polygon({p.x - belly, p.y}, {{0.035F, -0.92F}, {0.42F, -0.14F}, {0.035F, -0.14F}});
        return std::min(main, jib);
    }

    Colour lighthouse(Point p, Point local, Colour colour) const
    {
        const Point lamp{0, -0.9F};
        // Two beams, fading with the distance.
        const float dx = local.x - lamp.x;
        const float dy = local.y - lamp.y;
        const float away = std::hypot(dx, dy);
        // A bell curve across a slightly tilted line through the lamp. Its width grows from 0.025
        // at the lamp to 0.115 one unit away; as that distance is absolute, the one formula gives
        // a beam to each side.
        const float beam = std::exp(-std::pow((dy + 0.1F * dx) / (0.025F + 0.09F * std::abs(dx)), 2.0F));
        colour += hex(0xFFE7A8) * (0.5F * beam * std::exp(-away * 0.9F) + 0.8F * std::exp(-away * 14));
        // Positive inside the rock, the reverse of the other distances, hence the minus sign in
        // `foot`. Before the noise, the top stands 0.13 above the waterline at x = 0.08 and slopes
        // down to it about 0.43 to either side.
        const float rocks = local.y + 0.13F * (1 - 2.3F * std::abs(local.x - 0.08F)) +
                            0.09F * fbm(local.x * 7, 0.5F, 4, m_scene.seed);
        const Colour rock = hex(m_scene.dark) * (1 + 0.7F * fbm(local.x * 9, local.y * 12, 3, 3));
        const float tower = polygon(local, {{-0.05F, -0.83F}, {0.05F, -0.83F}, {0.085F, 0}, {-0.085F, 0}});
        const float round = clamp01(0.5F - local.x * 6);
        // fmod takes the sign of its first argument, so the added 10 keeps the stripes regular
        // below the waterline too. Each is 0.16 high.
        const bool isBand = std::fmod(-local.y + 10, 0.32F) < 0.16F;
        add(colour, tower * m_scene.size,
            mix(hex(0x0E1830), isBand ? hex(0x9C4048) : hex(0xB8C4D4), 0.2F + 0.6F * round));
        add(colour,
            polygon(local, {{-0.075F, -0.86F}, {0.075F, -0.86F}, {0.075F, -0.83F}, {-0.075F, -0.83F}}) *
                m_scene.size,
            hex(0x0A1224));
        add(colour,
            polygon(local, {{-0.04F, -0.94F}, {0.04F, -0.94F}, {0.04F, -0.86F}, {-0.04F, -0.86F}}) *
                m_scene.size,
            hex(0xFFF0BE) * 1.3F);
        add(colour, polygon(local, {{0, -1.02F}, {0.06F, -0.94F}, {-0.06F, -0.94F}}) * m_scene.size,
            hex(0x0A1224));
        // The rock is painted last to cover the foot of the tower. From 0.02 below the scene's
        // place downwards, the distance of 1 leaves the water as it is.
        const float foot = p.y < m_scene.place.y + 0.02F ? -rocks * m_scene.size : 1;
        add(colour, foot, rock);
        return colour;
    }

    Colour island(Point p, Point local, Colour colour) const
    {
        const float ground =
            0.14F * (1 - std::pow(std::abs(local.x) / 1.4F, 2.0F)) + 0.05F * noise(local.x * 4, 1, 2);
        const float top = -ground;
        if (p.y < m_horizon + 0.014F) {
            // The larger of two distances is negative only where both are, which cuts out the
            // strip between top and bottom. The dark growth starts 0.03 lower and leaves a rim of
            // sand.
            add(colour, std::max(top - local.y, local.y - 0.07F) * m_scene.size, hex(0xF2DCA8));
            add(colour, std::max(top + 0.03F - local.y, local.y - 0.02F) * m_scene.size, hex(m_scene.dark));
        }
        struct Palm {
            float x, height, lean;
        };
        for (const auto &[x, height, lean] :
             {Palm{-0.45F, 0.75F, -0.2F}, Palm{0.1F, 1.05F, 0.22F}, Palm{0.5F, 0.65F, 0.25F}}) {
            // Runs from 0 at the root to 1 at the crown. Its square bends the trunk more and more
            // on the way up, and at 1 the bend is exactly `lean`, so the crown has to sit at x +
            // lean.
            const float up = clamp01((-local.y - 0.05F) / height);
            const float trunk = std::abs(local.x - x - lean * up * up) - 0.022F + 0.008F * up;
            if (local.y < -0.05F && -local.y < height + 0.05F) {
                add(colour, trunk * m_scene.size, hex(0x6A4C34));
            }
            const Point crown{x + lean, -height - 0.05F};
            for (int leaf = 0; leaf < 7; ++leaf) {
                // Seven leaves fan out from -2.88 to -0.12; these negative angles point upwards
                // because y grows downwards.
                const float angle = -2.9F + 0.46F * static_cast<float>(leaf) + 0.02F;
                const float along =
                    (local.x - crown.x) * std::cos(angle) + (local.y - crown.y) * std::sin(angle);
                const float beside =
                    -(local.x - crown.x) * std::sin(angle) + (local.y - crown.y) * std::cos(angle);
                // For leaves on the left the cosine is negative, but so is the downward part of
                // their sideways axis. The two signs cancel, and leaves on both sides hang down.
                const float droop = 0.9F * along * along * std::cos(angle);
                if (along > 0 && along < 0.42F) {
                    add(colour, (std::abs(beside - droop) - 0.05F * std::sin(along * 7.4F)) * m_scene.size,
                        mix(hex(m_scene.dark), hex(0x5FA848), 0.15F * static_cast<float>(leaf % 4)));
                }
            }
        }
        return colour;
    }

    const Scene &m_scene;
    float m_pixel;
    Layers m_layers;
    float m_horizon;
};

} // namespace

// `variant` must be from 0 to 7, as it indexes the eight scenes directly. The painter copies what
// it needs from the canvas, which need not outlive this call.
Painter sea(int variant, const Canvas &canvas)
{
    return SeaPainter(scenes()[static_cast<size_t>(variant)], canvas);
}

} // namespace tindrel::drawings
