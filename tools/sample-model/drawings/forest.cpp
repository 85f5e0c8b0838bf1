/*
 * Paints a wood as a function from a point to a colour, without keeping any picture in memory. A
 * point starts with the light of the clearing, then six rows of ground, trunks and leaves are laid
 * over it from far to near, and whatever floats in the air comes last. Rows hidden by nearer
 * ground are skipped. The rows split into four far and two near ones, so a ready background colour
 * can replace the far part. Position, row and scene seed drive the irregular shapes, so the same
 * point gives the same colour on each call.
 */
#include "drawings.h"
#include "shapes.h"

#include <algorithm>
#include <cmath>

namespace tindrel::drawings
{

namespace
{

enum class Bark { rough, birch, bamboo };
// With rays nothing flies and specks() returns at once. The beams themselves are painted for every
// value, as their strength comes from Scene::rays. Snow also changes the ground and the crowns.
enum class Air { rays, leaves, fireflies, snow, petals };

// The scenes are written with designated initialisers, which must follow the order of these
// fields. A field left out keeps the default given here.
struct Scene {
    Gradient light;   // of the clearing behind the trees, from the top to the bottom
    Gradient trunks;  // from the farthest to the nearest
    Gradient foliage; // the same for the leaves
    Gradient ground;
    uint32_t sun = 0xFFF4D0; // the light that falls in
    // Ties the picture together: the glow, the gap in the trunks, the path, the deer and the beams
    // are all placed from this point. Negative x is in use, so 0 is not the left edge.
    Point source{0.1F, 0.3F};
    // Scales the beams and also the sunlit patches on the floor, the bright rims of the trunks and
    // the lit leaves.
    float rays = 0.5F;
    Bark bark = Bark::rough;
    float canopy = 0.26F; // how far the leaves hang down
    Air air = Air::rays;
    // Snow ignores this and is painted white.
    uint32_t specks = 0xFFFFFF; // what flies through the air
    bool hasPath = false;
    bool hasDeer = false;
    // Offsets are added to it for each row and purpose, so that ground, trunks, leaves and specks
    // do not share one pattern.
    int seed = 1;
};

const std::vector<Scene> &scenes()
{
    // The position in the list is the variant number, so inserting or sorting entries changes
    // which picture a number gives. The list is static because painters keep a reference to their
    // entry after this function has returned.
    static const std::vector<Scene> list{
        // Morning sun in the beeches
        {.light = {{0, 0xB8D87C}, {0.5F, 0xF4F4B8}, {1, 0xC8DC88}},
         .trunks = {{0, 0xB4C48C}, {0.5F, 0x5C6C44}, {1, 0x1E2418}},
         .foliage = {{0, 0xC4E07C}, {0.5F, 0x6CAC3C}, {1, 0x1E5424}},
         .ground = {{0, 0xC0D880}, {0.5F, 0x5C8C3C}, {1, 0x16341C}},
         .source = {0.12F, 0.3F},
         .rays = 0.75F,
         .hasPath = true,
         .seed = 4},
        // Birches in October
        {.light = {{0, 0xF4C868}, {0.5F, 0xFCECB4}, {1, 0xF0B458}},
         .trunks = {{0, 0xF0DCB4}, {0.5F, 0xE4DCD0}, {1, 0xF4F0EA}},
         .foliage = {{0, 0xF8CC5C}, {0.5F, 0xE88C24}, {1, 0xA83C14}},
         .ground = {{0, 0xF0BC5C}, {0.5F, 0xC46C24}, {1, 0x642814}},
         .source = {-0.1F, 0.35F},
         .rays = 0.4F,
         .bark = Bark::birch,
         .air = Air::leaves,
         .specks = 0xE06C1C,
         .seed = 11},
        // Fireflies
        {.light = {{0, 0x0C2440}, {0.5F, 0x24587C}, {1, 0x14384C}},
         .trunks = {{0, 0x245068}, {0.5F, 0x102C40}, {1, 0x040C16}},
         .foliage = {{0, 0x28586C}, {0.5F, 0x123440}, {1, 0x051218}},
         .ground = {{0, 0x24586C}, {0.5F, 0x10303C}, {1, 0x040E14}},
         .sun = 0xB8E0F0,
         .source = {0.08F, 0.24F},
         .rays = 0.35F,
         .air = Air::fireflies,
         .specks = 0xFFE870,
         .hasPath = true,
         .seed = 17},
        // Winter wood
        {.light = {{0, 0xC4D4E8}, {0.5F, 0xFBEEE8}, {1, 0xDCE4F0}},
         .trunks = {{0, 0xC4D0E0}, {0.5F, 0x8094AC}, {1, 0x2C3848}},
         .foliage = {{0, 0xE4ECF4}, {0.5F, 0xD0DCE8}, {1, 0xF4F8FC}},
         .ground = {{0, 0xE8EEF6}, {0.5F, 0xDCE6F2}, {1, 0xF8FAFC}},
         .sun = 0xFFECD8,
         .source = {-0.14F, 0.36F},
         .rays = 0.3F,
         .canopy = 0.13F,
         .air = Air::snow,
         .hasDeer = true,
         .seed = 23},
        // Fog
        {.light = {{0, 0x9CBCB8}, {0.5F, 0xE0E8DC}, {1, 0xB8D0C8}},
         .trunks = {{0, 0xC0D4CC}, {0.5F, 0x6C9490}, {1, 0x0C2C30}},
         .foliage = {{0, 0xC4D8CC}, {0.5F, 0x78A09C}, {1, 0x0E3234}},
         .ground = {{0, 0xC8DCD0}, {0.5F, 0x78A49C}, {1, 0x0C2E30}},
         .source = {0.04F, 0.32F},
         .rays = 0.35F,
         .canopy = 0.2F,
         .hasDeer = true,
         .seed = 31},
        // An enchanted wood
        {.light = {{0, 0x3C2070}, {0.5F, 0xC060B0}, {1, 0x5C3088}},
         .trunks = {{0, 0x9850A4}, {0.5F, 0x40206C}, {1, 0x100824}},
         .foliage = {{0, 0xA858AC}, {0.5F, 0x482478}, {1, 0x140A2C}},
         .ground = {{0, 0x9C54A8}, {0.5F, 0x402470}, {1, 0x0E0824}},
         .sun = 0xFFB8E0,
         .source = {-0.06F, 0.34F},
         .rays = 0.5F,
         .air = Air::fireflies,
         .specks = 0x7CF4F0,
         .hasPath = true,
         .seed = 42},
        // Bamboo
        {.light = {{0, 0x9CD8A4}, {0.5F, 0xECF8D4}, {1, 0xA8D89C}},
         .trunks = {{0, 0xA8D494}, {0.5F, 0x64A858}, {1, 0x1C5C34}},
         .foliage = {{0, 0xB0DC98}, {0.5F, 0x5CA854}, {1, 0x144C2C}},
         .ground = {{0, 0xB4DC9C}, {0.5F, 0x6CA45C}, {1, 0x1C4C30}},
         .source = {0.05F, 0.28F},
         .rays = 0.55F,
         .bark = Bark::bamboo,
         .canopy = 0.22F,
         .hasPath = true,
         .seed = 55},
        // Cherry blossom
        {.light = {{0, 0xB8D4F0}, {0.5F, 0xFDF0F4}, {1, 0xF8D4DC}},
         .trunks = {{0, 0xE0BCC8}, {0.5F, 0x94687C}, {1, 0x38202C}},
         .foliage = {{0, 0xFFE4EC}, {0.5F, 0xFCB8CC}, {1, 0xEC7CA0}},
         .ground = {{0, 0xF8DCE0}, {0.5F, 0xC4CC94}, {1, 0x6C9458}},
         .source = {0.1F, 0.3F},
         .rays = 0.3F,
         .canopy = 0.36F,
         .air = Air::petals,
         .specks = 0xFFB4CC,
         .hasPath = true,
         .seed = 64},
    };
    return list;
}

class ForestPainter
{
public:
    ForestPainter(const Scene &scene, const Canvas &canvas)
        : m_scene(scene)
        , m_pixel(canvas.pixel)
        , m_layers(canvas.layers)
    {
    }

