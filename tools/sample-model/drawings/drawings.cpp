/*
 * Turns a motif's variant into a grid of pixels and keeps the table of motifs with their words and
 * prompts. draw() sets up the canvas, asks the motif for a painter, samples it once per pixel and
 * converts the light it returns into file colours. Painters thus deal with points and light alone;
 * the film curve and the sRGB encoding come last, in developed(). Wide pictures get a wrapper that
 * joins their ends. The table is built once and shared by its callers.
 */
#include "drawings.h"

#include <atomic>
#include <cmath>
#include <thread>

namespace tindrel::drawings
{

namespace
{

// Bright light runs gently into white, as on film.
float developed(float light)
{
    // Up to 0.6 light passes unchanged. Above it the exponential starts with the same slope, so no
    // edge shows, and nears 1 without passing it: light 1 becomes 0.6 + 0.4 * (1 - 1/e), about
    // 0.85.
    constexpr float shoulder = 0.6F;
    const float soft = light <= shoulder
                           ? light
                           : shoulder + (1 - shoulder) * (1 - std::exp(-(light - shoulder) / (1 - shoulder)));
    // This is the sRGB curve, with its straight piece for dark values. Negative light takes that
    // branch too and is raised to 0, so pow() is not given a negative base.
    return soft <= 0.0031308F ? 12.92F * std::max(soft, 0.0F) : 1.055F * std::pow(soft, 1 / 2.4F) - 0.055F;
}

// Pictures twice as wide as high may be shown all around the viewer: their ends have to meet. Towards the
// right the drawing fades into what would lie left of its left edge.
Painter closed(const Painter &painter, const Canvas &canvas)
{
    // The painter and the aspect are captured by value, because the returned painter outlives this
    // call and must not refer to its arguments.
    return [painter, aspect = canvas.aspect](Point p) {
        constexpr float width = 0.14F;
        // The fade covers the last 0.14 picture heights. At the right edge x is aspect / 2 and the
        // share 1, so the colour is the one at -aspect / 2, which is the left edge.
        const float share = smoothstep(aspect / 2 - width, aspect / 2, p.x);
        const auto colour = painter(p);
        // The second sample is taken within the strip alone; elsewhere it would double the work
        // for nothing.
        return share > 0 ? mix(colour, painter({p.x - aspect, p.y}), share) : colour;
    };
}

} // namespace

Picture draw(const Motif &motif, int variant, int width, int height, const Layers &layers)
{
    // Lengths are measured in picture heights: y runs from 0 at the top to 1, x from -aspect / 2
    // to aspect / 2 with 0 in the middle. The height is a divisor, so it must not be 0.
    const Canvas canvas{static_cast<float>(width) / static_cast<float>(height),
                        1.0F / static_cast<float>(height), layers};
    const auto open = motif.painter(variant, canvas);
    // A picture of 1024 by 512 has the aspect 2 and is closed; one of 1000 by 512 stays open.
    const auto painter = canvas.aspect >= 2 ? closed(open, canvas) : open;
    Picture picture{width, height,
                    std::vector<Colour>(static_cast<size_t>(width) * static_cast<size_t>(height))};
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // Half a pixel is added to sample at pixel centres, which keeps the picture
            // symmetrical. With 4 by 2 pixels the aspect is 2 and a pixel 0.5, so x takes the
            // values -0.75, -0.25, 0.25 and 0.75.
            const Point p{(static_cast<float>(x) + 0.5F) * canvas.pixel - canvas.aspect / 2,
                          (static_cast<float>(y) + 0.5F) * canvas.pixel};
            const auto colour = painter(p);
            // Channels are developed one by one and only here, after the painter has finished
            // mixing; encoding earlier would make later mixes work on encoded values.
            picture.pixels[static_cast<size_t>(y * width + x)] = {developed(colour.r), developed(colour.g),
                                                                  developed(colour.b)};
        }
    }
    return picture;
}

std::string pluralOf(const std::string &word)
{
    const auto endsWith = [&word](const char *ending) { return word.ends_with(ending); };
    // A y after a vowel keeps its y. In "day" the last vowel is at 1, which is size - 2, so it
    // becomes "days"; in "galaxy" it is at 3 and not 4, which gives "galaxies". With no vowel, as
    // in "sky", the search returns npos and the result is "skies".
    if (endsWith("y") && word.find_last_of("aeiou") != word.size() - 2) {
        return word.substr(0, word.size() - 1) + "ies";
    }
    // So "beach" becomes "beaches" and "lotus" becomes "lotuses". Irregular plurals are not known
    // here: "leaf" would give "leafs".
    return word + (endsWith("s") || endsWith("ch") || endsWith("sh") ? "es" : "s");
}

