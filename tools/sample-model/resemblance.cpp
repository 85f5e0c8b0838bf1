/*
 * Adds operations to a program that compare a picture with each drawing of the album and turn the
 * result into shares. Both are cut into the same grid of parts, each described by its colours and
 * its weighted place; the numbers of the drawings are computed here and stored as weights, those
 * of the picture are computed when the model runs. For each part the nearest one of each drawing
 * is sought, the differences are averaged over the picture, and a softmax weighs the drawings
 * against a fixed score for "none".
 */
#include "resemblance.h"

#include "layers.h"

#include <cmath>

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;

constexpr int64_t mostParts = 256;
constexpr float distanceWeight = 0.45F; // of a picture's whole width, beside a colour's -1 … 1
constexpr float tolerance = 0.002F;     // mean square difference at which doubt begins
constexpr float limit = 0.025F;         // and where no drawing counts any more

// Each part has five numbers: its colours and its place.
constexpr int64_t numbers = 5;

// Pairs of x and y, row by row, the same order as the pixels they are joined to. Column 8 of 16
// gives 0.45 × 8 / 16 = 0.225.
std::vector<float> places(int64_t width, int64_t height)
{
    std::vector<float> values;
    for (int64_t row = 0; row < height; ++row) {
        for (int64_t column = 0; column < width; ++column) {
            values.push_back(distanceWeight * static_cast<float>(column) / static_cast<float>(width));
            values.push_back(distanceWeight * static_cast<float>(row) / static_cast<float>(height));
        }
    }
    return values;
}

} // namespace

// A square difference is a² + b² - 2ab, so one product compares all parts of all drawings.
Value resemblance(ProgramWriter &program, const Album &album, const Value &colours)
{
    int size = 4; // of a part, in cells
    // Latents of 64 × 64 keep parts of 4 cells, which makes 16 × 16 = 256; 128 × 128 would give
    // 1024 and goes on to parts of 8.
    while (album.latentWidth() / size * (album.latentHeight() / size) > mostParts) {
        size *= 2;
    }
    const auto width = album.latentWidth() / size;
    const auto height = album.latentHeight() / size;
    const auto parts = int64_t{width} * height;
    const auto pages = static_cast<int64_t>(album.pages().size());
    const auto where = places(width, height);

    std::vector<float> known;
    std::vector<float> squares;
    for (const auto &page : album.pages()) {
        const auto small = reduced(page.picture, 8 * size);
        for (size_t i = 0; i < small.pixels.size(); ++i) {
            const auto &[r, g, b] = small.pixels[i];
            const float part[numbers]{r, g, b, where[2 * i], where[2 * i + 1]};
            float square = 0;
            for (const float number : part) {
                // The factor 2 of 2ab is put into the weights, so the product needs no further
                // scaling.
                known.push_back(2 * number);
                square += number * number;
            }
            squares.push_back(square);
        }
    }

    const auto small = program.reshape(averaged(program, colours, size, size), {3, parts});
    const auto seen =
        program.concat({program.transpose(small, {1, 0}), program.weight(where, {parts, 2})}, 1);
    const auto products = program.matmul(seen, program.weight(known, {pages * parts, numbers}), true);
    // This is 2ab - b². As a² is the same for all candidates of one part, the greatest value marks
    // the smallest square difference, and a² is needed only once, after the maximum.
    const auto likeness = program.binary("sub", products, program.weight(squares, {1, pages * parts}));
    const auto nearest = program.reduce("reduce_max", program.reshape(likeness, {parts, pages, parts}), 2);
    const auto own = program.reduce("reduce_sum", program.binary("mul", seen, seen), 1);
    const auto difference = program.reduce(
        "reduce_mean", program.binary("sub", own, program.reshape(nearest, {parts, pages})), 0);
    // The score for "none" is -0.025 / 0.002 = -12.5. A perfect match scores 0 and leaves it
    // almost nothing, while a drawing at a difference of 0.025 is only as likely as "none".
    const auto scores = program.concat({program.binary("mul", difference, -1 / tolerance),
                                        program.weight(std::vector{-limit / tolerance}, {1, 1})},
                                       1);
    return program.operation("softmax", {{"axis", -1}, {"x", scores}}, scores.shape);
}

} // namespace tindrel