    Colour operator()(Point p) const
    {
        // Rows 0 to 3 form the background, 4 and 5 the foreground. The deer in row 2 therefore
        // belongs to the background and the beams after row 4 to the foreground.
        constexpr int farRows = 4;
        // Near rows that are not going to be painted must not count as hiding anything, so without
        // a foreground the search starts at row 3.
        const int first = firstSeen(p, m_layers.hasForeground ? rows : farRows);
        // If first is 4 or 5, the loop over the far rows is empty and the plain clearing comes
        // back; the nearer ground then covers it.
        Colour colour = m_layers.background ? *m_layers.background : wood(p, first, farRows, clearing(p));
        if (m_layers.hasForeground) {
            // Starts no earlier than row 4, since the far rows are already in the colour.
            colour = wood(p, std::max(first, farRows), rows, colour);
        }
        return specks(p, colour);
    }

private:
    static constexpr int rows = 6;

    Colour clearing(Point p) const
    {
        // The glow falls off quickly: at a distance of 0.2 the exponent is -1, which leaves about
        // 37 percent of it.
        const float away = std::hypot(p.x - m_scene.source.x, p.y - m_scene.source.y);
        return m_scene.light.at(p.y) + hex(m_scene.sun) * (0.35F * std::exp(-away * 5));
    }

