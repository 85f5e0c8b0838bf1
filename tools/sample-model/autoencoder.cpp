/*
 * Writes the two halves of an image autoencoder whose weights are computed, not learned. The
 * encoder stores a colour and the number of a contour for each cell, with a note that marks the
 * picture as a given one. The decoder reads these back, but also latents that name strokes of an
 * album: from strokes and notes it works out page, place and side, looks the strokes up in a table
 * and adds them to colours and contours. What one half packs the other unpacks, so both must
 * change together.
 */
#include "contours.h"
#include "latents.h"
#include "layers.h"
#include "networks.h"

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;

using contours::cellSize;

// [list, Strokes::count]
Value strengthsOf(ProgramWriter &program, const std::vector<Strokes> &list)
{
    std::vector<uint8_t> indices;
    indices.reserve(list.size() * Strokes::count);
    for (const auto &strokes : list) {
        indices.insert(indices.end(), strokes.indices.begin(), strokes.indices.end());
    }
    return program.palette(indices, Strokes::strengths, {static_cast<int64_t>(list.size()), Strokes::count});
}

// Planes of one number for each pixel or quarter of a cell: [1, planes, height × size, width × size].
Value spread(ProgramWriter &program, const Album &album, const Value &strokes, const Value &isMirrored,
             int64_t planes, int size)
{
    // Mirrors the inside of each cell; the order of the cells was mirrored when the strokes were
    // numbered. The shuffle needs the values of a cell as channels, plane after plane.
    const auto cells = album.rows() * album.columns();
    const auto blocks = program.reshape(strokes, {cells, planes, size, size});
    const auto other =
        program.operation("reverse", {{"axes", std::vector<int32_t>{3}}, {"x", blocks}}, blocks.shape);
    const auto turned = mixed(program, blocks, other, isMirrored);
    const auto grid = program.reshape(turned, {1, album.rows(), album.columns(), planes * size * size});
    return shuffled(program, program.transpose(grid, {0, 3, 1, 2}), size);
}

} // namespace

// The colours and contours of its cells, with next to no doubt about them.
void writeEncoder(const std::filesystem::path &folder, const Album &album)
{
    ProgramWriter program(folder);
    const auto input = program.input("z", {1, 3, album.height(), album.width()});
    const auto picture = program.binary("mul", program.binary("add", input, 1.0F), 0.5F);
    const auto [colours, contours] = contours::found(program, picture);
    // Times 0 keeps just the shape, so that the constant fills a plane of the same size.
    const auto given = program.binary("add", program.binary("mul", contours, 0.0F), latents::given);
    std::vector<float> notes(latents::noteCount);
    notes[static_cast<size_t>(latents::Note::rest)] = 1;
    const auto mean = latents::joined(program, {colours, program.binary("add", contours, 1.0F), given},
                                      program.weight(notes, {1, latents::noteCount}));
    // A log variance of -30 is a deviation of e^-15, about 0.0000003: a random draw gives
    // practically the mean.
    const auto logVariance = program.binary("sub", program.binary("mul", mean, 0.0F), 30.0F);
    program.output("latent", program.concat({mean, logVariance}, 1));
    program.userField("scaling_factor", "1");
    program.finish();
}

