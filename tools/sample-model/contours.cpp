/*
 * Describes the fine detail of a picture by one number for each cell, the index of an edge or line
 * in a fixed table. The table holds the pixels that each contour adds to smoothly enlarged
 * colours, and weights that tell its strength from the colours of nine cells, so no strength needs
 * storing. `found` averages the cells, picks the contour that fits best and then corrects the
 * colours; `drawn` goes the other way. The number means nothing without the table: a change to its
 * entries or their order makes stored numbers name other contours.
 */
#include "contours.h"

#include "layers.h"
#include "strokes.h"

#include <cmath>
#include <numbers>

namespace tindrel::contours
{

namespace
{

using drawings::Picture;

constexpr int64_t pixelCount = int64_t{cellSize} * cellSize;
constexpr int64_t neighbours = 9; // a cell and those around it, row by row

// What the contours look like, one after the other.
struct Table {
    int64_t count = 0;
    std::vector<float> pixels;  // what each adds to smoothly enlarged colours: [count, pixelCount]
    std::vector<float> weights; // how strong the nine colours make it: [count, neighbours]
};

// `cover` tells for a distance from the middle of the cell, along `angle`, how much is covered.
template <typename Cover>
void append(Table &table, float angle, Cover cover)
{
    // Three cells a side, because the strength of the middle one is read from its neighbours too.
    // Pixels are measured from their centres, hence the 0.5.
    constexpr int size = 3 * cellSize;
    Picture picture{size, size, {}};
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const auto fromMiddle = [](int pixel) {
                return static_cast<float>(pixel) + 0.5F - static_cast<float>(size) / 2;
            };
            const float distance = fromMiddle(x) * std::cos(angle) + fromMiddle(y) * std::sin(angle);
            const float value = drawings::clamp01(cover(distance));
            picture.pixels.push_back({value, value, value});
        }
    }
    // Just what smooth enlarging misses goes into the table. `nearest` compares it with a
    // picture's remainder after the network's own enlarging, so both ways of enlarging have to
    // agree.
    const auto means = reduced(picture, cellSize);
    const auto smooth = enlarged(means, cellSize);
    for (int y = cellSize; y < 2 * cellSize; ++y) {
        for (int x = cellSize; x < 2 * cellSize; ++x) {
            const auto pixel = static_cast<size_t>(y * size + x);
            // Red, green and blue are equal here, so one of them will do.
            table.pixels.push_back(picture.pixels[pixel].g - smooth.pixels[pixel].g);
        }
    }
    // The weights add up to 0, so an even colour has no effect. Colours that are 0.2 + 0.5 · cell
    // give a strength of 0.5 · s / (s + 0.01), where s is the sum of squares: with s = 0.99 that
    // is 0.495.
    float mean = 0;
    for (const auto &cell : means.pixels) {
        mean += cell.g / static_cast<float>(neighbours);
    }
    float squares = 0.01F; // next to nothing in the colours gives no contour
    for (const auto &cell : means.pixels) {
        squares += (cell.g - mean) * (cell.g - mean);
    }
    for (const auto &cell : means.pixels) {
        table.weights.push_back((cell.g - mean) / squares);
    }
    ++table.count;
}

Table makeTable()
{
    constexpr float softness = 1.5F; // of an edge, in pixels
    const auto turned = [](int direction, int directions) {
        return std::numbers::pi_v<float> * static_cast<float>(direction) / static_cast<float>(directions);
    };
    Table table;
    // The empty contour has to come first: its index 0 is what the decoder falls back to for cells
    // without one.
    append(table, 0, [](float) { return 0.0F; });
    constexpr int edgeDirections = 24; // fewer give slanting edges teeth
    for (int direction = 0; direction < edgeDirections; ++direction) {
        // Half a turn is enough: an edge turned by 180° is the same edge at the opposite place
        // with a negative strength. Places beyond the middle cell serve slanting edges that cut
        // its corners.
        for (int place = -10; place <= 10; ++place) {
            append(table, turned(direction, edgeDirections), [place](float distance) {
                return 0.5F + (distance - static_cast<float>(place)) / softness;
            });
        }
    }
    constexpr int lineDirections = 12;
    for (const float width : {3.0F, 6.0F}) {
        for (int direction = 0; direction < lineDirections; ++direction) {
            for (int place = -6; place <= 6; ++place) {
                append(table, turned(direction, lineDirections), [place, width](float distance) {
                    // Half covered at width / 2 from the middle of the line: for width 3 that is a
                    // distance of 1.5. The clamping in `append` flattens what goes beyond 0 and 1.
                    return 0.5F + (width / 2 - std::abs(distance - static_cast<float>(place))) / softness;
                });
            }
        }
    }
    return table;
}