    // What lies behind the ground needs no paint.
    int firstSeen(Point p, int end) const
    {
        // Walks from the nearest row backwards until the point lies at least two pixels below a
        // ground line. That margin is wider than the 1.5 pixels over which ground() softens its
        // edge. Row 0 is the fallback for points above all the lines. The nearness has to be
        // computed as in wood(), or the lines would not match those painted.
        int first = end - 1;
        while (first > 0 &&
               p.y < groundLine(p.x, first, static_cast<float>(first) / (rows - 1)) + 2 * m_pixel) {
            --first;
        }
        return first;
    }

    Colour wood(Point p, int from, int to, Colour colour) const
    {
        // The order within a row matters: trunks stand on their own ground, leaves hang in front
        // of their trunks, and the next row covers all of it.
        for (int row = from; row < to; ++row) {
            const float nearness = static_cast<float>(row) / (rows - 1);
            colour = ground(p, row, nearness, colour);
            colour = trunks(p, row, nearness, colour);
            colour = leaves(p, row, nearness, colour);
            // After row 2 and before row 3, so nearer ground and trunks can hide part of the deer.
            if (row == 2 && m_scene.hasDeer) {
                colour = deer(p, colour);
            }
            // The beams lie over everything but the last row, which stays dark in front of them.
            if (row == rows - 2) {
                colour = rays(p, colour);
            }
        }
        return colour;
    }

    float groundLine(float x, int row, float nearness) const
    {
        // The exponent above 1 spreads the rows towards the viewer. Without the noise they lie at
        // about 0.60, 0.64, 0.70, 0.77, 0.85 and 0.93. The ground, the feet of the trunks and
        // firstSeen() all rely on this one line.
        return 0.6F + 0.33F * std::pow(nearness, 1.3F) +
               0.03F * noise(x * 2.4F, nearness * 5, m_scene.seed + row);
    }