// Enlarges the colours smoothly, and adds the contours and strokes.
void writeDecoder(const std::filesystem::path &folder, const Album &album)
{
    ProgramWriter program(folder);
    const auto input = latents::levelled(program, program.input("z", {1, 4, album.rows(), album.columns()}));
    const auto strokes = latents::strokes(program, input);
    const auto isGiven = latents::isGiven(program, strokes);
    const auto notes = latents::notes(program, input);
    const auto note = [&](latents::Note which) {
        return program.reshape(latents::note(program, notes, which), {1, 1, 1, 1});
    };
    // Where a mask has kept the first cells nothing says which drawing it is.
    const auto isKnown = isAbove(program, note(latents::Note::written), 0.5F);
    // Keeps the divisions below away from 0. Where the bound takes effect, `isKnown` is 0 and the
    // strokes are dropped anyway.
    const auto written = program.binary("maximum", note(latents::Note::written), 0.5F);
    const auto rest = program.binary("mul", note(latents::Note::rest), latents::given);
    // The plane holds the mark of a given picture and the number, blended in the shares that the
    // notes tell. With rest 0.2, written 0.8 and number 31, taking off 0.2 · given leaves 0.8 · 31
    // steps, and the division gives 31. Rounding removes small noise.
    const auto drawn =
        program.unary("round", program.binary("real_div", program.binary("sub", strokes, rest),
                                              program.binary("mul", written, latents::strokeStep)));
    // 31 gives place 15, and the 1 left over means mirrored. Both 0 and 1 give place 0: no
    // strokes.
    const auto place = program.unary("floor", program.binary("mul", drawn, 0.5F));
    const auto isMirrored = program.binary("sub", drawn, program.binary("mul", place, 2.0F));
    // Negative numbers name contours: -5 becomes 5, while positive ones turn negative and end at
    // 0. For a given picture the encoder's plane counts instead, less the 1 that was added there.
    const auto contours =
        program.binary("maximum",
                       mixed(program, program.binary("mul", drawn, program.binary("mul", isKnown, -1.0F)),
                             program.binary("sub", latents::contours(program, input), 1.0F), isGiven),
                       0.0F);
    const auto drawing = program.binary(
        "mul", program.binary("real_div", note(latents::Note::drawing), written), latents::mostDrawings);
    const auto page = program.unary("round", drawing);
    // What the note has beyond a whole page tells how faint the strokes are: half of `faintest`
    // gives a clarity of 0.5. The page is found as long as this excess stays below one half.
    const auto faintness = program.binary("mul", program.binary("sub", drawing, page), 1 / latents::faintest);
    const auto clarity = limited(program, program.binary("sub", 1.0F, faintness));
    const auto first = program.operation(
        "gather",
        {{"axis", 0},
         {"indices", program.cast(program.reshape(page, {1}), "int32")},
         {"x", program.weight(album.firstStrokes(), {static_cast<int64_t>(album.pages().size())})}},
        {1});
    const auto hasStrokes = program.binary("mul", isAbove(program, place, 0.5F), isKnown);
    // From the place on a page to that in the list of all pages: if the page's strokes begin at
    // 40, place 15 gives 54. Cells without strokes, and given pictures, get 0 and so the first
    // entry of the list.
    const auto number =
        program.binary("mul", program.binary("mul", hasStrokes, program.binary("sub", 1.0F, isGiven)),
                       program.binary("add", program.binary("sub", place, 1.0F), first));

    const auto list = album.allStrokes();
    const auto last = static_cast<float>(list.size() - 1);
    const auto cells = album.rows() * album.columns();
    // Noise may lead to a number beyond the list, and the lookup needs one within it.
    const auto index = program.cast(
        program.binary("maximum", program.binary("minimum", program.reshape(number, {cells}), last), 0.0F),
        "int32");
    const auto clear =
        program.operation("gather", {{"axis", 0}, {"indices", index}, {"x", strengthsOf(program, list)}},
                          {cells, Strokes::count});
    const auto found = program.binary("mul", clear, program.reshape(clarity, {1, 1}));
    const auto turned = program.reshape(isMirrored, {cells, 1, 1, 1});
    constexpr auto pixelCount = static_cast<int64_t>(Strokes::pixels);
    const auto brightness =
        spread(program, album, program.slice(found, 1, 0, pixelCount), turned, 1, cellSize);
    const auto tints = enlarged(
        program, spread(program, album, program.slice(found, 1, pixelCount, Strokes::count), turned, 2, 2),
        4);
    // Red and blue are kept as differences from the brightness; green is what makes up the rest.
    const std::vector<float> tintToColour{1, -0.299F / 0.587F, 0, 0, -0.114F / 0.587F, 1};
    const auto colours = contours::drawn(program, {latents::colours(program, input), contours});
    // A red tint of 0.1 lowers green by 0.051, which leaves 0.299 · red + 0.587 · green + 0.114 ·
    // blue as it was. So tints change no brightness.
    const auto picture = program.binary(
        "add", program.binary("add", colours, combined(program, tints, tintToColour)), brightness);
    program.output("image", program.binary("sub", program.binary("mul", picture, 2.0F), 1.0F));
    program.userField("scaling_factor", "1");
    program.finish();
}

} // namespace tindrel
