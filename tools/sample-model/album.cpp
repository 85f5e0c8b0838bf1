/*
 * Paints variants of the motifs into pages of cells and works out where in a canvas a picture may
 * begin. The constructor calls paint, which chooses the variants and shares the Paintings out
 * among threads; later calls only read the pages, which copies of an Album have in common. In a
 * page with layers, the background times what the foreground lets through, plus what the
 * foreground adds, gives the drawing again. The place methods read these byte planes to keep
 * bright spots and single things in sight. allStrokes and firstStrokes walk the pages in the same
 * order and have to change together.
 */
#include "album.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <iterator>
#include <numeric>
#include <sstream>
#include <thread>

namespace tindrel
{

namespace
{

using drawings::Colour;
using drawings::Layers;
using drawings::Motif;
using drawings::Picture;

std::vector<std::string> words(const std::string &text)
{
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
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
    // Each mood brings its first match forward to `next`, and the rotation keeps the others in
    // order. With the moods day, night, winter, evening and a count of 2 the order becomes 1, 3,
    // 0, 2, so night and evening stay. A mood without a match uses up no place.
    for (const std::string mood : {"night", "evening", "day", "winter"}) {
        const auto found = std::find_if(next, all.end(), [&](int variant) {
            return std::ranges::count(words(variants[static_cast<size_t>(variant)].moods), mood) > 0;
        });
        if (found != all.end()) {
            std::rotate(next, found, found + 1);
            ++next;
        }
    }
    // The first `count` stay whatever they are. Behind them only variants with a subject do, so
    // the result may be longer than `count`.
    const auto rest =
        std::stable_partition(all.begin() + static_cast<std::ptrdiff_t>(count), all.end(), [&](int variant) {
            return !variants[static_cast<size_t>(variant)].subject.empty();
        });
    all.erase(rest, all.end());
    return all;
}

// Rounds instead of cutting off: 0.5 gives 127.5 and so 128. What page() has left to add may fall
// below 0 and ends at 0 here.
uint8_t toByte(float value)
{
    return static_cast<uint8_t>(std::lround(255 * drawings::clamp01(value)));
}

// One channel after the other, not pixel by pixel: with n cells the green of cell i is at n + i,
// as brightestColumn expects.
std::vector<uint8_t> planesOf(const Picture &cells)
{
    std::vector<uint8_t> planes;
    for (const auto channel : {&Colour::r, &Colour::g, &Colour::b}) {
        for (const auto &colour : cells.pixels) {
            planes.push_back(toByte(colour.*channel));
        }
    }
    return planes;
}

// Needs a picture at least as wide as high. Of 512 × 256 pixels it leaves out (512 - 256) / 2 =
// 128 columns on the left and as many on the right.
Picture middleOf(const Picture &picture)
{
    Picture middle{picture.height, picture.height, {}};
    for (int y = 0; y < picture.height; ++y) {
        const auto row = picture.pixels.begin() + y * picture.width + (picture.width - picture.height) / 2;
        middle.pixels.insert(middle.pixels.end(), row, row + picture.height);
    }
    return middle;
}

// Keeps a reference to the motif, not a copy: the motifs have to live until paint has its pages.
class Painting
{
public:
    Painting(const Motif &motif, int variant, int width, int height)
        : m_motif(motif)
        , m_variant(variant)
        , m_width(width)
        , m_height(height)
    {
    }

