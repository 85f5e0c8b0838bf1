/*
 * Paints one of eight night scenes as a function from a point on the sheet to a colour. nightSky
 * picks a Scene from a fixed list and wraps it in a NightPainter, whose call operator first turns
 * points in a lake into points above the shore. scenery then builds the colour from back to front:
 * sky, far wonder, near wonder, hills, land, and last the tree or the tent. Each step takes the
 * colour so far and mixes over it or adds light to it, so the order decides what covers what. y
 * grows downward, and negative distances lie inside a shape.
 */
#include "drawings.h"
#include "ridge.h"
#include "shapes.h"
#include "sky.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace tindrel::drawings
{

namespace
{

constexpr float fullTurn = 2 * std::numbers::pi_v<float>;

// What the scene shows. planet is handled twice, as a nebula far away and as the globe in front of
// it.
enum class Wonder { milkyWay, aurora, trails, moon, planet, meteors, galaxy, crescent };

struct Scene {
    Wonder wonder;
    Sky sky;
    uint32_t glowA; // the colours of its light
    uint32_t glowB;
    // The same ridge also yields the hills behind it, so a top of 2 puts both out of sight.
    RidgeShape land; // in front; not there when its top lies below the sheet
    uint32_t landColour = 0x05080F;
    // Height of the firs on the land; those on the hills are half as tall. 0 leaves both ridges
    // bare.
    float firs = 0;
    float lake = 0; // where water begins; 0: none
    // Shapes the firs, ripples, aurora and lunar seas; the sky has a seed of its own.
    int seed = 1;
};

// Built on the first call and kept until the program ends, so painters may hold references into
// it. The position in the list, not the Wonder, is what a variant number selects.
const std::vector<Scene> &scenes()
{
    static const std::vector<Scene> list{
        {.wonder = Wonder::milkyWay,
         .sky = {.colours = {{0, 0x070A20}, {0.6F, 0x14264E}, {1, 0x3C6C8C}},
                 .horizon = 0.82F,
                 .light = {0.1F, 0.95F},
                 .lightColour = 0xF0A070,
                 .disc = 0,
                 .glow = 0.5F,
                 .clouds = 0,
                 .stars = 1,
                 .seed = 5},
         .glowA = 0xC8B8F0,
         .glowB = 0xF0A884,
         .land = {0.84F, 0.07F, 0.5F, 0.75F, 6},
         .firs = 0.09F,
         .seed = 3},
        {.wonder = Wonder::aurora,
         .sky = {.colours = {{0, 0x050A1C}, {0.6F, 0x0C2A3C}, {1, 0x1C5C5C}},
                 .horizon = 0.66F,
                 .light = {0, 0.9F},
                 .lightColour = 0x60E0A0,
                 .disc = 0,
                 .glow = 0.2F,
                 .clouds = 0,
                 .stars = 0.7F,
                 .seed = 14},
         .glowA = 0x4CF0A0,
         .glowB = 0x9C5CE8,
         .land = {0.655F, 0.075F, 0.4F, 0.9F, 17},
         .landColour = 0x0A1A28,
         .firs = 0.04F,
         .lake = 0.685F,
         .seed = 8},
        {.wonder = Wonder::trails,
         .sky = {.colours = {{0, 0x0A0E2C}, {0.55F, 0x1C3468}, {0.85F, 0x8C6C8C}, {1, 0xF0A878}},
                 .horizon = 0.86F,
                 .light = {0.1F, 0.95F},
                 .lightColour = 0xF8B47C,
                 .disc = 0,
                 .glow = 0.35F,
                 .clouds = 0,
                 .seed = 2},
         .glowA = 0xDCE8FF,
         .glowB = 0xFFD8A8,
         .land = {0.87F, 0.03F, 0.7F, 0.1F, 31},
         .landColour = 0x0A0A18,
         .seed = 21},
        {.wonder = Wonder::moon,
         .sky = {.colours = {{0, 0x0C1430}, {0.6F, 0x2C3C6C}, {1, 0x8C7C9C}},
                 .horizon = 0.8F,
                 .light = {0.03F, 0.42F},
                 .lightColour = 0xFFE8C4,
                 .disc = 0,
                 .glow = 0.45F,
                 .clouds = 0.5F,
                 .cloudLight = 0xB8A4B4,
                 .cloudShade = 0x2C3860,
                 .stars = 0.5F,
                 .seed = 36},
         .glowA = 0xFFF2D8,
         .glowB = 0xB8A48C,
         .land = {0.86F, 0.06F, 0.45F, 0.3F, 12},
         .landColour = 0x080C1C,
         .firs = 0.12F,
         .seed = 5},
        {.wonder = Wonder::planet,
         .sky = {.colours = {{0, 0x060418}, {0.5F, 0x140C34}, {1, 0x0A1030}},
                 .horizon = 1.4F,
                 .light = {-0.7F, -0.3F},
                 .lightColour = 0xFFFFFF,
                 .disc = 0,
                 .glow = 0,
                 .clouds = 0,
                 .stars = 0.9F,
                 .seed = 9},
         .glowA = 0xE85C9C,
         .glowB = 0x2CA8C8,
         .land = {2, 0, 1, 0, 1},
         .seed = 13},
        {.wonder = Wonder::meteors,
         .sky = {.colours = {{0, 0x0A1440}, {0.5F, 0x24408C}, {0.85F, 0x6C84BC}, {1, 0xE0A8A0}},
                 .horizon = 0.8F,
                 .light = {-0.2F, 0.9F},
                 .lightColour = 0xF8B49C,
                 .disc = 0,
                 .glow = 0.35F,
                 .clouds = 0.2F,
                 .cloudLight = 0x9CA8D0,
                 .cloudShade = 0x304888,
                 .stars = 0.8F,
                 .seed = 50},
         .glowA = 0xFFFFFF,
         .glowB = 0xFFB45C,
         .land = {0.86F, 0.045F, 0.6F, 0.1F, 4},
         .landColour = 0x0C1434,
         .firs = 0.07F,
         .seed = 27},
        {.wonder = Wonder::galaxy,
         .sky = {.colours = {{0, 0x04040F}, {0.5F, 0x0A0A24}, {1, 0x060618}},
                 .horizon = 1.4F,
                 .light = {0.02F, 0.48F},
                 .lightColour = 0x7C8CE0,
                 .disc = 0,
                 .glow = 0.1F,
                 .clouds = 0,
                 .stars = 0.8F,
                 .seed = 61},
         .glowA = 0x8CB4FF,
         .glowB = 0xF078B0,
         .land = {2, 0, 1, 0, 1},
         .seed = 33},
        {.wonder = Wonder::crescent,
         .sky = {.colours = {{0, 0x14245C}, {0.4F, 0x4C5CA0}, {0.75F, 0xD88CA4}, {1, 0xFFC898}},
                 .horizon = 0.78F,
                 .light = {0.1F, 0.84F},
                 .lightColour = 0xFFD0A0,
                 .disc = 0,
                 .glow = 0.5F,
                 .clouds = 0.42F,
                 .cloudLight = 0xF0A0A8,
                 .cloudShade = 0x5C5C9C,
                 .stars = 0.5F,
                 .seed = 73},
         .glowA = 0xFFF6E0,
         .glowB = 0xFFF6E0,
         .land = {0.84F, 0.07F, 0.75F, 0, 45},
         .landColour = 0x2C1838,
         .seed = 39},
    };
    return list;
}

class NightPainter
{
public:
    // The hills are derived from the land: 0.06 higher, narrower in their waves, and with another
    // seed so that the outlines differ. A land top of 0.84 and width of 0.5 give hills at 0.78
    // with 0.35.
    NightPainter(const Scene &scene, const Canvas &canvas)
        : m_scene(scene)
        , m_pixel(canvas.pixel)
        , m_layers(canvas.layers)
        , m_land(scene.land, canvas)
        , m_hills({scene.land.top - 0.06F, scene.land.height, scene.land.width * 0.7F, scene.land.ruggedness,
                   scene.land.seed + 5},
                  canvas)
    {
    }

    Colour operator()(Point p) const
    {
        // Water shows the scenery above the shore, squeezed by 1.5: with the shore at 0.685, a
        // calm point at 0.785 shows what lies at 0.535.
        if (m_scene.lake > 0 && p.y > m_scene.lake) {
            const float below = p.y - m_scene.lake;
            // Dividing by the depth widens the ripples towards the viewer, and the logarithm packs
            // them tightly at the shore. The small addends keep both finite where the depth nears
            // 0.
            const float ripple = fbm(p.x / (below + 0.1F), 9 * std::log(below + 0.03F), 4, m_scene.seed);
            // Both shifts grow with the depth, so the reflection joins the shore without a jump.
            const Point mirrored{p.x + 0.02F * ripple * below,
                                 m_scene.lake - below * 1.5F - 0.08F * ripple * below};
            return scenery(mirrored, true) * (0.85F + 0.4F * ripple) * (1 - 0.9F * below);
        }
        return scenery(p, false);
    }

private:
    Colour scenery(Point p, bool isMirrored) const
    {
        // A supplied background replaces the sky and the far wonder, and neither is computed then.
        // Without a foreground the picture ends here.
        Colour colour =
            m_layers.background ? *m_layers.background : farWonder(p, m_scene.sky.at(p, isMirrored));
        if (!m_layers.hasForeground) {
            return colour;
        }
        // Before the ridges, so that they hide whatever part of it hangs low.
        colour = nearWonder(p, colour);
        const Colour dark = hex(m_scene.landColour);
        // The hills take 40 percent of a low sky colour, which sets them back behind the darker
        // land.
        const Colour air = m_scene.sky.colours.at(0.72F);
        colour = mix(colour, mix(dark, air, 0.4F) * (1 + 0.3F * fbm(p.x * 12, p.y * 24, 3, 2)),
                     row(p, m_hills, 0.5F));
        colour = mix(colour, dark, row(p, m_land, 1));
        // Tree and tent stand on the land, so they have to come after it.
        return m_scene.wonder == Wonder::trails    ? tree(p, colour)
               : m_scene.wonder == Wonder::meteors ? tent(p, colour)
                                                   : colour;
    }

    // Share of the pixel covered by a ridge and its firs. size scales the firs and also changes
    // their seed: 4 is added for the hills at 0.5, 8 for the land at 1.
    float row(Point p, const Ridge &ridge, float size) const
    {
        float distance = ridge.at(p.x) - p.y;
        // Firs are only measured near the ridge line. Further down the land covers the point
        // anyway, and further up no tree is expected to reach it.
        if (m_scene.firs > 0 && distance < m_scene.firs * 1.7F && distance > -0.01F) {
            const Firs firs{m_scene.firs * size, 0.015F * size, m_scene.seed + static_cast<int>(size * 8)};
            // The smaller distance joins the two shapes into one outline.
            distance = std::min(distance, firs.distance(p, ridge));
        }
        return inside(distance, m_pixel * 1.5F);
    }

    // The part that a supplied background can stand in for. Galaxy and crescent get the bare sky
    // here, since nearWonder draws them.
    Colour farWonder(Point p, Colour sky) const
    {
        switch (m_scene.wonder) {
        case Wonder::milkyWay:
            return milkyWay(p, sky);
        case Wonder::aurora:
            return aurora(p, sky);
        case Wonder::trails:
            return trails(p, sky);
        case Wonder::moon:
            return moon(p, sky);
        case Wonder::planet:
            return nebula(p, sky);
        case Wonder::meteors:
            return meteors(p, sky);
        default:
            return sky;
        }
    }

    // These are painted even over a supplied background, unlike those in farWonder.
    Colour nearWonder(Point p, Colour colour) const
    {
        switch (m_scene.wonder) {
        case Wonder::planet:
            return planet(p, colour);
        case Wonder::galaxy:
            return galaxy(p, colour);
        case Wonder::crescent:
            return crescent(p, colour);
        default:
            return colour;
        }
    }

    // Clouds of gas between the stars: 0 … 1.
    float gas(Point p, float scale, int seed) const
    {
        const float x = p.x * scale;
        const float y = p.y * scale;
        // Noise shifts the place where the second noise is read, which pulls the clouds into
        // wisps. The seeds lie 20 apart so that the octaves of the two share none.
        const float bend = fbm(x, y, 4, seed + 20);
        // The sum is stretched and cut: noise above about 0.56 gives full gas, below -0.56 none.
        return clamp01(0.5F + 0.9F * fbm(x + 1.6F * bend, y - 1.2F * bend, 6, seed));
    }

    // Specks of light on a grid of 340 cells per unit. amount raises both their number and their
    // brightness: at 1 about 9 percent of the cells are lit, at 0 none, because random stays below
    // 1.
    static Colour dust(Point p, float amount, int seed)
    {
        const int x = static_cast<int>(std::floor(p.x * 340));
        const int y = static_cast<int>(std::floor(p.y * 340));
        const float grain = random(x, y, seed);
        return hex(0xF0F0FF) * (grain > 1 - 0.09F * amount ? 0.55F * amount * random(x, y, seed + 1) : 0);
    }

    Colour milkyWay(Point p, Colour colour) const
    {
        // Axes turned to the band, which climbs from lower left to upper right: along runs with
        // it, aside across it. The noise in aside makes it wander.
        const float along = (p.x - 0.05F) * 0.62F - (p.y - 0.45F) * 0.78F;
        const float aside = (p.x - 0.05F) * 0.78F + (p.y - 0.45F) * 0.62F + 0.05F * noise(along * 4, 0, 3);
        const float band = std::exp(-aside * aside * 55);
        // Much narrower than the band: at 0.1 aside the band keeps 58 percent of its light, this
        // core only 7. It is brightest a little to the lower left of the middle.
        const float core =
            std::exp(-aside * aside * 260) * (0.6F + 0.4F * std::exp(-std::pow(along + 0.15F, 2.0F) * 12));
        const float lanes =
            smoothstep(0.42F, 0.75F, gas({p.x + 1.3F, p.y}, 4.5F, 7)) * std::exp(-aside * aside * 170);
        const float cloud = gas(p, 5, 31);
        colour += hex(m_scene.glowA) * (0.5F * band * (0.25F + cloud * cloud));
        colour += hex(m_scene.glowB) * (0.75F * core * cloud);
        // The lanes must come after the glow, for they darken it together with the sky. The dust
        // follows them and is thinned by its amount instead.
        colour *= 1 - 0.72F * lanes;
        return colour + dust(p, band * (1 - 0.8F * lanes), 3);
    }

    Colour aurora(Point p, Colour colour) const
    {
        // Each further curtain hangs higher, is weaker and fades faster: strengths 0.85, 0.63 and
        // 0.41.
        for (int i = 0; i < 3; ++i) {
            const auto order = static_cast<float>(i);
            // A curtain: its hem winds across the sky, rays rise from it.
            const float hem = 0.44F - 0.1F * order + 0.1F * std::sin(p.x * (3.2F + order) + 1.7F * order) +
                              0.07F * noise(p.x * 2.6F, order, m_scene.seed);
            const float up = hem - p.y;
            // The noise changes quickly in x and hardly in y, so it stretches into upright rays.
            const float rays =
                0.55F + 0.75F * fbm(p.x * 13 + 0.6F * up, 0.5F * up + order, 4, m_scene.seed + i);
            // Nothing shines below the hem; above it the light rises within 0.03 and then dies
            // away.
            const float light = up > 0 ? std::exp(-up * (6.5F + 2 * order)) * smoothstep(0, 0.03F, up) : 0;
            // The noise can push rays below 0, which would take light from the sky, so it is cut
            // there.
            const float strength = (0.85F - 0.22F * order) * std::max(rays, 0.0F) * light;
            colour += mix(hex(m_scene.glowA), hex(m_scene.glowB), smoothstep(0.08F, 0.34F, up)) * strength;
        }
        return colour;
    }

    // Circles of star trails around (-0.08, 0.36). The distance picks a ring, and the ring number
    // seeds three arcs on it, so a point only has to look at its own ring.
    Colour trails(Point p, Colour colour) const
    {
        const float dx = p.x + 0.08F;
        const float dy = p.y - 0.36F;
        const float away = std::hypot(dx, dy);
        const float angle = std::atan2(dy, dx) / fullTurn + 0.5F;
        constexpr float gap = 0.0062F;
        const int ring = static_cast<int>(std::floor(away / gap));
        // Distance from the middle of the ring. At 0.1 from the centre the ring is 16 and this is
        // 0.0023, outside the line of 0.0008.
        const float aside = std::abs(away / gap - static_cast<float>(ring) - 0.5F) * gap;
        for (int star = 0; star < 3; ++star) {
            const float start = random(ring, star, 4);
            // How far the point lies past the start of the arc, in turns. Adding 1 carries arcs
            // over the seam: start 0.95 and angle 0.05 give 0.1, which is lit.
            const float behind = angle - start + (angle < start ? 1.0F : 0.0F);
            constexpr float length = 0.16F;
            if (behind < length) {
                // The power leaves most stars faint and a few bright.
                const float bright = std::pow(random(ring, star, 5), 2.5F);
                // The arc grows in over its first third and ends sharply in the last 3 percent.
                const float light =
                    smoothstep(0, 0.35F, behind / length) * smoothstep(1, 0.97F, behind / length);
                colour += mix(hex(m_scene.glowA), hex(m_scene.glowB), random(ring, star, 6)) *
                          ((0.16F + 0.8F * bright) * light * inside(aside - 0.0008F, m_pixel * 1.3F) *
                           smoothstep(0.86F, 0.5F, p.y));
            }
        }
        return colour;
    }

    Colour tree(Point p, Colour colour) const
    {
        const Colour dark = hex(m_scene.landColour);
        const Point foot{0.17F, m_land.at(0.17F) + 0.01F};
        // From here lengths are in units of 0.36 with the foot at 0 and the crown at negative y.
        // Distances are multiplied by 0.36 again before their edge is softened.
        const Point local = relative(p, foot, 0.36F);
        // An umbrella of flat clumps on a few bent boughs.
        struct Clump {
            Point middle;
            float width;
        };
        // The trunk sways with a sine and flares at the root: its half width is 0.07 at the foot
        // and about 0.027 at 0.2 above it.
        float wood =
            std::abs(local.x - 0.04F * std::sin(local.y * 5)) - 0.02F - 0.05F * std::exp(local.y * 10);
        // The larger distance cuts the trunk off at the ground and at 0.42. Without it the flare
        // would swell without end below the foot.
        wood = std::max(wood, std::max(local.y, -0.42F - local.y));
        float leaves = 1;
        for (const auto &[middle, width] :
             {Clump{{-0.36F, -0.62F}, 0.2F}, Clump{{-0.15F, -0.76F}, 0.24F}, Clump{{0.13F, -0.81F}, 0.26F},
              Clump{{0.37F, -0.69F}, 0.22F}, Clump{{0.52F, -0.56F}, 0.13F}, Clump{{0.03F, -0.63F}, 0.17F}}) {
            const Point fork{-0.04F, -0.38F};
            // Each bough is two straight pieces meeting at a point that sags by 0.06. For the
            // first clump that point is (-0.162, -0.452).
            const Point bend{0.45F * middle.x, 0.45F * fork.y + 0.55F * middle.y + 0.06F};
            wood = std::min({wood, line(local, fork, bend, 0.03F), line(local, bend, middle, 0.018F)});
            const float dx = (local.x - middle.x) / width;
            // Clumps are about twice as high above their middle as below it, which gives the flat
            // undersides.
            const float dy = (local.y - middle.y) / (width * (local.y < middle.y ? 0.42F : 0.2F));
            leaves = std::min(leaves, (std::hypot(dx, dy) - 1) * width * 0.4F);
        }
        leaves += 0.035F * fbm(local.x * 22, local.y * 30, 4, 8);
        const float gaps = 0.3F - fbm(local.x * 12, local.y * 22, 3, 12);
        // Where the noise exceeds 0.3 this turns positive and cuts a hole for the sky. It touches
        // the leaves only, as the wood joins them afterwards.
        leaves = std::max(leaves, -gaps * 0.1F);
        return mix(colour, dark, inside(std::min(wood, leaves) * 0.36F, m_pixel * 1.5F));
    }

    // A lit ball with dark seas, as the moon shows them.
    Colour moonFace(Point local, float distance) const
    {
        // Height of the ball towards the viewer. Points just outside the disc still reach this
        // through the soft edge, and without the limit their root would not be a number.
        const float bulge = std::sqrt(std::max(0.0F, 1 - local.x * local.x - local.y * local.y));
        const float seas = smoothstep(
            -0.12F, 0.3F, fbm(local.x * 1.25F + 1.7F, local.y * 1.25F + 0.4F, 5, m_scene.seed + 1));
        float craters = 0;
        for (int i = 0; i < 26; ++i) {
            const Point middle{1.7F * random(i, 0, 9) - 0.85F, 1.7F * random(i, 1, 9) - 0.85F};
            // The cube keeps most craters near the smallest radius, 0.025, with few close to
            // 0.125.
            const float radius = 0.025F + 0.1F * std::pow(random(i, 2, 9), 3.0F);
            const float edge = std::hypot(local.x - middle.x, local.y - middle.y) / radius;
            // A dip of 0.2 in the middle rises to 0 at the edge, then a rim of 0.15 fades out by
            // 1.3 radii. Overlapping craters add up.
            craters +=
                edge < 1.3F ? (edge < 1 ? -0.4F * (1 - edge * edge) : 0.3F * (1.3F - edge) / 0.3F) * 0.5F : 0;
        }
        const float grain = 0.14F * fbm(local.x * 7, local.y * 7, 4, 4);
        const Colour face = mix(hex(m_scene.glowA), hex(m_scene.glowB), clamp01(0.9F * seas));
        return face * ((0.72F + 0.3F * bulge) * (1 + grain + 0.55F * craters)) * (distance < 0 ? 1.05F : 1);
    }

    // The moon sits where the sky has its light, so the sky's glow surrounds it. Veil and birds
    // follow in that order, to pass in front.
    Colour moon(Point p, Colour colour) const
    {
        constexpr float radius = 0.235F;
        const Point local = relative(p, m_scene.sky.light, radius);
        const float distance = (std::hypot(local.x, local.y) - 1) * radius;
        colour = mix(colour, moonFace(local, distance), inside(distance, m_pixel * 1.5F));
        // Thin clouds pass before it.
        const float veil =
            smoothstep(0.08F, 0.5F, fbm(p.x * 2.2F, p.y * 13, 5, 71)) * smoothstep(0.34F, 0.6F, p.y);
        // Clouds are palest over the disc, where the distance counts as 0, and dim away from it:
        // 0.2 off the edge 37 percent of the pale colour is left.
        colour = mix(colour, mix(hex(0x4C5480), hex(0xD8BCB4), std::exp(-std::max(distance, 0.0F) * 5)),
                     0.62F * veil);
        for (int i = 0; i < 7; ++i) {
            const Point middle{-0.15F + 0.046F * static_cast<float>(i), 0.33F + 0.13F * random(i, 2, 8)};
            colour = mix(colour, hex(0x14183C),
                         inside(bird(p, middle, 0.03F + 0.02F * random(i, 3, 8)), m_pixel * 1.5F));
        }
        return colour;
    }

    // The ring goes around the globe, so it is painted in halves: the far half, then the globe,
    // then the near half. The sign of turned.y decides, and a point gets exactly one of the two.
    Colour planet(Point p, Colour colour) const
    {
        constexpr float radius = 0.2F;
        const Point local = relative(p, {0.03F, 0.5F}, radius);
        const float away = std::hypot(local.x, local.y);
        // Its axis leans: across the ring's plane, and along the axis.
        const Point turned{local.x * 0.94F + local.y * 0.34F, local.y * 0.94F - local.x * 0.34F};
        const auto ring = ringOf(turned);
        if (turned.y < 0) { // the far half
            // Light comes from the upper left, so the globe's shadow falls on the far ring to the
            // right.
            const bool isShaded = turned.x > 0.1F && away < 2 && std::abs(turned.y) < 0.55F;
            colour = mix(colour, ring.colour * (isShaded ? 0.45F : 0.9F), 0.9F * ring.cover);
        }
        colour += hex(0xF8B8A0) * (0.2F * std::exp(-std::max(away - 1, 0.0F) * 9));
        const float depth = std::sqrt(std::max(0.0F, 1 - away * away));
        // Light on the ball from the upper left and the front, 0.75 at the middle. It uses local
        // and not turned, so that the leaning axis does not turn the light with it.
        const float lit = clamp01(0.18F + 0.95F * (-0.62F * local.x - 0.5F * local.y + 0.6F * depth));
        colour = mix(colour, globe(turned) * lit, inside((away - 1) * radius, m_pixel * 1.5F));
        if (turned.y >= 0) {
            colour = mix(colour, ring.colour, 0.92F * ring.cover);
        }
        return moonlet(p, colour);
    }

    Colour nebula(Point p, Colour colour) const
    {
        // Two clouds from distant places in the noise. The high powers let only dense gas glow,
        // half density giving a ninth, and their product lights the places where both are dense.
        const float warm = gas(p, 2.2F, 5);
        const float cold = gas({p.x + 4, p.y}, 2.6F, 9);
        colour += hex(m_scene.glowA) * (0.75F * std::pow(warm, 3.2F));
        colour += hex(m_scene.glowB) * (0.75F * std::pow(cold, 3.2F));
        colour += hex(0xFFD8B0) * (1.8F * std::pow(warm * cold, 4.0F));
        return colour + dust(p, warm * cold * 1.5F, 5);
    }

    // Colour of the ring at a point and how much of what lies behind it is hidden, 0 … 1.
    struct Ring {
        Colour colour;
        float cover;
    };

    static Ring ringOf(Point p)
    {
        // Dividing y by 0.3 tips the circle away from the viewer: a point 0.6 below the centre
        // counts as 2 radii out. Bands and gap depend on this alone, so they follow the ellipse.
        const float away = std::hypot(p.x, p.y / 0.3F);
        const float bands = 0.6F + 0.4F * noise(away * 17, 0, 3) + 0.25F * noise(away * 47, 0, 4);
        const float gap = std::exp(-std::pow((away - 1.88F) / 0.035F, 2.0F));
        // The ring reaches from 1.32 to 2.3 planet radii, with a dark gap at 1.88 that keeps 15
        // percent of the cover.
        const float cover = smoothstep(1.32F, 1.36F, away) * smoothstep(2.3F, 2.24F, away);
        const Colour colour = mix(hex(0xF8DCB0), hex(0xC08CA8), smoothstep(1.4F, 2.3F, away));
        return {colour * (0.65F + 0.4F * bands), cover * clamp01(bands + 0.25F) * (1 - 0.85F * gap)};
    }

    // Bands of clouds, and the ring's shadow on them.
    static Colour globe(Point p)
    {
        const float storms = fbm(p.x * 1.5F + 2 * p.y, p.y * 7, 5, 14);
        // x is held fixed here, so the bands run straight around the globe and only the storms
        // bend them.
        const float band = clamp01(0.5F + 0.9F * noise(0.2F, p.y * 5 + 0.5F * storms, 6));
        const Colour clouds =
            mix(mix(hex(0xF4C898), hex(0xA85C6C), band), hex(0xFFF0D8), 0.5F * clamp01(storms * 1.6F));
        // The shadow is a soft curve at 0.17 below the middle that rises towards the sides, at
        // 0.14 for x = 0.5, and takes half the light.
        return clouds * (1 - 0.5F * std::exp(-std::pow((p.y - 0.17F + 0.12F * p.x * p.x) / 0.06F, 2.0F)));
    }

    Colour moonlet(Point p, Colour colour) const
    {
        constexpr float radius = 0.035F;
        const Point local = relative(p, {0.32F, 0.2F}, radius);
        // Lit from the same side as the planet. The far side goes to black and still hides the
        // stars behind it.
        const Colour face = hex(0xC8D8E8) * clamp01(0.3F - 0.8F * local.x - 0.5F * local.y);
        return mix(colour, face, inside(disc(local, {}, 1) * radius, m_pixel * 1.5F));
    }

    Colour meteors(Point p, Colour colour) const
    {
        colour += hex(0xA8B8F0) * (0.22F * std::pow(gas(p, 2, 3), 3.0F) * smoothstep(0.8F, 0.2F, p.y));
        for (int i = 0; i < 8; ++i) {
            const Point head{-0.42F + 0.9F * random(i, 0, 17), 0.12F + 0.4F * random(i, 1, 17)};
            const float length = 0.1F + 0.2F * random(i, 2, 17);
            const float dx = p.x - head.x;
            const float dy = p.y - head.y;
            // Axes of the trail: behind runs from the head to the upper right, aside across it.
            // The small negative allowance gives the head a blunt front.
            const float behind = 0.86F * dx - 0.51F * dy; // they fall to the lower left
            const float aside = std::abs(0.51F * dx + 0.86F * dy);
            if (behind > -0.01F && behind < length) {
                // Squared, so half way along the tail a quarter of the light is left. The same
                // value thins the line.
                const float fade = std::pow(1 - std::max(behind, 0.0F) / length, 2.0F);
                colour += hex(m_scene.glowA) * ((0.4F + 0.8F * random(i, 3, 17)) * fade *
                                                inside(aside - 0.0016F * fade, m_pixel * 1.5F));
                colour += hex(0xA8C8FF) * (0.2F * fade * std::exp(-aside * 170));
            }
        }
        return colour;
    }

    Colour tent(Point p, Colour colour) const
    {
        // Sunk 0.008 into the land, so that no gap shows under the cloth. Lengths below are in
        // units of 0.12.
        const Point foot{-0.13F, m_land.at(-0.13F) + 0.008F};
        const Point local = relative(p, foot, 0.12F);
        const float away = std::hypot(local.x, local.y + 0.3F);
        // Added before the cloth is painted, so the lamplight spills over land and sky around the
        // tent.
        colour += hex(m_scene.glowB) * (0.24F * std::exp(-away * 1.5F));
        const float cloth = polygon(local, {{0, -0.78F}, {0.62F, 0}, {-0.62F, 0}});
        const float light = 0.55F + 0.85F * std::exp(-std::hypot(local.x, local.y + 0.16F) * 3);
        // The seam starts at the top of the cloth and slants to 0.094 left of the middle at the
        // ground.
        const float seam = std::abs(local.x + 0.12F * (local.y + 0.78F)) - 0.012F;
        Colour paint = mix(hex(0xE8742C), hex(0xFFDC8C), clamp01(light - 0.6F)) * light;
        paint *= 1 - 0.45F * inside(seam, 0.03F);
        colour = mix(colour, paint, inside(cloth * 0.12F, m_pixel * 1.5F));
        // The poles run past the top of the cloth and cross there.
        const float poles = std::min(line(local, {0.05F, -0.86F}, {-0.64F, 0.02F}, 0.024F),
                                     line(local, {-0.05F, -0.86F}, {0.64F, 0.02F}, 0.024F));
        return mix(colour, hex(m_scene.landColour), inside(poles * 0.12F, m_pixel * 1.5F));
    }

    Colour galaxy(Point p, Colour colour) const
    {
        // Seen from the side: turned into its own plane first.
        const float dx = p.x - m_scene.sky.light.x;
        const float dy = p.y - m_scene.sky.light.y;
        // Turned by its lean and stretched by 1 / 0.52 across, so that the tilted disc becomes a
        // circle and away and angle are true in its plane.
        const float x = dx * 0.9F + dy * 0.43F;
        const float y = (dy * 0.9F - dx * 0.43F) / 0.52F;
        const float away = std::hypot(x, y);
        const float angle = std::atan2(y, x);
        // Constant along a spiral. angle jumps by a full turn at the left, so wind may only enter
        // a cosine times a whole number, or a seam would show.
        const float wind = angle - 3.3F * std::log(away + 0.03F);
        const float cloud = gas({x + 0.3F, y}, 7, 3);
        // Twice wind gives two arms, four times gives the fainter ones between. The gas shifts the
        // phase to fray their edges.
        const float arms = std::pow(0.5F + 0.5F * std::cos(2 * wind + 1.1F * (cloud - 0.5F)), 2.2F);
        const float faint = std::pow(0.5F + 0.5F * std::cos(4 * wind + 2 + 2 * (cloud - 0.5F)), 3.0F);
        const float fall = std::exp(-away * 5.2F) * smoothstep(0.62F, 0.3F, away);
        const float stars = (arms + 0.3F * faint) * fall * (0.35F + 1.3F * cloud);
        colour += hex(m_scene.glowA) * (1.5F * stars);
        const float nurseries = smoothstep(0.62F, 0.85F, gas({x, y + 2}, 15, 12)) * arms;
        colour += hex(m_scene.glowB) * (2.4F * nurseries * fall);
        // Dark lanes follow the arms at a shifted phase, thin through the high power and absent at
        // the centre.
        const float lane =
            std::pow(0.5F + 0.5F * std::cos(2 * wind - 0.95F), 9.0F) * smoothstep(0.05F, 0.16F, away);
        colour *= 1 - 0.62F * lane * cloud * smoothstep(0.55F, 0.2F, away);
        // The core comes after the lanes, so they do not darken it.
        colour += hex(0xFFDCA8) * (1.3F * std::exp(-away * 17) + 0.4F * std::exp(-away * 7));
        return colour + dust(p, 2.2F * stars, 8);
    }

    Colour crescent(Point p, Colour colour) const
    {
        const Point middle{-0.1F, 0.3F};
        constexpr float radius = 0.105F;
        const float whole = disc(p, middle, radius);
        // The shadow is slightly smaller and moved up to the right, which leaves a sickle at the
        // lower left, 0.055 at its thickest.
        const float shadow = disc(p, {middle.x + 0.044F, middle.y - 0.026F}, radius * 0.96F);
        colour += hex(m_scene.glowA) * (0.16F * std::exp(-std::abs(whole) * 16));
        // The unlit part stays just visible. It covers the whole disc, so the bright sickle must
        // follow it.
        colour = mix(colour, colour * 0.9F + hex(0x5C6CA8) * 0.08F, inside(whole, m_pixel * 1.5F));
        // The larger of one distance and the other negated keeps what is in the disc but outside
        // the shadow.
        colour = mix(colour, hex(m_scene.glowA) * 1.2F, inside(std::max(whole, -shadow), m_pixel * 1.5F));
        const Point star{0.13F, 0.245F};
        const float dx = std::abs(p.x - star.x);
        const float dy = std::abs(p.y - star.y);
        // Each product is one ray of the star, thin across and about sixteen times as long.
        const float rays =
            std::exp(-dx * 900) * std::exp(-dy * 55) + std::exp(-dy * 900) * std::exp(-dx * 55);
        return colour + hex(m_scene.glowA) * (1.4F * rays + 1.6F * std::exp(-(dx * dx + dy * dy) * 90000) +
                                              0.2F * std::exp(-std::hypot(dx, dy) * 50));
    }

    // Not a copy: the scene must outlive the painter, which the static list in scenes() ensures.
    const Scene &m_scene;
    // Size of a pixel on the sheet. Edges are softened over 1.3 or 1.5 of these.
    float m_pixel;
    Layers m_layers;
    Ridge m_land;
    Ridge m_hills;
};

} // namespace

// variant counts from 0 to 7 in the order of scenes(). The index is not checked, so callers must
// stay in that range.
Painter nightSky(int variant, const Canvas &canvas)
{
    return NightPainter(scenes()[static_cast<size_t>(variant)], canvas);
}

} // namespace tindrel::drawings