    Colour ground(Point p, int row, float nearness, Colour colour) const
    {
        const float line = groundLine(p.x, row, nearness);
        // The absolute value lets blades only rise above the ground line, so the ground never
        // covers less than firstSeen() assumes. Snow has none and keeps a smooth edge.
        const float blades =
            (0.004F + 0.016F * nearness) * std::abs(noise(p.x * 90 / (0.5F + nearness), 1, row));
        const bool isSnow = m_scene.air == Air::snow;
        const float cover = inside(line - (isSnow ? 0 : blades) - p.y, m_pixel * 1.5F);
        if (cover <= 0) {
            return colour;
        }
        const float texture =
            fbm(p.x * 14 / (0.4F + nearness), p.y * 36 / (0.4F + nearness), 4, m_scene.seed + 9);
        Colour soil = m_scene.ground.at(nearness) * (1 + (isSnow ? 0.07F : 0.35F) * texture);
        // Patches of sun on the floor.
        const float patch = smoothstep(0.05F, 0.3F, fbm(p.x * 5, p.y * 16, 3, m_scene.seed + 12));
        soil += hex(m_scene.sun) * (0.2F * m_scene.rays * patch * (1 - 0.6F * nearness));
        if (m_scene.hasPath) {
            // The path starts near the source and swings from side to side; the last factor makes
            // the swing smaller towards the bottom.
            const float bend = m_scene.source.x + 0.1F * std::sin((p.y - 0.58F) * 9) * (1.1F - p.y);
            // Widens with the distance below 0.6 for perspective: 0.012 there, but 0.26 at the
            // bottom, where y is 1.
            const float width = 0.012F + 0.62F * std::max(p.y - 0.6F, 0.0F);
            // Negative inside the path. The limits of the smoothstep below run from high to low,
            // so the sand gets stronger as this value falls.
            const float edge = std::abs(p.x - bend) - width * (0.5F + 0.12F * noise(p.x * 6, p.y * 30, 3));
            const Colour sand = mix(m_scene.light.at(0.5F), m_scene.ground.at(0.4F), 0.35F + 0.5F * nearness);
            soil = mix(soil, sand * (0.85F + 0.3F * texture), 0.75F * smoothstep(0.02F, -0.02F, edge));
        }
        return mix(colour, soil, cover);
    }

    Colour trunks(Point p, int row, float nearness, Colour colour) const
    {
        // Each cell holds at most one trunk. Cells grow from 0.055 in the farthest row to 0.225 in
        // the nearest.
        const float cell = 0.055F + 0.17F * nearness * nearness;
        const int index = static_cast<int>(std::floor(p.x / cell));
        // Jitter, lean and thickness can carry a trunk over the border of its cell, so both
        // neighbours are tried as well. Looking at one cell only would cut such trunks off in a
        // straight line.
        for (int i = index - 1; i <= index + 1; ++i) {
            const int seed = m_scene.seed + row * 13;
            // Keeps trunks away from the light, with a gap that widens towards the viewer. It
            // takes effect from row 2 on, where the nearness is 0.4; the two farthest rows may
            // close it.
            const bool isClearing =
                std::abs((static_cast<float>(i) + 0.5F) * cell - m_scene.source.x) < 0.14F * nearness + 0.03F;
            if (random(i, 0, seed) > 0.8F || (isClearing && nearness > 0.3F)) {
                continue;
            }
            const float lean = m_scene.bark == Bark::bamboo ? 0.02F : 0.07F;
            // The trunk stands between 0.2 and 0.8 of its cell. The lean is zero at y 0.7 and
            // grows upwards; the noise bends the trunk a little along its height.
            const float middle = (static_cast<float>(i) + 0.2F + 0.6F * random(i, 1, seed)) * cell +
                                 lean * (random(i, 2, seed) - 0.5F) * (0.7F - p.y) +
                                 0.012F * nearness * noise(p.y * 3, static_cast<float>(i), seed);
            // Slightly below the ground line, so that no gap shows under the trunk.
            const float foot = groundLine(middle, row, nearness) + 0.012F * nearness;
            const float thick = m_scene.bark == Bark::bamboo ? 0.55F : 1;
            float half =
                (0.0045F + 0.027F * nearness * nearness) * thick * (0.7F + 0.6F * random(i, 3, seed));
            // Flares the foot: 1.9 times the half width at the ground, fading quickly upwards.
            // Bamboo stays straight.
            half *=
                1 +
                (m_scene.bark == Bark::bamboo ? 0 : 0.9F * std::exp((p.y - foot) * 28 / (0.3F + nearness)));
            // Runs from -1 to 1 across the trunk, whatever its width, and serves bark() as the
            // coordinate around the stem.
            const float aside = (p.x - middle) / half;
            // The larger of the two distances keeps only what is both between the sides and above
            // the foot.
            const float distance = std::max((std::abs(aside) - 1) * half, p.y - foot);
            const float cover = inside(distance, m_pixel * 1.5F);
            if (cover > 0) {
                colour = mix(colour, bark(p, aside, half, nearness, i + row * 40), cover);
            }
        }
        return colour;
    }

