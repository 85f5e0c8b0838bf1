#include "ridge.h"

#include <algorithm>
#include <cmath>

namespace tindrel::drawings
{

float Ridge::at(float x) const
{
    const float u = x / width;
    const float rolling = noise(u, 0.3F, seed) + 0.35F * noise(u * 2.3F, 7.1F, seed + 1);
    float peaks = 0;
    float weight = 0.62F;
    float frequency = 1.1F;
    for (int octave = 0; octave < 6; ++octave) {
        peaks += weight * (1 - 2.4F * std::abs(noise(u * frequency, 3.7F, seed + 10 + octave)));
        weight *= 0.47F;
        frequency *= 2.07F;
    }
    return top - height * lerp(rolling, peaks - 0.25F, ruggedness);
}

float Firs::distance(Point p, const Ridge &ground) const
{
    float nearest = 1;
    const int cell = static_cast<int>(std::floor(p.x / spacing));
    for (int i = cell - 2; i <= cell + 2; ++i) {
        const float x = (static_cast<float>(i) + 0.2F + 0.6F * random(i, 0, seed)) * spacing;
        const float tall = height * (0.45F + 0.75F * random(i, 1, seed) * random(i, 2, seed) +
                                     0.25F * clamp01(noise(x * 3, 0, seed)));
        const float down = (p.y - (ground.at(x) + 0.006F - tall)) / tall; // 0 at the tip, 1 at the foot
        if (down < 0 || down > 1.3F) {
            nearest = std::min(nearest, std::max(-down * tall, std::abs(p.x - x)));
            continue;
        }
        // Branches hang in tiers, each wider than the one above.
        const float tiers = 7 + 4 * random(i, 3, seed);
        const float tier = down * tiers - std::floor(down * tiers);
        const float side = p.x < x ? 5.0F : 9.0F;
        const float wide = tall * 0.2F * (0.12F + down) * (0.55F + 0.45F * tier) *
                           (0.85F + 0.3F * random(i, static_cast<int>(down * tiers + side), seed));
        nearest = std::min(nearest, std::abs(p.x - x) - wide);
    }
    return nearest;
}

} // namespace tindrel::drawings
