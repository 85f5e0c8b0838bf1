#include "encoded_picture.h"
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

Value brightnessOf(ProgramWriter &program, const Value &colours)
{
    const auto weights = program.weight(std::vector{0.299F, 0.587F, 0.114F}, {1, 3, 1, 1});
    return program.reduce("reduce_sum", program.binary("mul", colours, weights), 1);
}

// How much each drawing is to be seen at each place: [pages, 1, height, width]. Where none is, all are 0.
Value recognised(ProgramWriter &program, const Value &difference)
{
    constexpr float tolerance = 0.0006F; // mean square difference at which doubt begins
    constexpr float limit = 0.013F;      // and where no drawing counts any more
    constexpr float most = 0.02F;        // that one place can differ, so that a stroke spoils no surroundings
    // Light and shade count; a tint may have been asked for.
    const auto shade = brightnessOf(program, difference);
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

// Some samplers leave a little noise. Where a drawing is recognised, small and sudden differences from it are flaws;
// wide ones, such as a tint, and strong ones, such as the lines of a sketch, belong to the picture.
Value flaws(ProgramWriter &program, const Value &share, const Value &difference)
{
    constexpr float strong = 0.06F;
    const auto deviation = program.reduce("reduce_sum", program.binary("mul", share, difference), 0);
    const auto sudden = program.binary("sub", deviation, averaged(program, deviation, 9, 1));
    const auto square = program.binary("mul", sudden, sudden);
    return program.binary("real_div", program.binary("mul", sudden, strong * strong),
                          program.binary("add", square, strong * strong));
}

// A picture that was given shows a drawing only if it is that one as a whole, and where it was.
Value unmoved(ProgramWriter &program, const Value &difference, const Value &where)
{
    constexpr float limit = 0.001F;
    const auto shade = brightnessOf(program, difference);
    const auto square = program.binary("minimum", program.binary("mul", shade, shade), 0.02F);
    const std::vector<int32_t> all{2, 3};
    const auto mean =
        program.binary("real_div", program.reduce("reduce_sum", program.binary("mul", square, where), all),
                       program.binary("maximum", program.reduce("reduce_sum", where, all), 1.0F));
    const auto doubt = program.binary("mul", program.binary("sub", mean, limit / 2), 2 / limit);
    return program.binary("sub", 1.0F,
                          program.binary("minimum", program.binary("maximum", doubt, 0.0F), 1.0F));
}

// Eight times as large. In cells that are `soft`, as no strokes make their edges, the brightness moves towards the
// darkest or the lightest around, whichever is closer.
Value enlargedWithEdges(ProgramWriter &program, const Value &colours, const Value &soft)
{
    const auto brightness = brightnessOf(program, colours);
    const auto depth =
        program.binary("add", brightness, highest(program, program.binary("mul", brightness, -1.0F), 3, 1));
    const auto range = program.binary(
        "add",
        program.binary("add", depth, program.binary("sub", highest(program, brightness, 3, 1), brightness)),
        0.01F);
    // Half the range where nothing is to move.
    const auto half = program.binary("mul", range, 0.5F);
    const auto above =
        program.binary("add", half, program.binary("mul", soft, program.binary("sub", depth, half)));
    const auto large =
        enlarged(program, program.concat({colours, program.binary("sub", brightness, above), range}, 1), 8);

    const auto picture = program.slice(large, 1, 0, 3);
    const auto lowest = program.slice(large, 1, 3, 4);
    const auto wide = program.slice(large, 1, 4, 5);
    const auto place =
        program.binary("real_div", program.binary("sub", brightnessOf(program, picture), lowest), wide);
    const auto rest = program.binary("sub", 1.0F, place);
    // 3t² - 2t³ instead of t
    const auto change =
        program.binary("mul", program.binary("mul", place, rest), program.binary("sub", place, rest));
    return program.binary("add", picture, program.binary("mul", change, wide));
}

// The strokes of each drawing, as far as it has a share in a place.
Value painted(ProgramWriter &program, const Strokes &strokes, const Value &share)
{
    const auto pages = share.shape[0];
    const auto height = share.shape[2];
    const auto width = share.shape[3];
    const auto known = program.cast(
        program.palette(strokes.indices, strokes.table, {height * width, pages, Strokes::perCell}), "fp32");
    const auto shares = program.transpose(program.reshape(share, {1, pages, height * width}), {2, 0, 1});
    const auto added = program.reshape(program.matmul(shares, known), {1, height, width, Strokes::perCell});
    const auto cells = program.transpose(added, {0, 3, 1, 2});
    const auto brightness = shuffled(program, program.slice(cells, 1, 0, 64), 8);
    const auto tint =
        enlarged(program, shuffled(program, program.slice(cells, 1, 64, Strokes::perCell), 4), 2);
    // Red and blue are kept as differences from the brightness; green is what makes up the rest.
    const std::vector<float> tintToColour{1, -0.299F / 0.587F, 0, 0, -0.114F / 0.587F, 1};
    return program.binary("add", combined(program, tint, tintToColour), brightness);
}

} // namespace

