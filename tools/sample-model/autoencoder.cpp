#include "layers.h"
#include "networks.h"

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

// The drawings' colours: [pages, 3, height, width].
Value knownColours(ProgramWriter &program, const Album &album)
{
    std::vector<float> values;
    for (const auto &page : album.pages()) {
        const auto small = reduced(page.picture, 8);
        for (const auto channel : {&drawings::Colour::r, &drawings::Colour::g, &drawings::Colour::b}) {
            for (const auto &colour : small.pixels) {
                values.push_back(colour.*channel);
            }
        }
    }
    const auto pages = static_cast<int64_t>(album.pages().size());
    const auto stored = program.weight(values, {pages, 3, album.latentHeight(), album.latentWidth()}, "fp16");
    return program.cast(stored, "fp32");
}

// How much each drawing is to be seen at each place: [pages, 1, height, width]. Where none is, all are 0.
Value recognised(ProgramWriter &program, const Value &difference)
{
    constexpr float tolerance = 0.0006F; // mean square difference at which doubt begins
    constexpr float limit = 0.013F;      // and where no drawing counts any more
    constexpr float most = 0.02F;        // that one place can differ, so that a stroke spoils no surroundings
    // Light and shade count; a tint may have been asked for.
    const auto weights = program.weight(std::vector{0.299F, 0.587F, 0.114F}, {1, 3, 1, 1});
    const auto shade = program.reduce("reduce_sum", program.binary("mul", difference, weights), 1);
    const auto tint = program.binary("mul", program.binary("sub", difference, shade), 0.2F);
    const auto square = program.binary("add", program.binary("mul", shade, shade),
                                       program.reduce("reduce_mean", program.binary("mul", tint, tint), 1));
    // The surroundings help: half the resolution, and a window of 7 × 7.
    const auto capped = program.binary("minimum", square, most);
    const auto around = averaged(program, averaged(program, capped, 2, 2), 7, 1);
    const auto score = program.binary("mul", around, -1 / tolerance);
    const auto plane = static_cast<size_t>(score.shape[2] * score.shape[3]);
    const std::vector<float> nothing(plane, -limit / tolerance);
    const auto scores =
        program.concat({score, program.weight(nothing, {1, 1, score.shape[2], score.shape[3]})}, 0);
    const auto share = program.operation("softmax", {{"axis", 0}, {"x", scores}}, scores.shape);
    return enlarged(program, program.slice(share, 0, 0, score.shape[0]), 2);
}

// Some samplers leave a little noise. Where a drawing is recognised, small and sudden differences from it go;
// wide ones, such as a tint, and strong ones, such as the lines of a sketch, stay.
Value cleaned(ProgramWriter &program, const Value &colours, const Value &difference, const Value &share)
{
    constexpr float strong = 0.06F;
    const auto deviation = program.reduce("reduce_sum", program.binary("mul", share, difference), 0);
    const auto sudden = program.binary("sub", deviation, averaged(program, deviation, 9, 1));
    const auto square = program.binary("mul", sudden, sudden);
    const auto small = program.binary("real_div", program.binary("mul", sudden, strong * strong),
                                      program.binary("add", square, strong * strong));
    return program.binary("sub", colours, small);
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
    const float strength = album.latents(space).mark / space.scale;
    std::vector<float> mark;
    for (const float channel : space.hiddenDirection()) {
        mark.push_back(channel * strength);
    }
    const auto colours = combined(program, averaged(program, picture, 8, 8), factors);
    const auto mean = program.binary("add", colours, program.weight(mark, {1, 4, 1, 1}));
    const auto logVariance = program.binary("sub", program.binary("mul", mean, 0.0F), 30.0F);
    program.output("latent", program.concat({mean, logVariance}, 1));
    program.finish();
}

// Enlarges the colours smoothly, and adds the strokes of the drawings that it recognises.
void writeDecoder(const std::filesystem::path &folder, const Album &album, const Strokes &strokes,
                  const LatentSpace &space)
{
    ProgramWriter program(folder);
    const int64_t height = album.latentHeight();
    const int64_t width = album.latentWidth();
    const auto pages = static_cast<int64_t>(album.pages().size());
    const auto latents = program.input("z", {1, 4, height, width});
    const auto given = combined(program, latents, flat(space.toColour, space.scale));
    const auto difference = program.binary("sub", given, knownColours(program, album));
    const auto recognition = recognised(program, difference);
    const auto colours = cleaned(program, given, difference, recognition);

    const auto drawn = program.cast(
        program.palette(strokes.indices, strokes.table, {height * width, pages, Strokes::perCell}), "fp32");
    const auto share = program.transpose(program.reshape(recognition, {1, pages, height * width}), {2, 0, 1});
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
