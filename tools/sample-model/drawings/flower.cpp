/*
 * Paints flowers seen from above as a function from a point to a colour, keeping nothing between
 * one point and the next. The variant picks a scene from a fixed table, and the painter lays
 * colours over one another from back to front: blurred lights or a pond, the farther plants, then
 * the nearest. A plant on land has leaves below its petals; the petal rings follow from the
 * outside in, and the heart comes last. Shapes are signed distances, negative inside, from which a
 * soft cover is made. Irregularities are drawn by id and seed, so that neighbouring pixels agree
 * on the same petal or leaf.
 */
#include "drawings.h"
#include "shapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace tindrel::drawings
{

namespace
{

constexpr float fullTurn = 2 * std::numbers::pi_v<float>;

// A kind of flower, seen from above: rings of petals around a heart.
struct Kind {
    // Must be above 0, as the full turn is divided by it, and below 50, the step between the petal
    // ids of two rings.
    int petals = 8; // in each ring
    int rings = 3;
    float inner = 0.3F;   // radius of the innermost ring, of a flower of radius 1
    // At 1 a petal is laid out for exactly its share of the turn; above 1 neighbours overlap more,
    // which suits dense flowers.
    float slender = 0.5F; // width of a petal beside its share of the ring
    float point = 0.5F;   // 0: round tips, 1: pointed
    float ruffle = 0;     // how wavy the edges are
    Gradient colours;     // from a petal's foot to its tip
    // Measured in flower radii like inner. Above 0.3 the heart also gets more and finer seeds.
    float heart = 0.2F;   // radius
    uint32_t heartDark = 0x6A3A10;
    uint32_t heartLight = 0xF8C840;
    // With 0 the heart is drawn without threads around it.
    int stamens = 0;
};

// Middle and radius are in canvas units, where the picture is 1 high and x is 0 in the centre;
// turn is in radians.
struct Place {
    Point middle;
    float radius;
    float turn;
};

// One complete picture: a single kind of flower, repeated at several places, with its
// surroundings.
struct Scene {
    Kind kind;
    Gradient ground; // from the top to the bottom
    uint32_t glowA;  // blurred lights behind the flower
    uint32_t glowB;
    uint32_t leaf;
    // Needs at least one entry. The last one is the foreground, and those before it belong to the
    // background.
    std::vector<Place> places; // the farthest first
    // Swaps the blurred lights for a pond with lily pads and leaves out the leaves around the
    // flower.
    bool isOnWater = false;
    int seed = 1;
};

// The index is the variant number, so the order has to follow the flower variants in motifs(). The
// list lives until the program ends, which lets painters keep a reference to a scene.
const std::vector<Scene> &scenes()
{
    static const std::vector<Scene> list{
        // Dahlia
        {.kind = {.petals = 18,
                  .rings = 9,
                  .inner = 0.1F,
                  .slender = 1.1F,
                  .point = 0.75F,
                  .colours = {{0, 0x8E1452}, {0.45F, 0xE84A8C}, {1, 0xFFC2D8}},
                  .heart = 0.06F,
                  .heartDark = 0x8E1452,
                  .heartLight = 0xF26AA0},
         .ground = {{0, 0x20464A}, {0.6F, 0x17343E}, {1, 0x0C1D28}},
         .glowA = 0x5FA08A,
         .glowB = 0xE88AA8,
         .leaf = 0x1E5A48,
         .places = {{{0.36F, 0.16F}, 0.15F, 0.4F}, {{-0.03F, 0.53F}, 0.39F, 0.1F}},
         .seed = 3},
        // Daisies
        {.kind = {.petals = 22,
                  .rings = 2,
                  .inner = 0.92F,
                  .slender = 0.95F,
                  .point = 0.15F,
                  .colours = {{0, 0xD6DCD8}, {0.4F, 0xFAFBF6}, {1, 0xFFFFFF}},
                  .heart = 0.27F,
                  .heartDark = 0xD88A10,
                  .heartLight = 0xFFDC3C},
         .ground = {{0, 0xA8D868}, {0.5F, 0x4FA24A}, {1, 0x1C6238}},
         .glowA = 0xD8F08A,
         .glowB = 0xF8F8E0,
         .leaf = 0x2C7A38,
         .places = {{{0.33F, 0.19F}, 0.13F, 0.2F},
                    {{-0.35F, 0.83F}, 0.19F, 0.7F},
                    {{0.31F, 0.72F}, 0.21F, 0.3F},
                    {{-0.1F, 0.4F}, 0.31F, 0}},
         .seed = 8},
        // Poppy
        {.kind = {.petals = 4,
                  .rings = 2,
                  .inner = 0.8F,
                  .slender = 1.25F,
                  .point = 0,
                  .ruffle = 0.06F,
                  .colours = {{0, 0x2A0810}, {0.22F, 0x8E0E12}, {0.6F, 0xE0301C}, {1, 0xFF6A44}},
                  .heart = 0.12F,
                  .heartDark = 0x1A2420,
                  .heartLight = 0x8AA070,
                  .stamens = 46},
         .ground = {{0, 0xF2DCA0}, {0.5F, 0xB8B468}, {1, 0x4C6A3C}},
         .glowA = 0xFFF0C0,
         .glowB = 0xF07848,
         .leaf = 0x5C7C40,
         .places = {{{-0.34F, 0.2F}, 0.15F, 0.9F}, {{0.05F, 0.52F}, 0.37F, 0.3F}},
         .seed = 12},
        // Sunflower
        {.kind = {.petals = 20,
                  .rings = 3,
                  .inner = 0.82F,
                  .slender = 1.1F,
                  .point = 0.85F,
                  .colours = {{0, 0xB85A08}, {0.35F, 0xF2A010}, {1, 0xFFDC48}},
                  .heart = 0.42F,
                  .heartDark = 0x2A1208,
                  .heartLight = 0xA8622A},
         .ground = {{0, 0x4FA8DC}, {0.55F, 0xA8D8E8}, {1, 0x7CB048}},
         .glowA = 0xFFFFFF,
         .glowB = 0xF8E070,
         .leaf = 0x3F8A38,
         .places = {{{0.35F, 0.8F}, 0.2F, 0.5F}, {{-0.05F, 0.45F}, 0.37F, 0.1F}},
         .seed = 21},
        // Anemone
        {.kind = {.petals = 8,
                  .rings = 2,
                  .inner = 0.84F,
                  .slender = 1.35F,
                  .point = 0.25F,
                  .ruffle = 0.02F,
                  .colours =
                      {{0, 0xF0EEFA}, {0.16F, 0xDCD8F6}, {0.3F, 0x4A4CC0}, {0.7F, 0x4468DC}, {1, 0x8CB4FA}},
                  .heart = 0.13F,
                  .heartDark = 0x0C0C28,
                  .heartLight = 0x4C4C88,
                  .stamens = 40},
         .ground = {{0, 0xC8DCE8}, {0.6F, 0x86A8C0}, {1, 0x3C6480}},
         .glowA = 0xFFFFFF,
         .glowB = 0xA8A0E0,
         .leaf = 0x4C7C78,
         .places = {{{0.33F, 0.2F}, 0.17F, 0.2F}, {{-0.34F, 0.84F}, 0.15F, 0.5F}, {{-0.02F, 0.5F}, 0.34F, 0}},
         .seed = 30},
        // Lotus on dark water
        {.kind = {.petals = 8,
                  .rings = 5,
                  .inner = 0.36F,
                  .slender = 1.05F,
                  .point = 0.9F,
                  .colours = {{0, 0xFFF4DC}, {0.45F, 0xFFF0F2}, {0.8F, 0xFBC0D4}, {1, 0xE87CA8}},
                  .heart = 0.13F,
                  .heartDark = 0xC89020,
                  .heartLight = 0xFFE47C,
                  .stamens = 30},
         .ground = {{0, 0x0E3A40}, {0.6F, 0x0A2630}, {1, 0x061620}},
         .glowA = 0x2C7C78,
         .glowB = 0x1C5260,
         .leaf = 0x2C6E50,
         .places = {{{0.01F, 0.48F}, 0.36F, 0.2F}},
         .isOnWater = true,
         .seed = 44},
        // Ranunculus
        {.kind = {.petals = 6,
                  .rings = 9,
                  .inner = 0.12F,
                  .slender = 1.5F,
                  .point = 0,
                  .ruffle = 0.006F,
                  .colours = {{0, 0x9C3010}, {0.5F, 0xE8763C}, {0.85F, 0xFFB888}, {1, 0xFFE4CC}},
                  .heart = 0.05F,
                  .heartDark = 0x5C7020,
                  .heartLight = 0xA8B048},
         .ground = {{0, 0xF6E4D4}, {0.6F, 0xE8BCA0}, {1, 0xB07C70}},
         .glowA = 0xFFFFFF,
         .glowB = 0xF8A878,
         .leaf = 0x8C9868,
         .places = {{{-0.34F, 0.19F}, 0.17F, 0.4F}, {{0.34F, 0.86F}, 0.2F, 1}, {{0.02F, 0.5F}, 0.35F, 0}},
         .seed = 52},
        // Aster in the dusk
        {.kind = {.petals = 26,
                  .rings = 3,
                  .inner = 0.78F,
                  .slender = 1.0F,
                  .point = 0.6F,
                  .colours = {{0, 0x3C1478}, {0.5F, 0x8C4CD8}, {1, 0xD8A8FF}},
                  .heart = 0.2F,
                  .heartDark = 0xB85C10,
                  .heartLight = 0xFFD45C},
         .ground = {{0, 0x2C1848}, {0.6F, 0x1A1034}, {1, 0x0C081C}},
         .glowA = 0x9C5CC8,
         .glowB = 0xE8905C,
         .leaf = 0x2C4850,
         .places = {{{0.35F, 0.22F}, 0.14F, 0.1F}, {{0.3F, 0.82F}, 0.17F, 0.7F}, {{-0.08F, 0.47F}, 0.35F, 0}},
         .seed = 61},
        // White rose
        {.kind = {.petals = 7,
                  .rings = 9,
                  .inner = 0.14F,
                  .slender = 1.6F,
                  .point = 0,
                  .ruffle = 0.004F,
                  .colours = {{0, 0x9A9468}, {0.45F, 0xE6DEC4}, {0.8F, 0xFBF8EE}, {1, 0xFFFFFF}},
                  .heart = 0.04F,
                  .heartDark = 0xA89858,
                  .heartLight = 0xE8DCA8},
         .ground = {{0, 0x4C6E5A}, {0.6F, 0x2C4C40}, {1, 0x16302A}},
         .glowA = 0xA8C8A0,
         .glowB = 0xE8E4D0,
         .leaf = 0x2C6440,
         .places = {{{0.35F, 0.17F}, 0.15F, 0.6F}, {{-0.02F, 0.51F}, 0.38F, 0.2F}},
         .seed = 73},
    };
    return list;
}

class FlowerPainter
{
public:
    // The scene is kept by reference and must outlive the painter; the pixel size and the layers
    // are copied, so the canvas need not.
    FlowerPainter(const Scene &scene, const Canvas &canvas)
        : m_scene(scene)
        , m_pixel(canvas.pixel)
        , m_layers(canvas.layers)
    {
    }

    Colour operator()(Point p) const
    {
        const size_t nearest = m_scene.places.size() - 1;
        // A background handed in with the layers replaces the scene's own, including its farther
        // flowers.
        const Colour colour = m_layers.background ? *m_layers.background : background(p, nearest);
        // Without the foreground the nearest plant is missing, along with the shadow it would
        // throw.
        return m_layers.hasForeground ? plant(p, nearest, colour) : colour;
    }

private:
    Colour background(Point p, size_t nearest) const
    {
        Colour colour = m_scene.isOnWater ? pond(p) : blurred(p);
        // Stops before the nearest plant, which operator() adds. The lotus scene has one place, so
        // nothing is drawn here.
        for (size_t i = 0; i < nearest; ++i) {
            colour = plant(p, i, colour);
        }
        return colour;
    }

    Colour plant(Point p, size_t index, Colour colour) const
    {
        const auto &place = m_scene.places[index];
        // Leaves go first, as the flower has to cover the ends that meet at its middle.
        if (!m_scene.isOnWater) {
            colour = leaves(p, place, colour, static_cast<int>(index));
        }
        return flower(p, place, colour, static_cast<int>(index));
    }

    // Out of focus: lights become discs.
    Colour blurred(Point p) const
    {
        // Noise shifts the height at which the gradient is read, so its bands bend instead of
        // running level.
        Colour colour = m_scene.ground.at(p.y + 0.25F * noise(p.x * 1.6F, p.y * 1.6F, m_scene.seed));
        for (int layer = 0; layer < 3; ++layer) {
            // The grids have cells of 0.34, 0.25 and 0.16, so later layers add smaller discs.
            const float cell = 0.34F - 0.09F * static_cast<float>(layer);
            const int column = static_cast<int>(std::floor(p.x / cell));
            const int row = static_cast<int>(std::floor(p.y / cell));
            // A disc's middle lies in its own cell and its radius is at most 0.46 cells, so it can
            // reach into adjoining cells but not beyond them. Looking at one cell alone would cut
            // discs off at the cell borders.
            for (int i = -1; i <= 1; ++i) {
                for (int j = -1; j <= 1; ++j) {
                    const int seed = m_scene.seed + layer * 9;
                    // Each number passed in stands for one property of the disc. It depends on the
                    // cell and not on the pixel, so pixels that see the disc from different cells
                    // get the same one.
                    const auto pick = [&](int what) { return random(column + i, row + j, seed + what * 31); };
                    if (pick(0) > 0.5F) {
                        continue;
                    }
                    const Point middle{(static_cast<float>(column + i) + pick(1)) * cell,
                                       (static_cast<float>(row + j) + pick(2)) * cell};
                    const float radius = cell * (0.16F + 0.3F * pick(3));
                    const float distance = disc(p, middle, radius);
                    // Brighter towards the rim, from 0.7 inside to 1.2 at the edge, as
                    // out-of-focus lights look through a lens.
                    const float ring = 0.7F + 0.5F * smoothstep(-0.3F * radius, 0, distance);
                    const float light = ring * inside(distance, 0.012F + 0.02F * pick(4));
                    colour = mix(colour, hex(pick(5) < 0.6F ? m_scene.glowA : m_scene.glowB), 0.2F * light);
                }
            }
        }
        return colour;
    }

    Colour pond(Point p) const
    {
        // The higher frequency in y squeezes the pattern vertically, so the ripples lie flat like
        // waves seen across water.
        const float ripple = fbm(p.x * 3, p.y * 7, 4, m_scene.seed);
        Colour colour = m_scene.ground.at(p.y + 0.3F * ripple);
        colour += hex(m_scene.glowA) * (0.5F * smoothstep(0.16F, 0.42F, ripple));
        struct Pad {
            Point middle;
            float radius, cut;
        };
        // The order counts: a later pad and its shadow lie over the earlier ones. The cut is the
        // direction of the notch in radians.
        for (const auto &[middle, radius, cut] :
             {Pad{{0.4F, 0.14F}, 0.17F, 2.6F}, Pad{{-0.43F, 0.27F}, 0.2F, 0.6F},
              Pad{{0.42F, 0.86F}, 0.24F, -2.3F}, Pad{{-0.3F, 0.93F}, 0.2F, -0.9F},
              Pad{{0.0F, 0.02F}, 0.11F, 1.4F}}) {
            const float dx = p.x - middle.x;
            const float dy = p.y - middle.y;
            const float away = std::hypot(dx, dy);
            const float angle = std::atan2(dy, dx);
            // Brings the difference into -pi to pi, so the notch stays whole where atan2() jumps
            // from one end of its range to the other.
            float aside = std::remainder(angle - cut, fullTurn);
            const float edge = away - radius * (1 + 0.02F * std::sin(angle * 9));
            // Positive within 0.16 radians on both sides of the cut. Multiplying by the distance
            // from the middle turns the angle into a length that can be compared with the edge.
            const float notch = 0.16F * away - std::abs(aside) * away;
            // The larger distance wins, so a point is on the pad only if it is inside the edge and
            // outside the notch.
            const float distance = std::max(edge, notch);
            // The shadow is shifted right and down, and is put on before the pad so that it
            // darkens what lies beneath and not the pad itself.
            colour *=
                1 - 0.5F * inside(std::max(disc({p.x - 0.012F, p.y - 0.02F}, middle, radius), notch), 0.05F);
            // The high power leaves narrow lines around the peaks of the cosine: 14 veins in a
            // full turn.
            const float veins = std::pow(std::abs(std::cos(angle * 7 + 0.3F)), 40.0F);
            Colour pad = mix(hex(m_scene.leaf) * 0.55F, hex(m_scene.leaf) * 1.5F,
                             0.5F + 0.4F * std::sin(angle + 2.4F));
            pad *= 1 + 0.25F * fbm(p.x * 12, p.y * 12, 4, 4) +
                   0.35F * veins * smoothstep(0, 0.5F, away / radius);
            pad = mix(pad, hex(0x9CC88A), 0.5F * smoothstep(-0.008F, -0.002F, edge));
            colour = mix(colour, pad, inside(distance, m_pixel * 1.5F));
        }
        return colour;
    }

    Colour leaves(Point p, const Place &place, Colour colour, int index) const
    {
        // Five leaves share the full turn, each shifted by its own random part of a step so that
        // they do not look like a star.
        for (int i = 0; i < 5; ++i) {
            const float angle =
                fullTurn * (static_cast<float>(i) + 0.6F * random(i, index, m_scene.seed)) / 5;
            const float dx = p.x - place.middle.x;
            const float dy = p.y - place.middle.y;
            // Longer than the flower's radius, so the tips show beyond the petals.
            const float length = place.radius * (1.25F + 0.3F * random(i, index, m_scene.seed + 1));
            const float along = (dx * std::cos(angle) + dy * std::sin(angle)) / length;
            // The square term bends the leaf's middle line more and more towards its tip.
            const float beside =
                (dy * std::cos(angle) - dx * std::sin(angle)) / length - 0.12F * along * along;
            // Beyond the ends there is no leaf, and a negative value must not reach the broken
            // power below, which would give NaN.
            if (along < 0 || along > 1) {
                continue;
            }
            // Half the width, 0 at both ends. The power moves the widest point towards the stem:
            // along^0.8 is 0.5 at about 0.42.
            const float wide = 0.2F * std::sin(std::pow(along, 0.8F) * std::numbers::pi_v<float>);
            // Multiplied by the length to get back to canvas units, in which the softness of the
            // edge is given.
            const float distance = (std::abs(beside) - wide) * length;
            // The first term is the midrib; the second makes side veins, slanted because the
            // distance from the midrib enters their phase.
            const float vein =
                std::exp(-std::abs(beside) * 130) +
                0.4F * std::pow(std::abs(std::sin((along - std::abs(beside) * 1.2F) * 26)), 12.0F);
            Colour leaf = hex(m_scene.leaf) * (beside > 0 ? 1.15F : 0.8F) * (0.65F + 0.5F * along);
            leaf = mix(leaf, m_scene.ground.at(0.2F), 0.25F * clamp01(vein));
            colour = mix(colour, leaf, inside(distance, m_pixel * 2.5F));
        }
        return colour;
    }

    Colour flower(Point p, const Place &place, Colour colour, int index) const
    {
        const auto &kind = m_scene.kind;
        const Point local = relative(p, place.middle, place.radius);
        const float away = std::hypot(local.x, local.y);
        // The shadow on the ground, fading out at 1.22 radii and moved right and down. It comes
        // before the early return, as it reaches farther than the petals.
        colour *= 1 - 0.45F * smoothstep(1.22F, 0.75F, std::hypot(local.x - 0.05F, local.y - 0.09F));
        if (away > 1.15F) {
            return colour;
        }
        const float angle = std::atan2(local.y, local.x) - place.turn;
        // One and a half pixels in flower radii, so that small and large flowers get equally sharp
        // edges in the picture.
        const float soft = m_pixel * 1.5F / place.radius;
        // From the outermost ring to the innermost, so that inner petals cover the feet of the
        // outer ones.
        for (int ring = 0; ring < kind.rings; ++ring) {
            // 0 for the outermost ring and 1 for the innermost. A single ring counts as outermost,
            // which avoids dividing by 0.
            const float inward =
                kind.rings > 1 ? static_cast<float>(ring) / static_cast<float>(kind.rings - 1) : 0;
            // With 3 rings and an inner radius of 0.3, the middle ring has inward 0.5 and 0.5^0.9
            // = 0.54, so its radius is about 0.62.
            const float radius = lerp(1, kind.inner, std::pow(inward, 0.9F));
            if (away > radius * 1.12F) {
                continue;
            }
            const float share = fullTurn / static_cast<float>(kind.petals);
            // The angle counted in petals. Odd rings move by half a petal and each ring by a
            // further 0.17, so petals do not line up with those beneath.
            const float shifted =
                angle / share + 0.5F * static_cast<float>(ring % 2) + 0.17F * static_cast<float>(ring);
            const int nearest = static_cast<int>(std::lround(shifted));
            // Every second petal lies over its neighbours.
            for (const int parity : {0, 1}) {
                // Petals can be wider than their share, so two neighbours on either side are tried
                // as well as the nearest.
                for (int petal = nearest - 2; petal <= nearest + 2; ++petal) {
                    // The lowest bit also tells odd from even for negative numbers, where % 2
                    // would give -1.
                    if ((petal & 1) != parity) {
                        continue;
                    }
                    // Wrapped into the ring, so a petal keeps its id on both sides of the jump in
                    // atan2(): with 8 petals, -1 becomes 7. The steps of 50 and 700 keep rings and
                    // flowers apart as long as a ring has fewer than 50 petals and a flower fewer
                    // than 14 rings.
                    const int id =
                        ((petal % kind.petals) + kind.petals) % kind.petals + ring * 50 + index * 700;
                    const float aside = (shifted - static_cast<float>(petal)) * share;
                    const float length = radius * (0.94F + 0.1F * random(id, 1, m_scene.seed));
                    // The turn is added back because the light comes from a fixed side of the
                    // picture, however the flower is turned.
                    colour =
                        petalOver(colour, away, aside, length, inward, share, soft, angle + place.turn, id);
                }
            }
        }
        return heart(local, away, soft, colour);
    }

    // Lays one petal over the colour found so far, shadow first. It relies on being called from
    // the lowest petal to the topmost.
    Colour petalOver(Colour colour, float away, float aside, float length, float inward, float share,
                     float soft, float angle, int id) const
    {
        const auto &kind = m_scene.kind;
        // Position along the petal's axis, 0 at the flower's middle and 1 at the tip; beside is
        // the distance from that axis in the same measure.
        const float along = away * std::cos(aside) / length;
        if (along <= 0 || along > 1.1F || std::abs(aside) > 1.5F) {
            return colour;
        }
        const float beside = away * std::sin(aside) / length;
        // Half the widest width in petal lengths. The limit of 1.2 keeps the tangent away from its
        // pole at pi / 2. For the poppy's 4 petals, 1.57 * 1.25 * 0.5 = 0.98, and the tangent of
        // that times 0.8 is about 1.19.
        const float reach = std::tan(std::min(share * kind.slender * 0.5F, 1.2F)) * 0.8F;
        // Stays 1 for the inner half and then curves down to 0 at the tip. The maximum guards the
        // root beyond the tip, where the difference is negative.
        const float round = std::sqrt(std::max(0.0F, 1 - std::pow(std::max(along * 2 - 1, 0.0F), 2.6F)));
        // Starts narrowing at about 0.47 of the length and runs almost straight to the tip.
        const float pointed = std::pow(clamp01((1 - along) * 1.9F), 0.85F);
        const float foot = std::pow(clamp01(along * 1.25F), 0.75F);
        // Taking the smaller of both outlines keeps a pointed petal within the round one. The foot
        // narrows the petal towards the middle and is full width from 0.8 on.
        float wide = reach * foot * lerp(round, std::min(pointed, round), kind.point);
        wide += kind.ruffle * std::sin(along * 17 + static_cast<float>(id)) * along;
        const float rim = kind.ruffle * 0.8F * std::sin(beside * 24 + static_cast<float>(id) * 2);
        // The larger of the overshoot at the side and at the tip, brought from petal lengths to
        // flower radii to match soft.
        const float distance = std::max(std::abs(beside) - wide, along - 1 + rim) * length;
        // The shadow that it throws on those below.
        colour *= 1 - 0.4F * inside(distance - 0.012F, 0.09F);
        const float cover = inside(distance, soft);
        // Points beside the petal still return with its shadow on them.
        if (cover <= 0) {
            return colour;
        }
        // From -1 at one edge to 1 at the other. The ruffle and the tip can bring the width to 0
        // or below, where dividing makes no sense.
        const float across = wide > 0 ? beside / wide : 0;
        // Much finer across than along, which stretches the noise into streaks from foot to tip;
        // the id gives each petal its own.
        const float veins =
            noise(across * 9, along * 1.5F, id) + 0.6F * noise(across * 21, along * 2, id + 1);
        // Inner petals stop at 0.88 of the gradient, so the centre stays a little nearer the
        // foot's colours.
        Colour paint = kind.colours.at(clamp01(along * (1 - 0.12F * inward) + 0.05F * veins));
        // The exponential draws a dark crease along the middle of the petal, strongest at the
        // foot.
        paint *= 1 + 0.09F * veins - 0.22F * std::exp(-std::abs(across) * 14) * (1 - along);
        // A petal is a shallow bowl; light falls from the upper left.
        const float facing = std::cos(angle - aside + 2.3F);
        // The terms brighten petals that point to the light, tilt the shade from one edge to the
        // other, and darken the foot deep in the flower.
        paint *= 0.9F + 0.17F * facing * along + 0.16F * across * std::sin(angle + 2.3F) -
                 0.3F * (1 - along) * (1 - along);
        paint = mix(paint, Colour{1, 1, 1}, 0.16F * smoothstep(0.72F, 1, std::abs(across)) * along);
        return mix(colour, paint, cover);
    }

    Colour heart(Point local, float away, float soft, Colour colour) const
    {
        const auto &kind = m_scene.kind;
        // Threads and tips come before the seeds, so the disc of the heart hides where they start.
        // They reach at most 2.25 heart radii, hence the limit of 2.5, which spares the loop
        // farther out.
        for (int i = 0; i < kind.stamens && away < kind.heart * 2.5F; ++i) {
            const float turn = fullTurn * (static_cast<float>(i) + 0.6F * random(i, 0, 5)) /
                               static_cast<float>(kind.stamens);
            const float length = kind.heart * (1.35F + 0.9F * random(i, 1, 5));
            const Point tip{length * std::cos(turn), length * std::sin(turn)};
            const float thread = line(local, {0, 0}, tip, 0.008F);
            colour = mix(colour, hex(kind.heartDark) * 1.3F, 0.8F * inside(thread, soft * 1.5F));
            colour = mix(colour, mix(hex(kind.heartDark), hex(kind.heartLight), random(i, 2, 5)),
                         inside(disc(local, tip, 0.02F), soft));
        }
        if (away > kind.heart * 1.3F) {
            return colour;
        }
        // A dark band just outside the heart lifts it off the petals; the disc painted next covers
        // the part inside.
        colour *= 1 - 0.5F * inside(away - kind.heart - 0.02F, 0.08F);
        // Seeds in the order in which they grow: each turned on by the golden angle.
        const float relativeAway = away / kind.heart;
        Colour ground = mix(hex(kind.heartLight) * 0.55F, hex(kind.heartDark), 0.55F);
        colour = mix(colour, ground, inside(away - kind.heart, soft));
        constexpr float goldenAngle = 2.399963F;
        // Of the scenes here only the sunflower, with a heart of 0.42, gets the 420 seeds.
        const int count = kind.heart > 0.3F ? 420 : 160;
        // Reverses the radius formula in the loop to find which seeds lie at this distance.
        // Halfway out, 0.25 * 160 gives 40, so seeds 4 to 75 are tried instead of all 160.
        const int around = static_cast<int>(relativeAway * relativeAway * static_cast<float>(count));
        // Must cover the seeds that can touch the point. At the rim one seed's radius corresponds
        // to about 24 numbers out of 160, or 39 out of 420, so these values leave some room.
        const int spread = kind.heart > 0.3F ? 60 : 36;
        // Seeds shrink with the root of their number, so that together they fill about the same
        // area.
        const float size = kind.heart * 0.95F / std::sqrt(static_cast<float>(count));
        for (int i = std::max(around - spread, 0); i < std::min(around + spread, count); ++i) {
            // The root spaces the seeds evenly by area; a linear radius would crowd them in the
            // middle.
            const float radius =
                kind.heart * std::sqrt((static_cast<float>(i) + 0.5F) / static_cast<float>(count));
            const float turn = goldenAngle * static_cast<float>(i);
            const float dx = local.x - radius * std::cos(turn);
            const float dy = local.y - radius * std::sin(turn);
            const float distance = std::hypot(dx, dy) - size;
            if (distance < soft) {
                // Lit from the upper left like the petals: where dx + dy is negative the value
                // rises.
                const float lit = clamp01(0.55F - (dx + dy) / size * 0.45F);
                // Towards the middle less of the light colour is mixed in, which makes the heart
                // look sunken.
                const Colour seed = mix(hex(kind.heartDark), hex(kind.heartLight),
                                        lit * (0.45F + 0.55F * smoothstep(0.25F, 0.95F, relativeAway)));
                colour = mix(colour, seed, inside(distance, soft));
            }
        }
        return colour;
    }

    // Refers into the static list of scenes(), so copies of the painter can share it.
    const Scene &m_scene;
    float m_pixel;
    Layers m_layers;
};

} // namespace

Painter flower(int variant, const Canvas &canvas)
{
    // The variant has to be 0 to 8, one for each scene.
    return FlowerPainter(scenes()[static_cast<size_t>(variant)], canvas);
}

} // namespace tindrel::drawings
