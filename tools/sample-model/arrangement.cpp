/*
 * Builds the part of a network that turns weights over the pages of an album, and a few dice, into
 * a background and a foreground. For both layers it first works out a view, that is, which canvas
 * columns show and whether they are mirrored; colours and strokes then use the same columns and so
 * stay in line. Colours are blended over the pages by their weights. Strokes are numbers that
 * can't be blended, so they come from the page with the most weight.
 */
#include "arrangement.h"

#include "latents.h"
#include "layers.h"

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;
using Layer = Album::Layer Album::Page::*;

// Serves one call of `arranged`: it holds program and album by reference, and looks for the
// leading page once, when built, for both layers.
class Arranger
{
public:
    Arranger(ProgramWriter &program, const Album &album, const Value &drawing, const Value &dice)
        : m_program(program)
        , m_album(album)
        , m_drawing(drawing)
        , m_dice(dice)
        , m_pages(static_cast<int64_t>(album.pages().size()))
        , m_most(mostOf(program, drawing))
    {
    }

    Arrangement arrange() const
    {
        std::vector<Album::Places> behind, before;
        for (const auto &page : m_album.pages()) {
            behind.push_back(m_album.backgroundPlaces(page));
            before.push_back(m_album.foregroundPlaces(page));
        }
        const View back = view(behind, Die::backgroundPlace, Die::backgroundSide);
        const View fore = view(before, Die::foregroundPlace, Die::foregroundSide);
        const auto background = seen(back, planes(&Album::Page::background));
        // Of the foreground's planes 0 to 2 are colours, 3 is what shows through and 4 marks where
        // its strokes cover. Light falls on the colours alone, as the other two are shares.
        const auto foreground = seen(fore, planes(&Album::Page::foreground));
        const auto lit = light();
        return {{m_program.binary("mul", background, lit), strokes(back, &Album::Page::background)},
                {m_program.binary("mul", m_program.slice(foreground, 1, 0, 3), lit),
                 strokes(fore, &Album::Page::foreground)},
                m_program.slice(foreground, 1, 3, 4),
                isAbove(m_program, m_program.slice(foreground, 1, 4, 5), 0.5F),
                clarity(back, fore)};
    }

private:
    struct View {
        Value columns;    // of the canvas: [width]
        Value isMirrored; // 0 or 1; between two pictures it may change gently
    };

    Value die(Die which) const
    {
        const auto index = static_cast<int64_t>(which);
        return m_program.slice(m_dice, 1, index, index + 1);
    }

    View view(const std::vector<Album::Places> &places, Die place, Die side) const
    {
        std::vector<float> limits;
        for (const auto &[first, last] : places) {
            limits.insert(limits.end(), {static_cast<float>(first), static_cast<float>(last)});
        }
        const auto range = m_program.matmul(m_drawing, m_program.weight(limits, {m_pages, 2}));
        constexpr float evenly = 1.7F; // with this slope noise falls on all places alike
        // The sigmoid turns a die into a share of the way from first to last place. With places 10
        // to 30, a die of 0 gives 0.5 and so column 20; a die of 1 gives 0.85 and so column 27.
        const auto share = m_program.unary("sigmoid", m_program.binary("mul", die(place), evenly));
        const auto first = m_program.unary("round", mixed(m_program, m_program.slice(range, 1, 0, 1),
                                                          m_program.slice(range, 1, 1, 2), share));
        std::vector<float> columns;
        for (int64_t i = 0; i < m_album.columns(); ++i) {
            columns.push_back(static_cast<float>(i));
        }
        const auto all = m_program.binary("add", first, m_program.weight(columns, {1, m_album.columns()}));
        // The canvas closes to a ring: with 40 columns, a view that begins at 30 shows column 45 -
        // 40 = 5 as its sixteenth.
        const auto around = m_program.binary("mod", all, static_cast<float>(m_album.canvasColumns()));

        // For a single drawing the width is 0.001, so nearly any die ends at 0 or 1: 0.2 gives
        // 200.5, limited to 1. For two drawings in equal parts it is about 0.5, and a die of 0.1
        // gives 0.7, on the way from one side to the other. The small addend also keeps the
        // divisor from being 0.
        const auto width = m_program.binary("add", mixtureOf(m_program, m_drawing), 0.001F);
        const auto turn = m_program.binary("add", m_program.binary("real_div", die(side), width), 0.5F);
        return {m_program.cast(m_program.reshape(around, {m_album.columns()}), "int32"),
                m_program.reshape(limited(m_program, turn), {1, 1, 1, 1})};
    }

    // [1, planes, rows, canvas columns]
    Value planes(Layer layer) const
    {
        // One row for each page, so that the product with the weights blends them. This needs
        // pages of equal size.
        std::vector<uint8_t> table;
        for (const auto &page : m_album.pages()) {
            table.insert(table.end(), (page.*layer).planes.begin(), (page.*layer).planes.end());
        }
        std::vector<float> shades;
        for (int i = 0; i < 256; ++i) {
            shades.push_back(static_cast<float>(i) / 255);
        }
        const auto size = static_cast<int64_t>(table.size()) / m_pages;
        return onCanvas(m_program.matmul(m_drawing, m_program.palette(table, shades, {m_pages, size})));
    }

