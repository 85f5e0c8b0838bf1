#include "layers.h"
#include "networks.h"
#include "strokes.h"

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;

template <size_t rows>
std::vector<float> flat(const std::array<std::array<float, 3>, rows> &matrix, float factor)
{
    std::vector<float> values;
    for (const auto &row : matrix) {
        for (const float value : row) {
            values.push_back(value * factor);
        }
    }
    return values;
}

// How much each drawing is to be seen at each place: [pages, 1, height, width]. Where none is, all are 0.
Value recognised(ProgramWriter &program, const Value &colours, const Album &album)
{
    const auto pages = static_cast<int64_t>(album.pages().size());
    const int64_t height = colours.shape[2] / 2;
    const int64_t width = colours.shape[3] / 2;
    const auto plane = static_cast<size_t>(height * width);
    std::vector<float> known(album.pages().size() * 3 * plane);
    for (size_t page = 0; page < album.pages().size(); ++page) {
        const auto small = reduced(album.pages()[page].picture, 16);
        for (size_t i = 0; i < plane; ++i) {
            known[(page * 3 + 0) * plane + i] = small.pixels[i].r;
            known[(page * 3 + 1) * plane + i] = small.pixels[i].g;
            known[(page * 3 + 2) * plane + i] = small.pixels[i].b;
        }
    }
    constexpr float tolerance = 0.0012F; // mean square difference of colours at which doubt begins
    constexpr float limit = 0.02F;       // and where no drawing counts any more
    const auto drawings = program.cast(program.weight(known, {pages, 3, height, width}, "fp16"), "fp32");
    const auto difference = program.binary("sub", drawings, averaged(program, colours, 2, 2));
    const auto square = program.reduce("reduce_sum", program.binary("mul", difference, difference), 1);
    const auto score = program.binary("mul", averaged(program, square, 7, 1), -1 / tolerance);
    const std::vector<float> nothing(plane, -limit / tolerance);
    const auto scores = program.concat({score, program.weight(nothing, {1, 1, height, width})}, 0);
    const auto share = program.operation("softmax", {{"axis", 0}, {"x", scores}}, scores.shape);
    return enlarged(program, program.slice(share, 0, 0, pages), 2);
}

} // namespace

// The mean colour of each cell, with next to no doubt about it.
void writeEncoder(const std::filesystem::path &folder, const Album &album, const LatentSpace &space)
{
    ProgramWriter program(folder);
    const auto picture = program.input("z", {1, 3, album.height(), album.width()});
    std::vector<float> factors;
    for (size_t colour = 0; colour < 3; ++colour) {
        for (const auto &channel : space.fromColour()) {
            factors.push_back(channel[colour] / space.scale);
        }
    }
    const auto mean = combined(program, averaged(program, picture, 8, 8), factors);
    const auto logVariance = program.binary("sub", program.binary("mul", mean, 0.0F), 30.0F);
    program.output("latent", program.concat({mean, logVariance}, 1));
    program.finish();
}

// Enlarges the colours smoothly, and adds the strokes of the drawings that it recognises.
void writeDecoder(const std::filesystem::path &folder, const Album &album, const LatentSpace &space)
{
    ProgramWriter program(folder);
    const int64_t height = album.latentHeight();
    const int64_t width = album.latentWidth();
    const auto pages = static_cast<int64_t>(album.pages().size());
    const auto latents = program.input("z", {1, 4, height, width});
    const auto colours = combined(program, latents, flat(space.toColour, space.scale));

    const auto known = strokes(album);
    const auto drawn = program.cast(
        program.palette(known.indices, known.table, {height * width, pages, Strokes::perCell}), "fp32");
    const auto share = program.transpose(
        program.reshape(recognised(program, colours, album), {1, pages, height * width}), {2, 0, 1});
    const auto added = program.reshape(program.matmul(share, drawn), {1, height, width, Strokes::perCell});
    const auto cells = program.transpose(added, {0, 3, 1, 2});
    const auto brightness = shuffled(program, program.slice(cells, 1, 0, 64), 8);
    const auto tint =
        enlarged(program, shuffled(program, program.slice(cells, 1, 64, Strokes::perCell), 4), 2);
    // Red and blue are kept as differences from the brightness; green is what makes up the rest.
    const std::vector<float> tintToColour{1, -0.299F / 0.587F, 0, 0, -0.114F / 0.587F, 1};
    const auto strokeColour = program.binary("add", combined(program, tint, tintToColour), brightness);
    program.output("image", program.binary("add", enlarged(program, colours, 8), strokeColour));
    program.finish();
}

} // namespace tindrel