    Colour bark(Point p, float aside, float half, float nearness, int tree) const
    {
        Colour colour = m_scene.trunks.at(nearness);
        // Positive on the side that faces the source. The shade below then runs from 0.54 on the
        // far side to 1.10 on the lit one.
        const float towards = m_scene.source.x > p.x ? aside : -aside;
        colour *= 0.82F + 0.28F * towards;
        colour +=
            hex(m_scene.sun) * (0.3F * m_scene.rays * smoothstep(0.55F, 1, towards) * (1 - 0.5F * nearness));
        if (m_scene.bark == Bark::birch) {
            // Height is measured in half widths, so the marks keep their proportions on thin and
            // thick trunks alike.
            const float marks = fbm(aside * 0.7F + static_cast<float>(tree), p.y / half * 0.55F, 4, tree);
            return mix(colour, hex(0x2C2420),
                       0.85F * smoothstep(0.14F, 0.27F, marks) * (0.4F + 0.6F * nearness));
        }
        if (m_scene.bark == Bark::bamboo) {
            // The remainder gives the distance to the nearest multiple of 11 half widths, so a
            // joint repeats at that spacing. The random offset keeps neighbouring stems from
            // having theirs level. This needs a half width that is constant along the stem, which
            // holds because bamboo gets no flare.
            const float node = std::abs(std::remainder(p.y + 0.37F * random(tree, 0, 1), half * 11)) / half;
            return mix(colour * (0.9F + 0.25F * (1 - aside * aside)), colour * 0.45F,
                       std::exp(-node * node * 20));
        }
        const float grain = fbm(aside * 3 + static_cast<float>(tree), p.y * 16, 4, tree);
        return colour * (1 + 0.5F * grain);
    }

    Colour leaves(Point p, int row, float nearness, Colour colour) const
    {
        const float scale = 1 / (0.35F + nearness);
        // Crowns hang lower in the distance: with a canopy of 0.26 about 0.33 in the farthest row
        // and 0.18 in the nearest, before the noise.
        const float hang = m_scene.canopy * (1.25F - 0.55F * nearness) +
                           0.1F * noise(p.x * 3 * scale, static_cast<float>(row), m_scene.seed + 3);
        const float shape =
            fbm(p.x * 8 * scale, p.y * 9 * scale + static_cast<float>(row) * 5, 3, m_scene.seed + row);
        const float fine = fbm(p.x * 50 * scale, p.y * 64 * scale, 4, m_scene.seed + row + 30);
        // Added to the edge, this lifts the crowns out of the picture: by nothing in the farthest
        // row, by 0.5 in the nearest.
        const float bare =
            m_scene.air == Air::snow ? 0.5F * nearness : 0; // only far off do crowns look white
        // Negative where there are leaves. The coarse noise forms the clumps, the fine one the
        // ragged rim.
        const float edge = p.y - hang + bare - (0.3F - 0.14F * nearness) * shape - 0.09F * fine;
        const float cover = smoothstep(0.006F, -0.006F, edge);
        if (cover <= 0) {
            return colour;
        }
        Colour leaf = m_scene.foliage.at(nearness) * (1 + 1.1F * fine + 0.5F * shape);
        const float away = std::hypot(p.x - m_scene.source.x, p.y - m_scene.source.y);
        // Sunlight reaches mainly the far leaves near the source; the nearest row keeps 7 percent,
        // so it stays a dark frame.
        leaf += hex(m_scene.sun) * (0.28F * m_scene.rays * std::exp(-away * 4) * (1 - 0.93F * nearness) *
                                    smoothstep(0, 0.3F, fine + 0.1F));
        return mix(colour, leaf, cover);
    }

