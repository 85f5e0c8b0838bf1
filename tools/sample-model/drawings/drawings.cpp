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

} // namespace

Picture draw(const Motif &motif, int variant, int width, int height)
{
    const Canvas canvas{static_cast<float>(width) / static_cast<float>(height),
                        1.0F / static_cast<float>(height)};
    const auto painter = motif.painter(variant, canvas);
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
        {"hills",
         {"hill", "hills", "mountain", "mountains", "valley", "valleys", "alps", "ridge", "landscape",
          "meadow"},
         {"dawn fog pink", "evening orange yellow", "night blue winter", "autumn red", "day winter white",
          "evening violet", "spring day green", "dawn fog green"},
         hills},
    };
    return list;
}

} // namespace tindrel::drawings