const std::vector<Motif> &motifs()
{
    // Built on the first call and kept until the program ends, so references to it stay valid. The
    // order of variants matters: the flower variants stand in the same order as the scenes in
    // flower.cpp, which are looked up by number. Add or move an entry in both places.
    static const std::vector<Motif> list{
        {.name = "hills",
         .words = {"hill", "mountain", "valley", "alps", "peak", "volcano", "summit"},
         .hints = {"landscape", "meadow", "lake", "nature", "ridge", "field", "countryside", "slope"},
         .variants = {{"dawn fog pink", "Rolling hills at dawn, pink mist in the valleys"},
                      {"evening orange yellow", "Mountains around a lake at sunset, warm orange light"},
                      {"night blue winter", "Snowy mountains in the moonlight, deep blue"},
                      {"autumn red orange", "Autumn hills in red and amber"},
                      {"day winter white", "White alps above a lake on a sunny day"},
                      {"evening violet", "Mountain ridges in violet dusk"},
                      {"spring day green", "Green hills in spring, a meadow in bloom"},
                      {"dawn fog green", "Foggy green valleys in the morning"}},
         .painter = hills},
        {.name = "sea",
         .words = {"sea", "ocean", "wave", "beach", "coast", "lighthouse", "ship", "boat", "sailboat",
                   "yacht", "iceberg"},
         .hints = {"water", "bay", "island", "sail", "sailing", "harbour", "harbor", "shore", "cliff"},
         .variants = {{"evening orange red", "A boat with two sails, orange sunset"},
                      {"night blue", "A lighthouse in a clear blue night", "lighthouse"},
                      {"day blue", "A beach with palms on a bright day"},
                      {"dawn pink", "A small boat far out, pastel dawn"},
                      {"storm green autumn", "High green waves in a storm"},
                      {"winter white", "Icebergs in a frozen sea", "iceberg"},
                      {"evening violet", "The coast in violet twilight"},
                      {"fog green", "Cliffs by a misty green sea"}},
         .painter = sea},
        {.name = "flower",
         .words = {"flower", "rose", "blossom", "daisy", "poppy", "sunflower", "lotus", "tulip", "lily",
                   "orchid"},
         .hints = {"garden", "bloom", "petal", "plant", "bouquet"},
         .variants = {{"pink dawn", "A pink flower opening in the morning"},
                      {"white spring day", "White daisies in spring"},
                      {"red", "One red poppy"},
                      {"yellow day", "Yellow sunflowers"},
                      {"blue winter", "Blue flowers, macro photo"},
                      {"white pink night", "A pale pink lotus on dark water"},
                      {"orange evening", "An orange rose", "rose"},
                      {"violet night", "A purple flower at night"},
                      {"white", "A white rose", "rose"}},
         .painter = flower},
        {.name = "city",
         .words = {"city", "town", "skyline", "skyscraper", "downtown", "metropolis", "village"},
         .hints = {"street", "tower", "building", "house", "bridge", "castle", "roof", "neon"},
         .variants = {{"evening orange red", "A skyline against an orange sunset"},
                      {"night blue", "The city by the river on a blue night"},
                      {"dawn pink fog", "A hazy pink morning over the city"},
                      {"storm night violet", "Rain and neon in the city at night"},
                      {"winter white", "Old town houses in the snow"},
                      {"day spring", "Colourful town houses on a sunny day"},
                      {"fog green autumn", "A bridge into the foggy green city"},
                      {"evening violet", "City towers in purple dusk"}},
         .painter = city},
        {.name = "stars",
         .words = {"star", "galaxy", "universe", "planet", "aurora", "meteor", "comet", "cosmos", "nebula"},
         .hints = {"sky", "starry", "space", "heaven"},
         .variants = {{"night violet", "The stars of a violet night"},
                      {"green winter night", "Green aurora above an icy lake"},
                      {"evening blue", "Stars turning in the blue dusk"},
                      {"night white autumn", "A pale full moon among the stars"},
                      {"pink red violet", "A planet with rings in a pink and red nebula", "planet"},
                      {"night blue spring", "Meteors on a blue night in spring"},
                      {"violet blue", "A galaxy, blue and violet", "galaxy"},
                      {"dawn orange pink", "One star beside the crescent, pink and orange dawn"}},
         .painter = nightSky},
        {.name = "forest",
         .words = {"forest", "wood", "jungle", "tree", "birch", "pine", "oak", "bamboo"},
         .hints = {"path", "leaf", "leaves", "deer", "wilderness", "park"},
         .variants = {{"dawn spring green", "Sunbeams in a green forest, early morning"},
                      {"autumn orange yellow", "Birches in autumn, orange and yellow"},
                      {"night blue", "Fireflies in the woods on a blue night"},
                      {"winter white", "A deer in the white winter forest"},
                      {"fog", "A deer in the misty forest"},
                      {"evening violet", "A purple forest at dusk, full of small lights"},
                      {"green day", "Green bamboo on a bright day"},
                      {"pink spring white", "Cherry trees in spring, all pink"}},
         .painter = forest},
    };
    return list;
}

} // namespace tindrel::drawings