    Colour rays(Point p, Colour colour) const
    {
        const float dx = p.x - m_scene.source.x;
        // The beams spread from a point 0.45 above the source. For the listed scenes that is above
        // the top of the picture, so the jump of atan2 straight above that point is never seen.
        const float dy = p.y - m_scene.source.y + 0.45F;
        const float angle = std::atan2(dx, dy);
        // The noise depends on the angle alone, so its value is constant along each line from the
        // origin, and that makes the beams.
        const float beam = smoothstep(-0.02F, 0.42F, fbm(angle * 7, 0.4F, 3, m_scene.seed + 5));
        const float away = std::hypot(dx, dy);
        // Nothing up to 0.2 from the origin, full strength at 0.5, then a slow fade: about 27
        // percent is left at 1.
        const float fade = smoothstep(0.2F, 0.5F, away) * std::exp(-std::max(away - 0.5F, 0.0F) * 2.6F);
        return colour + hex(m_scene.sun) * (0.5F * m_scene.rays * beam * fade);
    }

    Colour deer(Point p, Colour colour) const
    {
        // Row 2 has its ground line at about 0.70, so the hooves stand close to it.
        const float foot = 0.705F;
        // From here on the deer is drawn in its own units: hooves at y 0, up is negative, and one
        // unit is 0.115 of the picture.
        const Point q = relative(p, {m_scene.source.x + 0.03F, foot}, 0.115F);
        const auto ellipse = [&](Point middle, float wide, float high) {
            // Only an approximate distance, but exactly zero on the outline, which is where the
            // soft edge needs it.
            return (std::hypot((q.x - middle.x) / wide, (q.y - middle.y) / high) - 1) * std::min(wide, high);
        };
        // The smallest distance joins the parts into one silhouette: first body and head, then
        // neck, rump, tail and ear, the legs, and the antlers.
        float shape =
            std::min({ellipse({0.05F, -0.67F}, 0.36F, 0.145F), ellipse({-0.53F, -1.1F}, 0.15F, 0.06F)});
        shape = std::min({shape, wedge(q, {-0.2F, -0.66F}, {-0.44F, -1.07F}, 0.34F, 0.1F),
                          wedge(q, {0.24F, -0.67F}, {0.3F, -0.64F}, 0.3F, 0.3F),
                          wedge(q, {0.42F, -0.76F}, {0.49F, -0.66F}, 0.06F, 0.03F),
                          wedge(q, {-0.4F, -1.13F}, {-0.28F, -1.21F}, 0.06F, 0.02F)});
        const auto leg = [&](Point hip, Point knee, float hoof) {
            return std::min(wedge(q, hip, knee, 0.17F, 0.05F), wedge(q, knee, {hoof, 0}, 0.05F, 0.034F));
        };
        shape = std::min({shape, leg({-0.24F, -0.6F}, {-0.3F, -0.32F}, -0.28F),
                          leg({-0.15F, -0.6F}, {-0.12F, -0.33F}, -0.17F),
                          leg({0.33F, -0.62F}, {0.42F, -0.33F}, 0.36F),
                          leg({0.25F, -0.62F}, {0.3F, -0.33F}, 0.24F)});
        for (const float side : {-1.0F, 1.0F}) {
            const Point base{-0.45F, -1.15F};
            const Point bend{base.x + 0.14F * side, -1.42F};
            shape = std::min(
                {shape, line(q, base, bend, 0.03F), line(q, bend, {bend.x + 0.03F * side, -1.66F}, 0.024F),
                 line(q, bend, {bend.x + 0.15F * side, -1.52F}, 0.022F),
                 line(q, {base.x + 0.07F * side, -1.29F}, {base.x + 0.2F * side, -1.33F}, 0.022F)});
        }
        // Scaled back to picture units, since the pixel size is given in those.
        return mix(colour, m_scene.trunks.at(0.85F), inside(shape * 0.115F, m_pixel * 1.5F));
    }

