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
    constexpr float shoulder = 0.6F;
    const float soft = light <= shoulder
                           ? light
                           : shoulder + (1 - shoulder) * (1 - std::exp(-(light - shoulder) / (1 - shoulder)));
    return soft <= 0.0031308F ? 12.92F * std::max(soft, 0.0F) : 1.055F * std::pow(soft, 1 / 2.4F) - 0.055F;
}

// Pictures twice as wide as high may be shown all around the viewer: their ends have to meet. Towards the
// right the drawing fades into what would lie left of its left edge.
Painter closed(const Painter &painter, const Canvas &canvas)
{
    return [painter, aspect = canvas.aspect](Point p) {
        constexpr float width = 0.14F;
        const float share = smoothstep(aspect / 2 - width, aspect / 2, p.x);
        const auto colour = painter(p);
        return share > 0 ? mix(colour, painter({p.x - aspect, p.y}), share) : colour;
    };
}

} // namespace

Picture draw(const Motif &motif, int variant, int width, int height)
{
    const Canvas canvas{static_cast<float>(width) / static_cast<float>(height),
                        1.0F / static_cast<float>(height)};
    const auto open = motif.painter(variant, canvas);
    const auto painter = canvas.aspect >= 2 ? closed(open, canvas) : open;
    Picture picture{width, height,
                    std::vector<Colour>(static_cast<size_t>(width) * static_cast<size_t>(height))};
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const Point p{(static_cast<float>(x) + 0.5F) * canvas.pixel - canvas.aspect / 2,
                          (static_cast<float>(y) + 0.5F) * canvas.pixel};
            const auto colour = painter(p);
            picture.pixels[static_cast<size_t>(y * width + x)] = {developed(colour.r), developed(colour.g),
                                                                  developed(colour.b)};
        }
    }
    return picture;
}

const std::vector<Motif> &motifs()
{
    static const std::vector<Motif> list{
        {.name = "hills",
         .words = {"hill", "hills", "mountain", "mountains", "valley", "valleys", "alps", "peak", "peaks"},
         .hints = {"landscape", "meadow", "lake", "nature", "ridge"},
         .moods = {"dawn fog pink", "evening orange yellow", "night blue winter", "autumn red orange",
                   "day winter white", "evening violet", "spring day green", "dawn fog green"},
         .painter = hills},
        {.name = "sea",
         .words = {"sea", "seas", "ocean", "wave", "waves", "beach", "coast", "lighthouse", "ship", "boat"},
         .hints = {"water", "bay", "island", "sailing", "harbour", "shore"},
         .moods = {"evening orange red", "night blue", "day blue spring", "dawn pink", "storm green autumn",
                   "winter white", "evening violet", "fog green"},
         .painter = sea},
        {.name = "flower",
         .words = {"flower", "flowers", "rose", "roses", "blossom", "daisy", "poppy", "sunflower", "lotus"},
         .hints = {"garden", "bloom", "petals", "plant", "bouquet"},
         .moods = {"pink dawn", "white spring day", "red storm", "yellow day", "blue winter",
                   "white pink night", "orange evening", "violet night"},
         .painter = flower},
        {.name = "city",
         .words = {"city", "cities", "town", "skyline", "skyscraper", "skyscrapers", "downtown",
                   "metropolis"},
         .hints = {"street", "tower", "towers", "building", "buildings", "house", "houses", "bridge"},
         .moods = {"evening orange red", "night blue", "dawn pink fog white", "storm night", "winter white",
                   "day spring blue", "fog green autumn", "evening violet"},
         .painter = city},
        {.name = "stars",
         .words = {"star", "stars", "galaxy", "universe", "planet", "aurora", "meteors", "cosmos", "nebula"},
         .hints = {"sky", "skies", "starry", "space", "heaven"},
         .moods = {"night violet", "night green winter", "evening blue", "night white autumn",
                   "pink red violet", "night blue spring", "night violet blue", "dawn evening orange pink"},
         .painter = nightSky},
        {.name = "forest",
         .words = {"forest", "forests", "wood", "woods", "jungle", "tree", "trees", "birches", "bamboo"},
         .hints = {"path", "leaves", "deer", "wilderness", "park"},
         .moods = {"dawn spring green day", "autumn orange yellow", "night blue", "winter white", "fog",
                   "evening violet night", "green day", "pink spring white"},
         .painter = forest},
    };
    return list;
}

} // namespace tindrel::drawings