    Value onCanvas(const Value &cells) const
    {
        const auto planes = cells.shape[1] / (m_album.rows() * m_album.canvasColumns());
        return m_program.reshape(cells, {1, planes, m_album.rows(), m_album.canvasColumns()});
    }

    // The part of a canvas that the picture shows.
    Value seen(const View &view, const Value &canvas) const
    {
        const auto part =
            m_program.operation("gather", {{"axis", 3}, {"indices", view.columns}, {"x", canvas}},
                                {1, canvas.shape[1], canvas.shape[2], m_album.columns()});
        const auto mirrored =
            m_program.operation("reverse", {{"axes", std::vector<int32_t>{3}}, {"x", part}}, part.shape);
        return mixed(m_program, part, mirrored, view.isMirrored);
    }

    // Numbered in the order of their cells, those of the foreground after the others.
    Value strokes(const View &view, Layer layer) const
    {
        std::vector<uint8_t> table;
        std::vector<float> before;
        for (const auto &page : m_album.pages()) {
            const auto &hasStrokes = (page.*layer).hasStrokes;
            table.insert(table.end(), hasStrokes.begin(), hasStrokes.end());
            const bool isFirst = layer == &Album::Page::background;
            before.push_back(isFirst ? 0 : static_cast<float>(page.background.strokes.size()));
        }
        const auto cells = m_album.rows() * m_album.canvasColumns();
        const auto hasSome = ofPage(m_program.palette(table, std::vector{0.0F, 1.0F}, {m_pages, cells}));
        // Counts the cells with strokes from 1 along the whole canvas, before the view is cut out:
        // so a stroke keeps its number wherever the view begins. The product below sets other
        // cells to 0. If the background has 12 strokes, the third of the foreground gets 3 + 12 =
        // 15.
        const auto order = m_program.operation(
            "cumsum", {{"axis", 1}, {"exclusive", false}, {"reverse", false}, {"x", hasSome}}, hasSome.shape);
        const auto place = m_program.binary(
            "mul", hasSome, m_program.binary("add", order, ofPage(m_program.weight(before, {m_pages, 1}))));
        // A number blended with that of its mirror image would name some other stroke, so the side
        // is settled here even while the colours still blend.
        const View firm{view.columns, isAbove(m_program, view.isMirrored, 0.5F)};
        // Place and side share one number: place 15, mirrored, becomes 2 · 15 + 1 = 31. The
        // decoder takes it apart again.
        const auto number = m_program.binary("mul", seen(firm, onCanvas(place)), 2.0F);
        return m_program.binary("mul", m_program.binary("add", number, firm.isMirrored), latents::strokeStep);
    }

    Value ofPage(const Value &table) const
    {
        return m_program.operation("gather", {{"axis", 0}, {"indices", m_most}, {"x", table}},
                                   {1, table.shape[1]});
    }

    // Nothing while a mixture passes from one drawing, or side, to another.
    Value clarity(const View &back, const View &fore) const
    {
        // Twice the distance from one half: a share of 0.75 gives 0.5, and one of 0.5 gives 0.
        const auto fromHalf = [this](const Value &share) {
            const auto distance = m_program.unary("abs", m_program.binary("sub", share, 0.5F));
            return m_program.reshape(m_program.binary("mul", distance, 2.0F), {1, 1});
        };
        // Three pages with a third each are no clear drawing, but a third also has a distance from
        // one half. The lower bound makes it 0.
        const auto most = m_program.binary("maximum", m_program.reduce("reduce_max", m_drawing, 1), 0.5F);
        const auto sides = m_program.binary("minimum", fromHalf(back.isMirrored), fromHalf(fore.isMirrored));
        return m_program.binary("minimum", fromHalf(most), sides);
    }

    // From dim to warm and bright.
    Value light() const
    {
        // With this limit red is multiplied by 0.88 to 1.12, but blue by 0.97 to 1.03 only: that
        // makes bright light warm.
        constexpr float most = 1.5F;
        const auto strength =
            m_program.binary("minimum", m_program.binary("maximum", die(Die::light), -most), most);
        const auto warmth = m_program.weight(std::vector{0.08F, 0.05F, 0.02F}, {1, 3, 1, 1});
        const auto change = m_program.binary("mul", m_program.reshape(strength, {1, 1, 1, 1}), warmth);
        return m_program.binary("add", change, 1.0F);
    }

    ProgramWriter &m_program;
    const Album &m_album;
    Value m_drawing;
    Value m_dice;
    int64_t m_pages;
    Value m_most;
};

} // namespace

Arrangement arranged(ProgramWriter &program, const Album &album, const Value &drawing, const Value &dice)
{
    return Arranger(program, album, drawing, dice).arrange();
}

Value mostOf(ProgramWriter &program, const Value &drawing)
{
    return program.operation("reduce_argmax", {{"axis", 1}, {"keep_dims", false}, {"x", drawing}}, {1},
                             "int32");
}

Value mixtureOf(ProgramWriter &program, const Value &drawing)
{
    // A page with weight 1 gives 0, two with a half each give 0.5.
    return program.binary("sub", 1.0F, program.reduce("reduce_max", drawing, 1));
}

} // namespace tindrel