    Colour specks(Point p, Colour colour) const
    {
        if (m_scene.air == Air::rays) {
            return colour;
        }
        // Three grids with cells of 0.05, 0.085 and 0.12 give specks of different sizes.
        for (int layer = 0; layer < 3; ++layer) {
            const float cell = 0.05F + 0.035F * static_cast<float>(layer);
            const int column = static_cast<int>(std::floor(p.x / cell));
            const int row = static_cast<int>(std::floor(p.y / cell));
            // A speck can lie anywhere in its cell and reach beyond it, hence the neighbours on
            // all sides.
            for (int i = column - 1; i <= column + 1; ++i) {
                for (int j = row - 1; j <= row + 1; ++j) {
                    const auto pick = [&](int what) {
                        // The layers shift the seed by at most 14 and the draws by 50 each, so no
                        // two of them share a seed.
                        return random(i, j, m_scene.seed + layer * 7 + what * 50);
                    };
                    if (pick(0) < (m_scene.air == Air::fireflies ? 0.14F : 0.3F)) {
                        const Point middle{(static_cast<float>(i) + pick(1)) * cell,
                                           (static_cast<float>(j) + pick(2)) * cell};
                        colour = speck(p, middle, cell * (0.5F + 0.5F * pick(3)), pick(4) * 6.28F, colour);
                    }
                }
            }
        }
        return colour;
    }

    Colour speck(Point p, Point middle, float size, float turn, Colour colour) const
    {
        const float dx = p.x - middle.x;
        const float dy = p.y - middle.y;
        const Colour paint = hex(m_scene.specks);
        if (m_scene.air == Air::fireflies) {
            const float away = std::hypot(dx, dy) / size;
            // Fireflies keep low: those with their middle above 0.3 are invisible, those below
            // 0.55 have full strength.
            const float height = smoothstep(0.3F, 0.55F, middle.y);
            // A tiny bright core plus a wide faint halo. At one full size away the halo is nearly
            // gone, so the neighbouring cells are enough.
            return colour +
                   paint * (height * (1.3F * std::exp(-away * away * 900) + 0.32F * std::exp(-away * 9)));
        }
        if (m_scene.air == Air::snow) {
            return mix(colour, hex(0xFFFFFF),
                       0.85F * inside(std::hypot(dx, dy) - size * 0.04F, size * 0.04F + m_pixel));
        }
        // A leaf or a petal, turned as it falls.
        const float along = (dx * std::cos(turn) + dy * std::sin(turn)) / size;
        const float beside = (dy * std::cos(turn) - dx * std::sin(turn)) / size;
        // The added 0.06 turns a circle into two arcs that meet in points. The half length is 0.1
        // of the size, the half width 0.033.
        const float leaf = (std::hypot(along * 0.8F, std::abs(beside) * 1.2F + 0.06F) - 0.1F) * size;
        // The turn also serves as the seed for the brightness, so each leaf keeps one shade over
        // its whole area.
        return mix(colour, paint * (0.8F + 0.5F * random(static_cast<int>(turn * 99), 0, 1)),
                   0.95F * inside(leaf, m_pixel * 1.5F));
    }

    const Scene &m_scene;
    float m_pixel;
    Layers m_layers;
};

} // namespace

Painter forest(int variant, const Canvas &canvas)
{
    // The variant has to be from 0 to 7, as the index is used as it is.
    return ForestPainter(scenes()[static_cast<size_t>(variant)], canvas);
}

} // namespace tindrel::drawings