    Album::Page page(bool hasLayers) const
    {
        const auto &variant = m_motif.variants[static_cast<size_t>(m_variant)];
        const auto whole = draw({});
        const auto cells = static_cast<size_t>(m_width / 8 * (m_height / 8));
        Album::Page page{.motif = m_motif.name, .subject = variant.subject, .moods = words(variant.moods)};
        if (m_width >= m_height) {
            page.picture = middleOf(whole);
        }
        const std::vector<uint8_t> none(cells, 0), all(cells, 255);
        // Without layers the foreground has its five planes all the same: it adds nothing, lets
        // everything through and has no strokes. foregroundPlaces then finds nothing that covers
        // and falls back to the background's places.
        if (!hasLayers) {
            page.background = layer(reduced(whole, 8), whole, all);
            page.foreground = {std::vector<uint8_t>(3 * cells), none, {}};
            append(page.foreground.planes, all);
            append(page.foreground.planes, none);
            return page;
        }
        const auto background = draw({.hasForeground = false});
        const auto behind = reduced(background, 8);
        const auto passing = transparency();
        // transparency() draws at half size, so 4 × 4 of its pixels make a cell.
        const auto through = reduced(passing, 8 / markerScale);
        auto added = reduced(whole, 8);
        for (size_t i = 0; i < cells; ++i) {
            // Takes away what shows through of the background, as it is added again later: with
            // 0.8 behind, 0.25 let through and 0.5 in the drawing, 0.5 - 0.2 = 0.3 is left to add.
            added.pixels[i] += behind.pixels[i] * -through.pixels[i].g;
        }
        const auto own = covered(through);
        page.background = layer(behind, background, all);
        page.foreground = layer(added, apart(whole, background, passing), own);
        for (const auto &colour : through.pixels) {
            page.foreground.planes.push_back(toByte(colour.g));
        }
        append(page.foreground.planes, own);
        return page;
    }

private:
    static void append(std::vector<uint8_t> &planes, const std::vector<uint8_t> &plane)
    {
        planes.insert(planes.end(), plane.begin(), plane.end());
    }

    Picture draw(const Layers &layers, int scale = 1) const
    {
        return drawings::draw(m_motif, m_variant, m_width / scale, m_height / scale, layers);
    }

    // With the strokes of the cells that `own` names.
    static Album::Layer layer(const Picture &colours, const Picture &picture, const std::vector<uint8_t> &own)
    {
        Album::Layer result{planesOf(colours), {}, {}};
        const auto strokes = strokesOf(picture);
        for (size_t i = 0; i < strokes.size(); ++i) {
            // hasStrokes gets an entry for each cell, strokes only for those with a 1, in the same
            // order. Which strokes belong to a cell follows from counting the ones before it.
            const bool isSeen = own[i] > 0 && strokes[i].isVisible();
            result.hasStrokes.push_back(isSeen ? 1 : 0);
            if (isSeen) {
                result.strokes.push_back(strokes[i]);
            }
        }
        return result;
    }

    // Next to a covered cell the foreground has its strokes, too: colours run over from cell to cell.
    static std::vector<uint8_t> covered(const Picture &through)
    {
        // Above this share a cell counts as bare. Any other cell marks itself and its neighbours,
        // up to 3 × 3 cells, cut off at the picture's edges.
        constexpr float clear = 0.97F;
        std::vector<uint8_t> result(through.pixels.size());
        for (int y = 0; y < through.height; ++y) {
            for (int x = 0; x < through.width; ++x) {
                if (through.pixels[static_cast<size_t>(y * through.width + x)].g > clear) {
                    continue;
                }
                for (int row = std::max(y - 1, 0); row <= std::min(y + 1, through.height - 1); ++row) {
                    for (int column = std::max(x - 1, 0); column <= std::min(x + 1, through.width - 1);
                         ++column) {
                        result[static_cast<size_t>(row * through.width + column)] = 255;
                    }
                }
            }
        }
        return result;
    }

    // The foreground before a smooth background: the strokes of another one are seen behind it later.
    static Picture apart(Picture whole, const Picture &background, const Picture &passing)
    {
        const auto smooth = enlarged(reduced(background, 8), 8);
        for (int y = 0; y < whole.height; ++y) {
            for (int x = 0; x < whole.width; ++x) {
                const auto pixel = static_cast<size_t>(y * whole.width + x);
                const auto marker = static_cast<size_t>(y / markerScale * passing.width + x / markerScale);
                // Swaps the background's detail for its smooth version, as far as it shows
                // through. Where it is 0.6 and smooth 0.5, a pixel that lets all through falls by
                // 0.1, and one that lets nothing through stays.
                const auto difference = smooth.pixels[pixel] + background.pixels[pixel] * -1;
                whole.pixels[pixel] += difference * passing.pixels[marker].g;
            }
        }
        return whole;
    }

