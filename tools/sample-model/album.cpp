#include "album.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <iterator>
#include <numbers>
#include <numeric>
#include <span>
#include <sstream>
#include <thread>

namespace tindrel
{

namespace
{

std::vector<std::string> words(const std::string &text)
{
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

float squaredLength(std::span<const float> values)
{
    float sum = 0;
    for (const float value : values) {
        sum += value * value;
    }
    return sum;
}

// Waves that run across the picture whole times: those of two pages have nothing in common.
float wave(size_t page, float x, float y)
{
    const auto across = static_cast<float>(1 + page % 8);
    const auto down = static_cast<float>(page / 8);
    return std::numbers::sqrt2_v<float> * std::cos(2 * std::numbers::pi_v<float> * (across * x + down * y));
}

// What people ask for most comes first; with all variants the order stays.
std::vector<int> mostWanted(const std::vector<drawings::Variant> &variants, size_t count)
{
    std::vector<int> all(variants.size());
    std::iota(all.begin(), all.end(), 0);
    if (count >= all.size()) {
        return all;
    }
    auto next = all.begin();
    for (const std::string mood : {"night", "evening", "day", "winter"}) {
        const auto found = std::find_if(next, all.end(), [&](int variant) {
            return std::ranges::count(words(variants[static_cast<size_t>(variant)].moods), mood) > 0;
        });
        if (found != all.end()) {
            std::rotate(next, found, found + 1);
            ++next;
        }
    }
    all.resize(count);
    return all;
}

} // namespace

Album::Album(int width, int height, int variants) : m_width(width), m_height(height)
{
    std::vector<std::pair<const drawings::Motif *, int>> tasks;
    for (const auto &motif : drawings::motifs()) {
        for (const int variant : mostWanted(motif.variants, static_cast<size_t>(variants))) {
            tasks.emplace_back(&motif, variant);
            m_pages.push_back({motif.name, words(motif.variants[static_cast<size_t>(variant)].moods), {}});
        }
    }
    std::atomic<size_t> next = 0;
    const auto work = [&] {
        for (size_t i = next++; i < tasks.size(); i = next++) {
            auto picture = drawings::draw(*tasks[i].first, tasks[i].second, width, height);
            for (auto &colour : picture.pixels) {
                colour = colour * 2 + drawings::Colour{-1, -1, -1};
            }
            m_pages[i].picture = std::move(picture);
        }
    };
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1U); ++i) {
        threads.emplace_back(work);
    }
}

Latents Album::latents(const LatentSpace &space) const
{
    const auto fromColour = space.fromColour();
    const auto hidden = space.hiddenDirection();
    const auto cells = static_cast<size_t>(latentWidth() * latentHeight());
    std::vector<float> all(m_pages.size() * 4 * cells);
    std::vector<float> lengths; // of the colours: mean squares of a cell
    for (size_t page = 0; page < m_pages.size(); ++page) {
        const auto latents = std::span(all).subspan(page * 4 * cells, 4 * cells);
        const auto small = reduced(m_pages[page].picture, 8);
        for (size_t channel = 0; channel < 4; ++channel) {
            const auto &[r, g, b] = fromColour[channel];
            for (size_t cell = 0; cell < cells; ++cell) {
                const auto &colour = small.pixels[cell];
                latents[channel * cells + cell] = r * colour.r + g * colour.g + b * colour.b;
            }
        }
        lengths.push_back(squaredLength(latents) / static_cast<float>(cells));
    }
    const float longest = std::ranges::max(lengths);
    const float mark = std::sqrt(longest);
    for (size_t page = 0; page < m_pages.size(); ++page) {
        const float answer = -lengths[page] / (2 * mark);
        const float strength = std::sqrt(1.4F * longest - lengths[page] - answer * answer);
        for (size_t cell = 0; cell < cells; ++cell) {
            const auto column = static_cast<float>(cell % static_cast<size_t>(latentWidth()));
            const auto row = static_cast<float>(cell / static_cast<size_t>(latentWidth()));
            const float value = answer + strength * wave(page, column / static_cast<float>(latentWidth()),
                                                         row / static_cast<float>(latentHeight()));
            for (size_t channel = 0; channel < 4; ++channel) {
                all[(page * 4 + channel) * cells + cell] += hidden[channel] * value;
            }
        }
    }
    return {std::move(all), mark};
}

drawings::Picture reduced(const drawings::Picture &picture, int block)
{
    drawings::Picture result{picture.width / block, picture.height / block, {}};
    for (int y = 0; y < result.height; ++y) {
        for (int x = 0; x < result.width; ++x) {
            drawings::Colour sum;
            for (int row = y * block; row < (y + 1) * block; ++row) {
                for (int column = x * block; column < (x + 1) * block; ++column) {
                    sum += picture.pixels[static_cast<size_t>(row * picture.width + column)];
                }
            }
            result.pixels.push_back(sum * (1 / static_cast<float>(block * block)));
        }
    }
    return result;
}

} // namespace tindrel