// The mean colour of each cell, with next to no doubt about it.
void writeEncoder(const std::filesystem::path &folder, const Album &album, const LatentSpace &space)
{
    ProgramWriter program(folder);
    const auto picture = program.input("z", {1, 3, album.height(), album.width()});
    const auto latents = EncodedPicture::latents(program, averaged(program, picture, 8, 8), space);
    const auto mean = program.binary("mul", latents, 1 / space.scale);
    const auto logVariance = program.binary("sub", program.binary("mul", mean, 0.0F), 30.0F);
    program.output("latent", program.concat({mean, logVariance}, 1));
    program.finish();
}

// Enlarges the colours smoothly, and adds the strokes of the drawings that it recognises: in what is left of a picture
// that the run began with, and in what the words have brought.
void writeDecoder(const std::filesystem::path &folder, const Album &album, const Strokes &strokes,
                  const LatentSpace &space)
{
    ProgramWriter program(folder);
    const auto latents = program.input("z", {1, 4, album.latentHeight(), album.latentWidth()});
    const auto given = combined(program, latents, flat(space.toColour, space.scale));
    const EncodedPicture start(program, program.binary("mul", latents, space.scale), space);
    const auto unchanged = program.weight(std::vector{0.0F}, {1, 1, 1, 1});
    const auto left =
        program.binary("mul", start.isThere(), program.binary("sub", 1.0F, start.change(unchanged)));
    const auto brought = program.binary("sub", 1.0F, left);
    const auto words =
        program.binary("real_div", program.binary("sub", given, program.binary("mul", left, start.colours())),
                       program.binary("maximum", brought, 0.1F));

    const auto known = knownColours(program, album);
    const auto startDifference = program.binary("sub", start.colours(), known);
    const auto wordsDifference = program.binary("sub", words, known);
    const auto startShare = program.binary("mul", recognised(program, startDifference),
                                           unmoved(program, startDifference, start.isThere()));
    const auto wordsShare = recognised(program, wordsDifference);
    const auto both = [&](const Value &ofStart, const Value &ofWords) {
        return program.binary("add", program.binary("mul", left, ofStart),
                              program.binary("mul", brought, ofWords));
    };
    const auto colours = program.binary(
        "sub", given,
        both(flaws(program, startShare, startDifference), flaws(program, wordsShare, wordsDifference)));
    const auto soft =
        program.binary("mul", left, program.binary("sub", 1.0F, program.reduce("reduce_sum", startShare, 0)));
    program.output("image", program.binary("add", enlargedWithEdges(program, colours, soft),
                                           painted(program, strokes, both(startShare, wordsShare))));
    program.finish();
}

} // namespace tindrel