    // Before white and before black the foreground looks alike where it covers; water shows both less
    // strongly.
    Picture transparency() const
    {
        constexpr Colour white{1, 1, 1};
        constexpr Colour black{};
        const auto light = draw({.background = white}, markerScale);
        const auto dark = draw({.background = black}, markerScale);
        const auto lightest = draw({.hasForeground = false, .background = white}, markerScale);
        const auto darkest = draw({.hasForeground = false, .background = black}, markerScale);
        Picture through = light;
        for (size_t i = 0; i < through.pixels.size(); ++i) {
            constexpr float least = 0.02F;
            const float most = lightest.pixels[i].g - darkest.pixels[i].g;
            const float seen = light.pixels[i].g - dark.pixels[i].g;
            // Only green is used from here on; red and blue are left over from `light`. With 0.9
            // before white, 0.3 before black and a full range of 1 the share is 0.6. Where even
            // the bare background hardly differs there is nothing to measure, and dividing by
            // almost 0 would give noise: such pixels count as clear.
            through.pixels[i].g = most < least ? 1 : drawings::clamp01(seen / most);
        }
        return through;
    }

    // Has to divide 8, so that the reduced markers meet the cells of the full picture.
    static constexpr int markerScale = 2;

    const Motif &m_motif;
    int m_variant;
    int m_width;
    int m_height;
};

std::vector<Album::Page> paint(int width, int height, int variants, bool hasLayers)
{
    std::vector<Painting> paintings;
    for (const auto &motif : drawings::motifs()) {
        for (const int variant : mostWanted(motif.variants, static_cast<size_t>(variants))) {
            paintings.emplace_back(motif, variant, width, height);
        }
    }
    // Has its full size before the threads start. Each index is drawn from `next` once, so no two
    // threads write the same page, no lock is needed, and the pages keep the order of the
    // paintings.
    std::vector<Album::Page> pages(paintings.size());
    std::atomic<size_t> next = 0;
    const auto work = [&] {
        for (size_t i = next++; i < paintings.size(); i = next++) {
            pages[i] = paintings[i].page(hasLayers);
        }
    };
    {
        // The threads are joined at the end of this block, before the pages are returned.
        // hardware_concurrency() may be 0 where the number is unknown, and one thread has to work
        // even then.
        std::vector<std::jthread> threads;
        for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1U); ++i) {
            threads.emplace_back(work);
        }
    }
    return pages;
}

} // namespace

Album::Album(int canvasWidth, int height, int variants, bool hasLayers)
    : m_width(canvasWidth)
    , m_height(height)
    , m_canvasWidth(canvasWidth)
    , m_pages(std::make_shared<std::vector<Page>>(paint(canvasWidth, height, variants, hasLayers)))
{
}

// Cheap, as the copy shares the pages. The canvas keeps its width, so the planes are still read
// with canvasColumns() in a row.
Album Album::withWidth(int width) const
{
    Album album = *this;
    album.m_width = width;
    return album;
}

// Where the ends of a canvas meet a drawing fades into itself: smaller pictures leave that out. One that shows the
// whole canvas may begin anywhere, as long as sun or moon keep away from its edges.
Album::Places Album::backgroundPlaces(const Page &page) const
{
    constexpr int32_t end = 9;
    const auto rest = static_cast<int32_t>(canvasColumns() - columns());
    if (rest > 0) {
        // A canvas of 128 columns and a picture of 64 give 9 to 55: the last picture ends 9
        // columns before the canvas does. `rest` has to be at least 18, or first would pass last,
        // which std::clamp in foregroundPlaces does not allow.
        return {end, rest - end};
    }
    if (!isClosed()) {
        return {0, 0};
    }
    const auto all = static_cast<int32_t>(columns());
    // With 128 columns and the light in column 20 the places are 52 to 116. Begun at 52, the
    // picture has the light in column 96, and at 116 in column 32: it stays in the middle half.
    // Places may pass the canvas's width and are meant to wrap round.
    const auto light = brightestColumn(page);
    return {light + all / 4, light + all * 3 / 4}; // counted on from the canvas's end
}

