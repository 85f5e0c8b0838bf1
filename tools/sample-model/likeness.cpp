/*
 * Compares a picture with the drawings of an album by 24 numbers: the mean of each colour in eight
 * bands from top to bottom. For the drawings they are computed here, for several places of the
 * camera, and stored in the program as weights; for the picture the program computes them itself
 * when it runs. `differences` then compares each drawing alone, while `differenceFromPairs` looks
 * for the two weighted drawings whose sum comes closest.
 */
#include "likeness.h"

#include "layers.h"

#include <algorithm>

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;

constexpr int64_t bands = 8;
// Ordered by colour first, then by band. `bandsOf` and `m_seen` both have to keep to this order,
// as they are compared number by number.
constexpr int64_t numbers = 3 * bands;

Value across(ProgramWriter &program, const Value &column)
{
    // A column [n, 1] and its row [1, n] broadcast against each other to a table [n, n] of all
    // pairs.
    return program.reshape(column, {1, column.shape[0]});
}

// For each two drawings 0 where they make a whole. Those of one prompt never do, though half way to another
// prompt each has half a share.
Value isNoMixture(ProgramWriter &program, const Value &shares, const Value &marks)
{
    const auto distance = [&](const Value &x, const Value &y) {
        return program.unary("abs", program.binary("sub", x, y));
    };
    const auto rest = program.binary("sub", 1.0F, shares);
    // Shares of 0.3 and 0.7 make a whole, as 1 - 0.3 is 0.7; 0.3 and 0.5 don't.
    const auto isIncomplete = isAbove(program, distance(rest, across(program, shares)), 0.01F);
    const auto between = program.binary("add", distance(shares, across(program, shares)),
                                        distance(marks, across(program, marks)));
    // Equal shares with equal marks count as the same prompt. This also keeps a drawing from being
    // paired with itself, even when its share is a half.
    const auto isOfTwo = isAbove(program, between, 0.0001F);
    return program.binary("add", isIncomplete, program.binary("sub", 1.0F, isOfTwo));
}

} // namespace

std::vector<float> bandsOf(const Album &album, const Album::Page &page, double zoom, double side)
{
    const auto rows = static_cast<double>(album.rows());
    const auto columns = static_cast<double>(album.columns());
    const auto cells = static_cast<size_t>(album.rows() * album.canvasColumns());
    const auto width = static_cast<int64_t>(columns / zoom);
    const auto middle = static_cast<double>(album.canvasColumns()) / 2 + side * columns;
    // The window stays within the canvas. With 64 columns on a canvas of 96, a zoom of 2 and a
    // side of 0.25, it is 32 wide around column 64 and begins at 48. It must not be wider than the
    // canvas, or the limits of the clamp would cross.
    const auto left =
        std::clamp<int64_t>(static_cast<int64_t>(middle) - width / 2, 0, album.canvasColumns() - width);
    const auto row = [&](int64_t band) {
        // Zooming keeps the middle row in place: of 64 rows, a zoom of 2 leaves 16 to 48, four for
        // each band. `rows / zoom` has to be at least 8, or a band could be empty and its mean a
        // division by 0.
        return static_cast<int64_t>(rows / 2 + (static_cast<double>(band) / bands - 0.5) * rows / zoom);
    };
    std::vector<float> result;
    for (size_t colour = 0; colour < 3; ++colour) {
        for (int64_t band = 0; band < bands; ++band) {
            float sum = 0;
            int count = 0;
            for (int64_t y = row(band); y < row(band + 1); ++y) {
                for (int64_t x = left; x < left + width; ++x, ++count) {
                    const auto cell = static_cast<size_t>(y * album.canvasColumns() + x);
                    const auto place = colour * cells + cell;
                    // The fourth plane of the foreground says how much background comes through,
                    // all of it at 255. The foreground's own colours are added without a factor,
                    // so they must already be stored in proportion.
                    const auto through = static_cast<float>(page.foreground.planes[3 * cells + cell]) / 255;
                    sum += through * static_cast<float>(page.background.planes[place]) +
                           static_cast<float>(page.foreground.planes[place]);
                }
            }
            result.push_back(sum / static_cast<float>(255 * count));
        }
    }
    return result;
}

