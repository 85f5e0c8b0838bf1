/*
 * Samples the height of a noisy skyline once for the whole canvas, answers queries from that
 * table, and measures how far a point is from firs rooted on it. A Ridge has to exist before
 * Firs::distance can ask it where a tree stands.
 */
#include "ridge.h"

#include <algorithm>
#include <cmath>

namespace tindrel::drawings
{

namespace
{

constexpr float margin = 0.2F; // reflections look past the edge

float outline(const RidgeShape &shape, float x)
{
    const float u = x / shape.width;
    const float rolling = noise(u, 0.3F, shape.seed) + 0.35F * noise(u * 2.3F, 7.1F, shape.seed + 1);
    float peaks = 0;
    float weight = 0.62F;
    float frequency = 1.1F;
    for (int octave = 0; octave < 6; ++octave) {
        // A zero of the noise becomes a sharp crest, since the absolute value folds both sides
        // downwards: noise 0 adds the full weight, 0.5 takes away a fifth of it.
        peaks += weight * (1 - 2.4F * std::abs(noise(u * frequency, 3.7F, shape.seed + 10 + octave)));
        weight *= 0.47F;
        frequency *= 2.07F;
    }
    return shape.top - shape.height * lerp(rolling, peaks - 0.25F, shape.ruggedness);
}

} // namespace

Ridge::Ridge(const RidgeShape &shape, const Canvas &canvas)
    : m_left(-canvas.aspect / 2 - margin)
    , m_step(canvas.pixel / 2)
{
    for (float x = m_left; x < canvas.aspect / 2 + margin; x += m_step) {
        m_outline.push_back(outline(shape, x));
    }
}

float Ridge::at(float x) const
{
    // Stops one sample short of the last, so that index + 1 is still inside the table. An x
    // outside the sampled span gets the outline near that end.
    const float place = std::clamp((x - m_left) / m_step, 0.0F, static_cast<float>(m_outline.size() - 2));
    const auto index = static_cast<size_t>(place);
    return lerp(m_outline[index], m_outline[index + 1], place - static_cast<float>(index));
}

float Firs::distance(Point p, const Ridge &ground) const
{
    float nearest = 1;
    const int cell = static_cast<int>(std::floor(p.x / spacing));
    // A tree may reach past its own cell, so two neighbours on either side are measured too.
    for (int i = cell - 2; i <= cell + 2; ++i) {
        const float x = (static_cast<float>(i) + 0.2F + 0.6F * random(i, 0, seed)) * spacing;
        // Trees stand together in groves, with lower ones between.
        const float grove = 0.42F + 0.75F * clamp01(0.45F + 1.3F * noise(x / (height * 5), 0.7F, seed));
        const float tall = height * grove * (0.55F + 0.65F * random(i, 1, seed) * random(i, 2, seed));
        const float down = (p.y - (ground.at(x) + 0.006F - tall)) / tall; // 0 at the tip, 1 at the foot
        if (down < 0 || down > 1.3F) {
            nearest = std::min(nearest, std::max(-down * tall, std::abs(p.x - x)));
            continue;
        }
        // Branches hang in tiers, each wider than the one above.
        const float tiers = 7 + 4 * random(i, 3, seed);
        // Runs from 0 to 1 down one tier and then drops back, which gives the saw-toothed edge.
        const float tier = down * tiers - std::floor(down * tiers);
        const float side = p.x < x ? 5.0F : 9.0F;
        const float wide = tall * 0.2F * (0.12F + down) * (0.55F + 0.45F * tier) *
                           (0.85F + 0.3F * random(i, static_cast<int>(down * tiers + side), seed));
        nearest = std::min(nearest, std::abs(p.x - x) - wide);
    }
    return nearest;
}

} // namespace tindrel::drawings