// Pictures twice as wide as high show all directions: their ends meet.
bool Album::isClosed() const
{
    return m_width == m_canvasWidth && m_width >= 2 * m_height;
}

int32_t Album::brightestColumn(const Page &page) const
{
    const auto cells = static_cast<size_t>(rows() * canvasColumns());
    std::vector<float> columns(static_cast<size_t>(canvasColumns()));
    for (size_t i = 0; i < cells; ++i) {
        const auto &planes = page.background.planes;
        const int sum = planes[i] + planes[cells + i] + planes[2 * cells + i];
        // The high power lets a small bright spot win over a wide pale sky: a cell of half
        // brightness counts 1/256 of a white one.
        columns[i % columns.size()] += std::pow(static_cast<float>(sum) / (3 * 255), 8.0F);
    }
    return static_cast<int32_t>(std::ranges::max_element(columns) - columns.begin());
}

// A single thing stays in sight: its middle keeps away from the picture's edges.
Album::Places Album::foregroundPlaces(const Page &page) const
{
    const auto all = backgroundPlaces(page);
    float weight = 0;
    float moment = 0;
    int covered = 0;
    for (int64_t x = 0; x < canvasColumns(); ++x) {
        float cover = 0;
        for (int64_t y = 0; y < rows(); ++y) {
            // The fourth plane, after red, green and blue: how much of the background passes.
            // Below 128 the cell covers more than half of it.
            const auto cell = static_cast<size_t>((3 * rows() + y) * canvasColumns() + x);
            cover += page.foreground.planes[cell] < 128 ? 1 : 0; // light that falls from it may be cut off
        }
        weight += cover;
        moment += cover * static_cast<float>(x);
        covered += cover > 1 ? 1 : 0;
    }
    // Nothing covers, or something covers at least two cells in more than three quarters of the
    // columns: there is no single thing to keep in sight.
    if (weight == 0 || covered > canvasColumns() * 3 / 4) {
        return all;
    }
    constexpr float edge = 0.27F;
    const auto begin = [&](float share) {
        const auto place =
            static_cast<int32_t>(std::lround(moment / weight - share * static_cast<float>(columns())));
        // Puts the thing's middle at `share` of the picture's width. With 64 of 128 columns and
        // the middle at 60, the places are 60 - 46.72, so 13, to 60 - 17.28, so 43. On a closed
        // canvas a place may be negative, and one more round makes it positive without changing
        // the picture.
        return isClosed() ? place + static_cast<int32_t>(columns()) : std::clamp(place, all.first, all.last);
    };
    return {begin(1 - edge), begin(edge)};
}

std::vector<Strokes> Album::allStrokes() const
{
    std::vector<Strokes> strokes{Strokes::none};
    for (const auto &page : pages()) {
        for (const auto *layer : {&page.background, &page.foreground}) {
            strokes.insert(strokes.end(), layer->strokes.begin(), layer->strokes.end());
        }
    }
    return strokes;
}

// Counts from 1, as entry 0 of allStrokes is none. If the first page has 5 strokes behind and 3 in
// front, the second begins at 9. Floats hold such whole numbers exactly up to 2^24.
std::vector<float> Album::firstStrokes() const
{
    std::vector<float> result;
    size_t first = 1;
    for (const auto &page : pages()) {
        result.push_back(static_cast<float>(first));
        first += page.background.strokes.size() + page.foreground.strokes.size();
    }
    return result;
}

} // namespace tindrel