Value namedBy(ProgramWriter &program, const Value &leads)
{
    const auto pages = leads.shape[0];
    std::vector<float> identity(static_cast<size_t>(pages * pages));
    for (int64_t i = 0; i < pages; ++i) {
        identity[static_cast<size_t>(i * pages + i)] = 1;
    }
    // Multiplying by the identity keeps only the diagonal of the square table, what each page has
    // in its own column, and the sum gathers it into one column.
    return program.reduce("reduce_sum",
                          program.binary("mul", leads, program.weight(identity, {pages, pages})), 1);
}

Likeness::Likeness(ProgramWriter &program, const Album &album, const Value &colours) : m_program(program)
{
    const auto cells = colours.shape[2] * colours.shape[3];
    // Pixels lie row by row, so cutting each colour into eight equal runs gives eight horizontal
    // bands, provided that the height is a multiple of 8.
    m_seen = program.reshape(
        program.reduce("reduce_mean", program.reshape(colours, {1, numbers, cells / bands}), 2),
        {1, numbers});
    const auto pages = static_cast<int64_t>(album.pages().size());
    for (const double zoom : {1.0, 1.4, 2.0, 2.8, 4.0}) {
        for (const double side : {-0.25, 0.0, 0.25}) {
            std::vector<float> table;
            for (const auto &page : album.pages()) {
                const auto ofPage = bandsOf(album, page, zoom, side);
                table.insert(table.end(), ofPage.begin(), ofPage.end());
            }
            m_known.push_back(program.weight(table, {pages, numbers}));
        }
    }
}

Value Likeness::differences() const
{
    const auto at = [&](const Value &known) {
        const auto difference = m_program.binary("sub", known, m_seen);
        return m_program.reduce("reduce_mean", m_program.binary("mul", difference, difference), 1);
    };
    // For each drawing the best place of the camera counts. The loop meets the first table again,
    // which doesn't change the minimum.
    auto least = at(m_known.front());
    for (const auto &known : m_known) {
        least = m_program.binary("minimum", least, at(known));
    }
    return m_program.reshape(least, {1, least.shape[0]});
}

// |seen - a - b|², written out, for all drawings at all distances of the camera at once.
Value Likeness::differenceFromPairs(const Value &shares, const Value &marks) const
{
    const auto everywhere = [this](const Value &column) {
        std::vector<Value> all(m_known.size(), column);
        // The empty entry, with a share of 0, completes a drawing whose share is 1. The order has
        // to match `known`: all pages for one place of the camera, then the next, and this entry
        // last.
        all.push_back(m_program.weight(std::vector{0.0F}, {1, 1})); // one drawing, and nothing
        return m_program.concat(all, 0);
    };
    std::vector<Value> known = m_known;
    known.push_back(m_program.weight(std::vector<float>(numbers), {1, numbers}));
    const auto all = everywhere(shares);
    const auto parts = m_program.binary("mul", m_program.concat(known, 0), all);
    const auto squares = m_program.reduce("reduce_sum", m_program.binary("mul", parts, parts), 1);
    const auto likeness = m_program.matmul(parts, m_seen, true);
    const auto alone = m_program.binary("sub", squares, m_program.binary("mul", likeness, 2.0F));
    // Entry (i, j) is |a|² - 2a·seen + |b|² - 2b·seen + 2a·b. Only |seen|² is left out: it is the
    // same for all pairs, so it can be added after the minimum.
    const auto both = m_program.binary("add", m_program.binary("add", alone, across(m_program, alone)),
                                       m_program.binary("mul", m_program.matmul(parts, parts, true), 2.0F));
    // With colours from 0 to 1 an allowed pair stays near 24 at most, and one that is ruled out is
    // at least 100 - 24 = 76, so it can't win against an allowed one. If none is allowed, the
    // result is at least 100 / 24, about 4.2.
    constexpr float never = 100;
    const auto allowed = m_program.binary(
        "add", both, m_program.binary("mul", isNoMixture(m_program, all, everywhere(marks)), never));
    const auto seen = m_program.reduce("reduce_sum", m_program.binary("mul", m_seen, m_seen), 1);
    const auto least = m_program.reduce("reduce_min", allowed, std::vector<int32_t>{0, 1});
    // Dividing by `numbers` turns the sum of squares into a mean, on the same scale as
    // `differences`.
    return m_program.binary("mul", m_program.binary("add", least, seen), 1.0F / numbers);
}

} // namespace tindrel