const Table &table()
{
    // Built on first use and then shared, as pixels and weights are asked for separately and must
    // come from the same entries.
    static const Table table = makeTable();
    return table;
}

Value pixelsOfAll(ProgramWriter &program)
{
    constexpr float step = 1.0F / 128;
    std::vector<float> shades;
    for (int i = 0; i < 256; ++i) {
        shades.push_back(static_cast<float>(i - 128) * step);
    }
    std::vector<uint8_t> indices;
    for (const float value : table().pixels) {
        // One byte for each pixel, in steps of 1/128: 0.25 becomes 32 + 128 = 160, and shade 160
        // is 0.25 again. The range is -1 to 127/128, so a value of 1 is clamped to 255.
        indices.push_back(static_cast<uint8_t>(std::clamp(std::lround(value / step) + 128, 0L, 255L)));
    }
    return program.palette(indices, shades, {table().count, pixelCount});
}

Value weightsOfAll(ProgramWriter &program)
{
    // Kept in half precision to save space, and widened for the calculation.
    return program.cast(program.weight(table().weights, {table().count, neighbours}, "fp16"), "fp32");
}

// Each cell's colour and those around it: [9, 3, rows, columns].
Value around(ProgramWriter &program, const Value &colours)
{
    const auto rows = colours.shape[2];
    const auto columns = colours.shape[3];
    // Cells at the border take their own colour for the neighbours they lack, so the border looks
    // like no edge.
    const auto padded = program.operation(
        "pad",
        {{"mode", std::string("replicate")}, {"pad", std::vector<int32_t>{1, 1, 1, 1}}, {"x", colours}},
        {1, colours.shape[1], rows + 2, columns + 2});
    std::vector<Value> all;
    for (int64_t row = 0; row < 3; ++row) {
        for (int64_t column = 0; column < 3; ++column) {
            // Row by row, with the cell itself as the fifth: the weights in the table have the
            // same order.
            all.push_back(
                program.slice(program.slice(padded, 2, row, row + rows), 3, column, column + columns));
        }
    }
    return program.concat(all, 0);
}

// In which direction of the colours the nine cells differ most: [1, 3, rows, columns], of length 1.
Value mainDirection(ProgramWriter &program, const Value &differences)
{
    // Power iteration: multiplying by the differences and back again stretches the direction most
    // along the greatest one. If the cells differ in red alone, the first round gives 1, 0, 0. The
    // start has a part in each colour, so none of them is missed by itself.
    auto direction = program.weight(std::vector{0.6F, 0.7F, 0.4F}, {1, 3, 1, 1});
    constexpr int rounds = 5; // each brings it nearer
    for (int round = 0; round < rounds; ++round) {
        const auto along = program.reduce("reduce_sum", program.binary("mul", differences, direction), 1);
        direction = program.reduce("reduce_sum", program.binary("mul", differences, along), 0);
        const auto square = program.reduce("reduce_sum", program.binary("mul", direction, direction), 1);
        // In an even area the sum is 0; the epsilon then keeps the direction at 0 instead of
        // dividing by it.
        direction = program.binary(
            "mul", direction, program.operation("rsqrt", {{"epsilon", 1e-12F}, {"x", square}}, square.shape));
    }
    return direction;
}

// The contour that comes closest to what each cell's pixels add to its colour.
Value nearest(ProgramWriter &program, const Value &picture, const Value &colours)
{
    const auto rows = colours.shape[2];
    const auto columns = colours.shape[3];
    const auto cells = rows * columns;
    const auto all = around(program, colours);
    const auto differences = program.binary("sub", all, program.reduce("reduce_mean", all, 0));
    const auto direction = mainDirection(program, differences);

    const auto rest = program.binary("sub", picture, enlarged(program, colours, cellSize));
    // The colours move to the first dimension, so that each is split into the pixels of its cells
    // on its own. Then they are summed along the main direction, which leaves one number for each
    // pixel.
    const auto blocks =
        program.operation("pixel_unshuffle",
                          {{"downscale_factor", cellSize},
                           {"x", program.reshape(rest, {3, 1, picture.shape[2], picture.shape[3]})}},
                          {3, pixelCount, rows, columns});
    const auto seen = program.reshape(
        program.reduce("reduce_sum",
                       program.binary("mul", blocks, program.reshape(direction, {3, 1, rows, columns})), 0),
        {pixelCount, cells});
    const auto along = program.reshape(
        program.reduce("reduce_sum", program.binary("mul", differences, direction), 1), {neighbours, cells});

    // (seen - strength · pixels)² without seen², which is the same for all.
    const auto pixels = pixelsOfAll(program);
    const auto strength = program.matmul(weightsOfAll(program), along);
    const auto squares = program.reduce("reduce_sum", program.binary("mul", pixels, pixels), 1);
    // The greater, the closer. With strength 0.5 and squares 4, a match of 1.5 between pixels and
    // contour gives 0.5 · (3 - 2) = 0.5, but a match of 0.8 gives 0.5 · (1.6 - 2) = -0.2. The
    // empty contour has 0, so it wins over those that would make things worse.
    const auto likeness =
        program.binary("mul", strength,
                       program.binary("sub", program.binary("mul", program.matmul(pixels, seen), 2.0F),
                                      program.binary("mul", strength, squares)));
    const auto best = program.operation("reduce_argmax", {{"axis", 0}, {"keep_dims", true}, {"x", likeness}},
                                        {1, cells}, "int32");
    return program.reshape(program.cast(best, "fp32"), {1, 1, rows, columns});
}

} // namespace

Cells found(ProgramWriter &program, const Value &picture)
{
    const auto means = averaged(program, picture, cellSize, cellSize);
    Cells cells{means, nearest(program, picture, means)};
    // What is enlarged smoothly is paler than its cells. A film passes here with each frame, so it would fade.
    constexpr int rounds = 2;
    for (int round = 0; round < rounds; ++round) {
        // The contour stays as it was chosen; the colours alone are moved. If a cell should have
        // 0.8 and is drawn with a mean of 0.7, its colour becomes 0.9. Neighbours affect each
        // other, so a second round follows.
        const auto lost =
            program.binary("sub", means, averaged(program, drawn(program, cells), cellSize, cellSize));
        cells.colours = program.binary("add", cells.colours, lost);
    }
    return cells;
}

Value drawn(ProgramWriter &program, const Cells &cells)
{
    const auto &[colours, contours] = cells;
    const auto rows = colours.shape[2];
    const auto columns = colours.shape[3];
    // The indices must lie within the table, as they go to the lookup unchecked.
    const auto indices = program.cast(program.reshape(contours, {rows * columns}), "int32");
    const auto ofCells = [&](const Value &all) {
        const auto size = all.shape[1];
        const auto found = program.operation("gather", {{"axis", 0}, {"indices", indices}, {"x", all}},
                                             {rows * columns, size});
        return program.transpose(program.reshape(found, {1, rows, columns, size}), {0, 3, 1, 2});
    };
    const auto weights = program.reshape(ofCells(weightsOfAll(program)), {neighbours, 1, rows, columns});
    // A strength for each of the three colours, from the nine cells around. So an edge between red
    // and blue is drawn with opposite signs in the two.
    const auto strength =
        program.reduce("reduce_sum", program.binary("mul", around(program, colours), weights), 0);
    const auto pixels = program.binary("mul", ofCells(pixelsOfAll(program)),
                                       program.reshape(strength, {3, 1, rows, columns}));
    // The shuffle puts the pixels of each cell in their places, with the colours still in the
    // first dimension; the reshape then makes them channels of one picture.
    const auto sharp =
        program.reshape(shuffled(program, pixels, cellSize), {1, 3, rows * cellSize, columns * cellSize});
    return program.binary("add", enlarged(program, colours, cellSize), sharp);
}

} // namespace tindrel::contours
