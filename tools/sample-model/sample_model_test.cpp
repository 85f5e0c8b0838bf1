// Every sampler and every kind of pipeline must arrive at a picture that a person would recognise.

#include "album.h"

#include "compute/pipeline/load_pipeline.h"
#include "compute/tensor_math.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <gmock/gmock.h>
#include <map>
#include <numbers>
#include <set>

namespace tindrel
{

namespace
{

using compute::Image;
using compute::SampleInput;
using compute::Schedulers;
using compute::Size;
using compute::StableDiffusionPipeline;
using compute::T2IAdapter;

// SAMPLE_MODELS is a macro that the build must define; the names given to load() are paths below
// it.
const std::filesystem::path models = SAMPLE_MODELS;

// The caller is the only owner, so tests that add control modules do it to a pipeline of their own
// and leave the shared one of mainPipeline() as it is.
std::unique_ptr<StableDiffusionPipeline> load(const std::string &name)
{
    return compute::loadPipeline(models / name, {.threads = 1});
}

// The pipeline of most tests: loaded once.
StableDiffusionPipeline &mainPipeline()
{
    // Loaded when a test first asks for it. If that throws, the static stays unset and the next
    // caller tries again.
    static const auto pipeline = load("main");
    return *pipeline;
}

// Red, green and blue of each pixel as colourAt(row, column) says.
template <typename ColourAt>
Image painted(ColourAt colourAt)
{
    // Four bytes for each pixel. The loop overwrites the first three, so the alpha keeps the 255
    // it is filled with.
    Image picture{{512, 512}, std::vector<uint8_t>(size_t{512} * 512 * 4, 255)};
    for (size_t i = 0; i < picture.pixels.size(); i += 4) {
        // Byte i belongs to pixel i / 4: byte 2052 is pixel 513, which is row 1, column 1.
        const std::array<uint8_t, 3> colour =
            colourAt(static_cast<int>(i / 4 / 512), static_cast<int>(i / 4 % 512));
        std::ranges::copy(colour, &picture.pixels[i]);
    }
    return picture;
}

std::array<uint8_t, 3> grey(uint8_t shade)
{
    return {shade, shade, shade};
}

// White paper, black wherever isInk(row, column).
template <typename IsInk>
Image inked(IsInk isInk)
{
    return painted([&](int row, int column) { return grey(isInk(row, column) ? 0 : 255); });
}

// Colours 0 … 1, one for 8 × 8 pixels.
drawings::Picture thumbnail(const Image &image)
{
    drawings::Picture picture{image.size.width, image.size.height, {}};
    for (size_t i = 0; i < image.pixels.size(); i += 4) {
        const auto channel = [&](size_t index) { return static_cast<float>(image.pixels[i + index]) / 255; };
        picture.pixels.push_back({channel(0), channel(1), channel(2)});
    }
    return reduced(picture, 8);
}

// Mean square difference of the columns from `left` to `right`, given as shares of the width.
float difference(const drawings::Picture &a, const drawings::Picture &b, float left = 0, float right = 1)
{
    float sum = 0;
    int count = 0;
    // Shares are cut to whole columns: 0.45 of 64 is 28.8, so columns 0 … 27 count.
    const auto column = [&](float share) { return static_cast<int>(share * static_cast<float>(a.width)); };
    for (int y = 0; y < a.height; ++y) {
        for (int x = column(left); x < column(right); ++x, ++count) {
            // The index of a serves for b as well, so both need the same width, and b at least as
            // many rows as a. Only a's height is read, which lets a test compare just the top
            // rows.
            const auto i = static_cast<size_t>(y * a.width + x);
            const auto distance = a.pixels[i] + b.pixels[i] * -1;
            sum += distance.r * distance.r + distance.g * distance.g + distance.b * distance.b;
        }
    }
    // The three channels are added up but divided by the number of pixels alone, so black against
    // white gives 3. The limits in the tests are on this scale.
    return sum / static_cast<float>(count);
}

// The mean colours from top to bottom, which stay alike however a drawing is laid together.
std::vector<drawings::Colour> bandsOf(const drawings::Picture &picture, float left = 0, float right = 1)
{
    constexpr int count = 8;
    const auto column = [&](float share) {
        return static_cast<int>(share * static_cast<float>(picture.width));
    };
    std::vector<drawings::Colour> bands(count);
    for (int y = 0; y < picture.height; ++y) {
        for (int x = column(left); x < column(right); ++x) {
            // With 64 rows, rows 0 … 7 fall into band 0 and rows 56 … 63 into band 7.
            bands[static_cast<size_t>(y * count / picture.height)] +=
                picture.pixels[static_cast<size_t>(y * picture.width + x)];
        }
    }
    for (auto &band : bands) {
        // Turns sums into means: a band of 64 rows and 64 columns has 64 × 64 / 8 = 512 pixels.
        // This is exact when the height is a multiple of 8.
        band *=
            static_cast<float>(count) / static_cast<float>(picture.height * (column(right) - column(left)));
    }
    return bands;
}

// A drawing that generated pictures are compared with, reduced to its bands; motif and moods are
// what the tests check.
struct Drawing {
    std::string motif;
    std::string moods;
    std::vector<drawings::Colour> bands;
};

std::vector<Drawing> drawAll()
{
    std::vector<Drawing> all;
    for (const auto &motif : drawings::motifs()) {
        for (size_t i = 0; i < motif.variants.size(); ++i) {
            // Means of bands don't depend on the size, so drawings of 128 × 128 can be compared
            // with pictures of any format.
            const auto picture = drawings::draw(motif, static_cast<int>(i), 128, 128);
            all.push_back({motif.name, motif.variants[i].moods, bandsOf(picture)});
        }
    }
    return all;
}

// The drawing that the picture shows, judged by some of its columns.
const Drawing &nearest(const Image &image, float left = 0, float right = 1)
{
    // Made once and kept to the end of the program, so the returned reference stays valid after
    // the call.
    static const auto all = drawAll();
    const auto seen = bandsOf(thumbnail(image), left, right);
    // There is an answer for any picture, even one that shows nothing known: this names the
    // nearest drawing but doesn't say how near it is. The seen columns are compared with bands
    // over the drawing's whole width.
    return *std::ranges::min_element(all, {}, [&](const Drawing &drawing) {
        float sum = 0;
        for (size_t i = 0; i < seen.size(); ++i) {
            const auto distance = seen[i] + drawing.bands[i] * -1;
            sum += distance.r * distance.r + distance.g * distance.g + distance.b * distance.b;
        }
        return sum;
    });
}

// Mean difference of all values, 0 … 255.
double distance(const Image &a, const Image &b)
{
    double sum = 0;
    for (size_t i = 0; i < a.pixels.size(); ++i) {
        // The bytes are widened to int before the subtraction, so a negative difference doesn't
        // wrap. The alpha counts in the mean: where it is equal, colours that are all 4 apart give
        // 3. The second image must be at least as large as the first.
        sum += std::abs(a.pixels[i] - b.pixels[i]);
    }
    return sum / static_cast<double>(a.pixels.size());
}

Image generate(StableDiffusionPipeline &pipeline, const SampleInput &input)
{
    auto image = pipeline.generate(input);
    // A missing picture becomes an exception, which fails the test with the prompt in its message,
    // where reading an empty result would be undefined.
    if (!image) {
        throw std::runtime_error("There is no picture for \"" + input.prompt + "\"");
    }
    return std::move(*image);
}

Image generate(const std::string &prompt, uint32_t seed = 0)
{
    return generate(mainPipeline(), {.prompt = prompt, .seed = seed});
}

struct Prompt {
    std::string text;
    std::string motif;
};

// Only the first holds its motif's name as it is written. The others come with capitals, in the
// plural or with another word, such as "boats" for the sea.
const std::vector<Prompt> prompts{{"Rolling hills, oil on canvas", "hills"},
                                  {"small boats far out", "sea"},
                                  {"one FLOWER, macro photo", "flower"},
                                  {"cities that never sleep", "city"},
                                  {"a distant galaxy", "stars"},
                                  {"deep in the woods", "forest"}};

class SamplerTest : public testing::TestWithParam<Schedulers>
{
};

// For each scheduler there are 6 prompts with 5 runs, so 30 pictures; lcm has a sixth run and
// makes 36.
TEST_P(SamplerTest, ArrivesAtTheNamedMotif)
{
    struct Run {
        float guidance;
        int steps;
    };
    std::vector<Run> runs{{1, 4}, {1, 20}, {1, 50}, {7.5F, 20}, {7.5F, 50}};
    if (GetParam() == Schedulers::lcm) {
        // Arriving in a single step is asked of this scheduler alone.
        runs.push_back({1, 1});
    }
    uint32_t seed = 0;
    for (const auto &[text, motif] : prompts) {
        for (const auto &[guidance, steps] : runs) {
            const auto image = generate(mainPipeline(), {.prompt = text,
                                                         .seed = ++seed,
                                                         .stepCount = steps,
                                                         .guidanceScale = guidance,
                                                         .scheduler = GetParam()});
            EXPECT_EQ(nearest(image).motif, motif) << steps << " steps, guidance " << guidance;
        }
    }
}

// The raw value becomes part of the test's name, for which googletest accepts only letters, digits
// and underscores.
INSTANTIATE_TEST_SUITE_P(All, SamplerTest, testing::ValuesIn(compute::allSchedulers()),
                         [](const auto &info) { return std::string(compute::rawValue(info.param)); });

TEST(SampleModel, GivesTheSamePictureForTheSameSeed)
{
    // The same seed must give an equal picture, without any tolerance.
    EXPECT_EQ(generate("a flower", 7), generate("a flower", 7));
    std::set<std::string> seen;
    for (uint32_t seed = 0; seed < 10; ++seed) {
        seen.insert(nearest(generate("a flower", seed)).moods);
    }
    // The prompt names no mood, so the seed has to choose among the flowers: ten seeds must bring
    // at least four different ones.
    EXPECT_GE(seen.size(), 4U);
}

// Down to the strokes: what one step has decided the later ones must decide again.
TEST(SampleModel, GivesTheSamePictureInManySteps)
{
    for (const uint32_t seed : {2, 6, 12}) {
        const auto few = generate(mainPipeline(), {.prompt = "a flower", .seed = seed, .stepCount = 4});
        const auto many = generate(mainPipeline(), {.prompt = "a flower", .seed = seed, .stepCount = 30});
        // A strict limit: with equal alpha, black in place of white adds 765 / 4 = 191 for each
        // such pixel, so one pixel in 191 is already too much.
        EXPECT_LT(distance(few, many), 1) << seed;
    }
}

TEST(SampleModel, GivesAnotherPictureForEachSeedHoweverMuchThePromptSays)
{
    std::vector<drawings::Picture> seen;
    for (uint32_t seed = 0; seed < 10; ++seed) {
        const auto picture = thumbnail(generate("a boat with two sails, orange sunset", seed));
        // Each picture is compared with all before it, 45 pairs in total. The limit of 0.003
        // corresponds to about 0.032 in each channel, or 8 of 255.
        for (const auto &other : seen) {
            EXPECT_GT(difference(picture, other), 0.003F) << seed;
        }
        seen.push_back(picture);
    }
}

TEST(SampleModel, KnowsAPromptForEachDrawing)
{
    for (const auto &motif : drawings::motifs()) {
        for (const auto &[moods, prompt, subject] : motif.variants) {
            // Each variant has a prompt of its own, which must lead to that variant and not just
            // to its motif. Both names are joined so that a failure shows them together.
            const auto &drawing = nearest(generate(prompt));
            EXPECT_EQ(drawing.motif + ": " + drawing.moods, motif.name + ": " + moods) << prompt;
        }
    }
}

TEST(SampleModel, ShowsWhatOnlySomeDrawingsShow)
{
    // The moods are compared as one text, so their words must stand in the same order as in the
    // drawing's own list.
    for (const auto &[prompt, moods] : {std::pair("a planet with rings", "pink red violet"),
                                        {"a white rose", "white"},
                                        {"icebergs", "winter white"}}) {
        for (uint32_t seed = 0; seed < 3; ++seed) {
            EXPECT_EQ(nearest(generate(prompt, seed)).moods, moods) << prompt;
        }
    }
}

// One end of a film: the words it shows and the seed of the noise it starts from.
struct Keyframe {
    std::string prompt;
    uint32_t seed;
};

// Thirteen pictures, as the studio makes them: noise turns from seed to seed, and prompts are mixed.
std::vector<Image> filmBetween(const Keyframe &from, const Keyframe &to, const Image *start = nullptr)
{
    auto &pipeline = mainPipeline();
    SampleInput input{.seed = from.seed, .stepCount = 4};
    if (start) {
        input.startFrom(*start);
        input.strength = 0.8F;
    }
    // Each prompt is encoded once, and the frames mix the encoded tensors, not the words.
    const auto first = pipeline.encodePrompt(from.prompt, "");
    const auto last = pipeline.encodePrompt(to.prompt, "");
    std::vector<Image> film;
    for (int frame = 0; frame <= 12; ++frame) {
        const float share = static_cast<float>(frame) / 12;
        // At frame 3 the share is 0.25, so the result is 0.75 of the first and 0.25 of the last.
        const auto between = [share](const compute::Tensor &a, const compute::Tensor &b) {
            return compute::weightedSum({{1 - share, a}, {share, b}});
        };
        // Scheduler and generator are made anew for each frame, so no frame depends on random
        // numbers that the one before it has drawn.
        const auto scheduler = pipeline.makeScheduler(input);
        compute::TorchRandomGenerator generator(from.seed);
        StableDiffusionPipeline::Run run{.input = input};
        run.prompt = {between(first.hiddenStates, last.hiddenStates), between(first.pooled, last.pooled)};
        run.start = pipeline.prepareLatents(input, *scheduler, generator);
        // With equal seeds the turn must be left out: adding the same noise to itself would
        // strengthen it by cos + sin, which is 1.41 half way.
        if (to.seed != from.seed) {
            compute::TorchRandomGenerator other(to.seed);
            const auto next = pipeline.prepareLatents(input, *scheduler, other);
            // A quarter turn from one noise to the other. As cos² + sin² = 1, the mixture of two
            // independent noises keeps its strength; half way both weights are 0.71, while plain
            // halves would weaken it to 0.71.
            const float angle = share * std::numbers::pi_v<float> / 2;
            run.start.latents =
                compute::weightedSum({{std::cos(angle), run.start.latents}, {std::sin(angle), next.latents}});
        }
        film.push_back(*pipeline.decodeToImage(*pipeline.denoise(run, *scheduler, generator)));
    }
    return film;
}

// Each picture is a step further, and none is another picture.
TEST(SampleModel, PassesFromPromptToPromptWithoutALeap)
{
    std::vector<drawings::Picture> film;
    for (const auto &image : filmBetween({"a city", 7}, {"a city in winter", 7})) {
        film.push_back(thumbnail(image));
    }
    const float whole = difference(film.front(), film.back());
    for (size_t i = 1; i < film.size(); ++i) {
        // These are squares: twelve equal steps would each reach only 1/144 of the whole. The
        // limit of 0.15 allows a single step of about 0.39 of the way, so a sudden change to the
        // other picture fails.
        EXPECT_LT(difference(film[i], film[i - 1]), 0.15F * whole) << i;
    }
}

// Half way to other words, two cities of the same words could pass for a mixture that looks like the photo.
TEST(SampleModel, PassesOverAPhotoWithoutAFlashHalfWay)
{
    constexpr std::array<uint8_t, 3> evening[] = {{94, 84, 132},   {141, 106, 132}, {185, 130, 134},
                                                  {220, 155, 134}, {217, 156, 133}, {136, 100, 106},
                                                  {86, 66, 90},    {78, 61, 87}};
    // Eight stripes of 64 rows each, from the top down.
    const auto photo = painted([&](int row, int) { return evening[row / 64]; });
    const auto film = filmBetween({"a city", 7}, {"a city in winter", 7}, &photo);
    // Frame 6 of 0 … 12 is the middle, where both prompts weigh the same; the step that leads to
    // it must stay small.
    EXPECT_LT(distance(film[6], film[5]), 4);
}

// Drawings that come and go on the way would make it longer, if only by their outlines.
TEST(SampleModel, PassesFromSeedToSeedWithoutADetour)
{
    const auto film = filmBetween({"a city at night", 401}, {"the sea at sunset", 77});
    double way = 0;
    for (size_t i = 1; i < film.size(); ++i) {
        way += distance(film[i], film[i - 1]);
    }
    // The steps together can't be shorter than the direct distance, so the ratio is at least 1. A
    // limit of 1.7 leaves room for a small detour.
    EXPECT_LT(way, 1.7 * distance(film.front(), film.back()));
}

// Where the words leave two drawings, a film stays with one or changes to the other: none flashes up.
TEST(SampleModel, ChangesItsDrawingOnceBetweenTwoSeeds)
{
    for (const uint32_t seed : {42, 78, 108}) {
        std::vector<std::string> seen;
        for (const auto &image : filmBetween({"a city at night", seed}, {"a city at night", seed + 1})) {
            seen.push_back(nearest(image).moods);
        }
        // Only equal neighbours are merged: A A B B leaves two, while A B A leaves three and
        // fails. So a drawing that comes back is noticed as well as one that flashes up.
        const auto [first, last] = std::ranges::unique(seen);
        EXPECT_LE(first - seen.begin(), 2) << seed;
    }
}

// However close two of them are, and however the dice fall.
TEST(SampleModel, ShowsOneDrawingAtATime)
{
    // The first pixel of the thumbnail is the top left corner, which belongs to the sky; 0.065 is
    // about 17 of 255.
    const auto blue = thumbnail(generate("a city at night", 20));
    EXPECT_LT(blue.pixels.front().r, 0.065F); // the sky of the city that is nearly as close is violet
}

TEST(SampleModel, ListensToMoodsEmphasisAndNegativePrompts)
{
    EXPECT_THAT(nearest(generate("the sea at night")).moods, testing::HasSubstr("night"));
    EXPECT_THAT(nearest(generate("a yellow flower")).moods, testing::HasSubstr("yellow"));
    // Both colours are named, so a slight emphasis has to decide between them.
    EXPECT_EQ(nearest(generate("a (red:1.1) or blue flower", 2927)).moods, "red");
    for (uint32_t seed = 0; seed < 4; ++seed) {
        // This prompt and the next name both motifs. Only the emphasis moves from one to the
        // other, so the same seeds must lead to the sea once and to the hills once.
        EXPECT_EQ(nearest(generate("hills by the (sea:1.5)", seed)).motif, "sea");
        EXPECT_EQ(nearest(generate("(hills:1.5) by the sea", seed)).motif, "hills");
        const auto image =
            generate(mainPipeline(), {.prompt = "a city", .negativePrompt = "night", .seed = seed});
        // The prompt alone leaves the time of day open, so it is the negative prompt that has to
        // rule out the night.
        EXPECT_THAT(nearest(image).moods, testing::Not(testing::HasSubstr("night")));
    }
}

// As a camera sees it that comes closer.
Image enlarged(const Image &image, float factor)
{
    // Copied for its size and format; the loop replaces every pixel.
    Image result = image;
    const auto &[width, height] = image.size;
    const auto source = [factor](int place, int size) {
        // Finds the source of each target pixel, measured from the centre. With factor 2 and size
        // 512, place 0 comes from 128 and place 511 from 383, so the middle half fills the
        // picture. Factors below 1 would point outside the image.
        return static_cast<int>((static_cast<float>(place) - static_cast<float>(size) / 2) / factor) +
               size / 2;
    };
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const int from = source(y, height) * width + source(x, width);
            std::copy_n(&image.pixels[static_cast<size_t>(from) * 4], 4,
                        &result.pixels[static_cast<size_t>(y * width + x) * 4]);
        }
    }
    return result;
}

TEST(SampleModel, TurnsAPictureIntoWhatTheWordsSayAsFarAsItsNoiseAllows)
{
    const auto sunset = generate("the sea, orange sunset");
    for (const auto &[scheduler, steps] : {std::pair(Schedulers::lcm, 1),
                                           {Schedulers::lcm, 4},
                                           {Schedulers::pndm, 20},
                                           {Schedulers::dpmSolverMultistep, 20}}) {
        SampleInput input{.prompt = "a snowy forest", .seed = 2, .stepCount = steps, .scheduler = scheduler};
        input.startFrom(sunset);
        // Holds the input by reference, so it sees the strength it sets itself and also the seed
        // that the loop below changes.
        const auto at = [&](float noise) {
            input.strength = noise;
            return generate(mainPipeline(), input);
        };
        const auto seen = thumbnail(sunset);
        const auto words = thumbnail(at(0.9F));
        EXPECT_EQ(nearest(at(0.9F)).motif, "forest");
        // With little noise the start stays almost as it was, even though the words ask for a
        // forest.
        EXPECT_LT(difference(thumbnail(at(0.1F)), seen), 0.002F);
        const auto between = thumbnail(at(0.5F));
        // The picture in between must be clearly nearer to each end than the ends are to one
        // another. One that simply equals an end would fail one of these two checks.
        EXPECT_LT(difference(between, seen), 0.8F * difference(words, seen));
        EXPECT_LT(difference(between, words), 0.8F * difference(words, seen));
        for (input.seed = 0; input.seed < 8; ++input.seed) {
            // At full strength the words must win with all eight seeds.
            EXPECT_EQ(nearest(at(1)).motif, "forest") << input.seed;
        }
    }
}

TEST(SampleModel, LetsACameraMoveOverAPictureThatTheWordsAgreeWith)
{
    const auto start = generate("the sea, orange sunset");
    for (const float factor : {1.05F, 1.3F, 1.8F}) {
        const auto moved = enlarged(start, factor);
        SampleInput input{
            .prompt = "the sea at sunset", .seed = 4, .stepCount = 1, .scheduler = Schedulers::lcm};
        input.startFrom(moved);
        input.strength = 0.8F;
        const auto seen = thumbnail(generate(mainPipeline(), input));
        // A model that painted its own sunset and ignored the movement would be no nearer to the
        // moved picture than to the first one; this asks for a quarter of the difference.
        EXPECT_LT(difference(seen, thumbnail(moved)), difference(seen, thumbnail(start)) / 4) << factor;
        const auto top = [](drawings::Picture picture) {
            // Rows are stored from the top, so a smaller height is enough to keep the first three,
            // 24 rows of the image; difference() doesn't read the pixels left behind.
            picture.height = 3;
            return picture;
        };
        EXPECT_LT(difference(top(seen), top(thumbnail(moved))), 0.003F) << factor;
    }
}

TEST(SampleModel, PaintsOverAPictureInItsColours)
{
    SampleInput input{.prompt = "a city", .seed = 3};
    input.startFrom(generate("the sea, violet evening"));
    input.strength = 0.9F;
    const auto &drawing = nearest(generate(mainPipeline(), input));
    EXPECT_EQ(drawing.motif, "city");
    // The new prompt names no colour, so the violet can only come from the picture painted over.
    EXPECT_THAT(drawing.moods, testing::HasSubstr("violet"));

    // Now the words name a mood but no motif, so the sea of the starting picture has to stay.
    // Start, seed and strength are still those set above.
    input.prompt = "at night";
    EXPECT_EQ(nearest(generate(mainPipeline(), input)).motif, "sea");
}

// White on the right: that part is painted anew.
Image maskFrom(size_t column)
{
    Image mask{{512, 512}, std::vector<uint8_t>(size_t{512} * 512 * 4, 255)};
    for (size_t i = 0; i < mask.pixels.size(); ++i) {
        // Byte i lies in column i / 4 % 512. maskFrom(256) makes columns 0 … 255 black, while
        // every fourth byte, the alpha, stays 255 everywhere.
        const bool isLeft = i / 4 % 512 < column;
        mask.pixels[i] = isLeft && i % 4 != 3 ? 0 : 255;
    }
    return mask;
}

// The parameter is the name of the model to load.
class MaskTest : public testing::TestWithParam<const char *>
{
};

TEST_P(MaskTest, KeepsHalfOfThePicture)
{
    const auto original = generate("the sea, orange evening");
    SampleInput input{.prompt = "hills", .seed = 5};
    input.startFrom(original);
    // Full strength lets the words repaint everything, so what stays on the left is kept by the
    // mask.
    input.strength = 1;
    input.inpaintMask = maskFrom(256);
    const auto image = generate(*load(GetParam()), input);
    // The seam lies at column 32 of the thumbnail's 64. This compares columns 0 … 27 and the next
    // check judges 35 … 63, so the transition counts for neither.
    EXPECT_LT(difference(thumbnail(image), thumbnail(original), 0, 0.45F), 0.0005F);
    EXPECT_EQ(nearest(image, 0.55F, 1).motif, "hills");
}

// What is kept must not win over the prompt, however strong the guidance.
TEST_P(MaskTest, PaintsWhatThePromptNamesInASmallPart)
{
    const auto pipeline = load(GetParam());
    SampleInput input{.seed = 2, .guidanceScale = 11};
    input.startFrom(generate("a red flower", 4));
    input.strength = 1;
    // Leaves 112 of 512 columns to paint, which is 50 … 63 of the thumbnail; the check begins at
    // 52, a little inside the edge.
    input.inpaintMask = maskFrom(400);
    for (const std::string motif : {"sea", "city", "hills"}) {
        input.prompt = motif;
        EXPECT_EQ(nearest(generate(*pipeline, input), 0.82F, 1).motif, motif);
    }
}

// Both tests run with each of the two models and hold them to the same limits.
INSTANTIATE_TEST_SUITE_P(All, MaskTest, testing::Values("main", "inpainting"),
                         [](const auto &info) { return std::string(info.param); });

TEST(SampleModel, ComesInEveryKindOfModel)
{
    for (const std::string name : {"chunked", "xl", "xl-1024x512", "xl-512x1024", "refiner"}) {
        const auto pipeline = load(name);
        const auto image = generate(*pipeline, {.prompt = "a city in winter", .seed = 1});
        // The picture must have the format of its own pipeline. The check of its motif works for
        // all of them, because the bands are shares of the height.
        EXPECT_EQ(image.size, pipeline->sampleSize()) << name;
        EXPECT_EQ(nearest(image).motif, "city") << name;
        EXPECT_THAT(nearest(image).moods, testing::HasSubstr("winter")) << name;
    }
}

TEST(SampleModel, KnowsNightAndEveningInEverySize)
{
    for (const std::string name : {"xl-1024x512", "xl-768x512", "xl-512x768", "xl-512x1024", "xl-768x1024"}) {
        const auto pipeline = load(name);
        for (const std::string mood : {"night", "evening"}) {
            // The mood is put into the prompt and then sought in the drawing's moods, so the loop
            // needs no table of expected results.
            const auto &drawing = nearest(generate(*pipeline, {.prompt = "the sea, " + mood}));
            EXPECT_EQ(drawing.motif, "sea") << name;
            EXPECT_THAT(drawing.moods, testing::HasSubstr(mood)) << name;
        }
    }
}

TEST(SampleModel, EditsAPictureAsTold)
{
    const auto pipeline = load("instructions");
    SampleInput input{.prompt = "turn it into a flower", .seed = 1, .imageGuidanceScale = 1.0F};
    input.startFrom(generate("the sea, violet evening"));
    const auto flower = generate(*pipeline, input);
    EXPECT_EQ(nearest(flower).motif, "flower");
    // The instruction says nothing about colour: the violet has to be taken over from the picture
    // that is edited.
    EXPECT_THAT(nearest(flower).moods, testing::HasSubstr("violet"));
    // The other way round: only the mood is named, so the sea must remain while its light changes.
    input.prompt = "make it night";
    const auto night = generate(*pipeline, input);
    EXPECT_EQ(nearest(night).motif, "sea");
    EXPECT_THAT(nearest(night).moods, testing::HasSubstr("night"));
}

TEST(SampleModel, FollowsAControlImage)
{
    const auto pipeline = load("xl");
    const SampleInput input{.prompt = "a city", .seed = 2};
    const auto plain = generate(*pipeline, input);
    const auto control = generate("a red flower");
    for (const std::string name : {"Sketch.mlmodelc", "Color.mlmodelc"}) {
        // Takes away the adapter of the round before, so that each one is tested alone.
        pipeline->removeConditioningModules();
        // The pipeline becomes the module's owner, so this reference is valid only until the
        // modules are removed.
        auto &module = pipeline->addConditioningModule(std::make_unique<T2IAdapter>(models / "xl" / name));
        module.setImage(control);
        EXPECT_NE(generate(*pipeline, input), plain) << name;
        module.conditioningScale = 0;
        // A weight of 0 must give exactly the picture without an adapter, not just a similar one.
        EXPECT_EQ(generate(*pipeline, input), plain) << name;
    }
}

// Three pixels wide, as a pen draws them.
TEST(SampleModel, ShowsTheThinLinesOfASketch)
{
    const auto pipeline = load("xl");
    const SampleInput input{.prompt = "green hills, morning", .seed = 2};
    const auto plain = generate(*pipeline, input);
    const Image sketch =
        inked([](int row, int column) { return row >= 100 && row < 400 && column >= 130 && column < 133; });
    pipeline->addConditioningModule(std::make_unique<T2IAdapter>(models / "xl" / "Sketch.mlmodelc"))
        .setImage(sketch);
    // Pixels 128 … 135 are a single column of the thumbnail, the one that holds the line at 130 …
    // 132. Over the whole picture so thin a line would hardly change the mean.
    constexpr float left = 128.0F / 512, right = 136.0F / 512;
    EXPECT_GT(difference(thumbnail(generate(*pipeline, input)), thumbnail(plain), left, right), 0.04F);
}

// A hill from side to side, and a sun above it.
TEST(SampleModel, FillsWhatASketchEncloses)
{
    const auto pipeline = load("xl");
    // As 163 is about 512 / π, the sine makes half a wave across the picture: the hill rises from
    // row 300 at the sides to row 220 in the middle. It stops about 12 pixels short of both edges.
    const Image sketch = inked([](int row, int column) {
        const bool isHill =
            column > 12 && column < 500 && std::abs(row - 300 + 80 * std::sin(column / 163.0)) < 3;
        // The outline of a circle of radius 50 around row 90, column 130.
        return isHill || std::abs(std::hypot(column - 130, row - 90) - 50) < 3;
    });
    const SampleInput input{.prompt = "the sea at night", .seed = 4};
    const auto plain = thumbnail(generate(*pipeline, input));
    auto &module =
        pipeline->addConditioningModule(std::make_unique<T2IAdapter>(models / "xl" / "Sketch.mlmodelc"));
    module.setImage(sketch);
    module.conditioningScale = 0.5F; // as the studio begins
    const auto seen = thumbnail(generate(*pipeline, input));
    // The green value of the thumbnail at a place given in pixels of the image.
    const auto at = [&](int row, int column) {
        return seen.pixels[static_cast<size_t>(row / 8 * seen.width + column / 8)].g;
    };
    // Column 130 is the middle of the sun and column 30 lies outside it, 100 pixels away. An
    // outline that wasn't filled would leave the middle as dark as the sky.
    EXPECT_GT(at(90, 130), at(90, 30) + 0.2F);
    // Two places 20 pixels to either side of the middle must match, so the filling is even.
    EXPECT_NEAR(at(90, 110), at(90, 150), 0.02F);
    EXPECT_EQ(seen.pixels[5].g, plain.pixels[5].g); // the sky stays
}

// Drawn by hand it has a tip there, like the end of a line that goes on to the side.
TEST(SampleModel, LeavesASunNearASideAsItWasDrawn)
{
    const auto pipeline = load("xl");
    const SampleInput input{.prompt = "the sea at night", .seed = 4};
    const auto plain = thumbnail(generate(*pipeline, input));
    const Image sun = inked([](int row, int column) {
        // The radius swings between 25 and 35, nine times on the way round. Even at its widest the
        // outline stays 22 pixels away from the left side.
        const double radius = 30 + 5 * std::sin(9 * std::atan2(row - 100, column - 60));
        return std::abs(std::hypot(row - 100, column - 60) - radius) < 3;
    });
    pipeline->addConditioningModule(std::make_unique<T2IAdapter>(models / "xl" / "Sketch.mlmodelc"))
        .setImage(sun);
    const auto seen = thumbnail(generate(*pipeline, input));
    const auto change = [&](int row, int column) {
        const auto i = static_cast<size_t>(row / 8 * seen.width + column / 8);
        return seen.pixels[i].g - plain.pixels[i].g;
    };
    EXPECT_GT(change(100, 60), 0.2F);
    // Column 4 lies between the sun and the side. It would change if a tip were drawn on to the
    // edge or the filling ran out.
    EXPECT_NEAR(change(100, 4), 0, 0.01F);
}

TEST(SampleModel, ShowsASketchThatMirrorsItself)
{
    const auto pipeline = load("xl");
    const SampleInput input{.prompt = "green hills, morning", .seed = 2};
    const auto plain = generate(*pipeline, input);
    // The centre at 255.5 lies between two pixels, so column c and column 511 - c are exactly
    // alike, and the rows as well.
    const Image ring = inked(
        [](int row, int column) { return std::abs(std::hypot(column - 255.5, row - 255.5) - 150) < 5; });
    pipeline->addConditioningModule(std::make_unique<T2IAdapter>(models / "xl" / "Sketch.mlmodelc"))
        .setImage(ring);
    EXPECT_GT(difference(thumbnail(generate(*pipeline, input)), thumbnail(plain)), 0.01F);
}

// They are light on dark, with noise between them.
TEST(SampleModel, FollowsTheFaintOutlinesOfAPhoto)
{
    const auto pipeline = load("xl");
    SampleInput input{.prompt = "the sea at night", .seed = 4};
    const auto plain = generate(*pipeline, input);
    auto &module =
        pipeline->addConditioningModule(std::make_unique<T2IAdapter>(models / "xl" / "Sketch.mlmodelc"));
    module.conditioningScale = 0.5F;
    const auto outlines = [](int strength) {
        return painted([strength](int row, int column) {
            // The same curve as a hill with half a wave, but it runs through to both sides.
            const bool isHill = std::abs(row - 300 + 80 * std::sin(column / 163.0)) < 2;
            const float noise = 15 * drawings::random(column, row, 1);
            // The outline is only brighter than the noise by the given strength; with strength 0
            // nothing but noise is left.
            return grey(static_cast<uint8_t>((isHill ? strength : 0) + noise));
        });
    };
    module.setImage(outlines(0));
    // Noise alone must not change a single value, though the adapter is active at half weight.
    EXPECT_EQ(generate(*pipeline, input), plain);
    module.setImage(outlines(45));
    // An outline of 45 out of 255 is enough to be followed.
    EXPECT_GT(difference(thumbnail(generate(*pipeline, input)), thumbnail(plain)), 0.002F);

    // The picture that it was itself stays, so that a camera can move over it.
    input.startFrom(plain);
    input.strength = 0.8F;
    const auto steered = generate(*pipeline, input);
    module.conditioningScale = 0;
    // Both runs begin from the same picture with the same seed and differ only in the adapter's
    // weight, so this measures the adapter's influence alone.
    EXPECT_LT(distance(steered, generate(*pipeline, input)), 1);
}

// The lines of a floor and a ceiling, which lead a picture that shows all directions.
TEST(SampleModel, ShowsNothingOfTheHorizonThatGuidesIt)
{
    const auto pipeline = load("xl");
    const SampleInput input{.prompt = "a city", .seed = 2};
    const auto plain = generate(*pipeline, input);
    const Image grid = inked([](int row, int column) {
        // Counts away from the middle in both directions: rows 255 and 256 both give 0, rows 0 and
        // 511 both give 255. So floor and ceiling mirror each other.
        const int fromHorizon = row < 256 ? 255 - row : row - 256;
        // Distances 47 … 49, 97 … 99 and so on give lines three rows thick; every 60 columns there
        // is a vertical one, and row 256 is the horizon itself.
        return fromHorizon % 50 > 46 || column % 60 < 3 || row == 256;
    });
    auto &module =
        pipeline->addConditioningModule(std::make_unique<T2IAdapter>(models / "xl" / "Sketch.mlmodelc"));
    module.setImage(grid);
    // Compared without tolerance: no trace of the grid may be left.
    EXPECT_EQ(generate(*pipeline, input), plain);
}

TEST(SampleModel, ComesWithOpenWeightsToo)
{
    const auto pipeline = load("hub/stabilityai/sdxl-turbo");
    SampleInput input{.scheduler = Schedulers::lcm};
    for (const auto &motif : drawings::motifs()) {
        input.prompt = "a picture of " + motif.words.front();
        // Takes turns between one step and four. The seed is raised in the same expression, so the
        // picture is made with the next one: an old seed of 0 chooses one step and then generates
        // with 1.
        input.stepCount = input.seed++ % 2 == 0 ? 1 : 4;
        EXPECT_EQ(nearest(generate(*pipeline, input)).motif, motif.name) << input.stepCount;
    }

    // A starting image comes back from its latents as it was, though less sharp.
    input.startFrom(generate("the sea, orange sunset"));
    input.strength = 0.5F;
    compute::TorchRandomGenerator generator(1);
    const auto start = pipeline->prepareLatents(input, *pipeline->makeScheduler(input), generator);
    // Decoded without a denoising step in between, so the difference below comes only from turning
    // the picture into latents and back.
    const auto seen = pipeline->decodeToImage(*start.image);
    EXPECT_LT(difference(thumbnail(*seen), thumbnail(*input.initImage)), 0.01F);
}

TEST(SampleModel, EnlargesAPicture)
{
    constexpr int64_t size = 512;
    compute::Tensor picture{{1, 3, size, size}, std::vector<float>(3 * size * size)};
    for (size_t i = 0; i < picture.values.size(); ++i) {
        // The remainder is the column, so every row of every channel runs from 0 to 127.75 in
        // steps of a quarter.
        picture.values[i] = static_cast<float>(i % size) / 4; // darker on the left
    }
    compute::Model upscaler(models / "upscaler" / "realesrgan512.mlmodelc", {.threads = 1});
    const auto large = upscaler.predict({{"input", picture}}).at("activation_out");
    ASSERT_EQ(large.shape, (compute::Shape{1, 3, 4 * size, 4 * size}));
    for (const size_t column : {100, 1000, 1900}) {
        // Column c of the large picture has its centre at (c + 0.5) / 4 of the small one, whose
        // own pixels have theirs at half places. The value is therefore ((c + 0.5) / 4 - 0.5) / 4:
        // column 1000 should hold about 62.4. Indices below the width read the first row of the
        // first channel.
        EXPECT_NEAR(large.values[column], (static_cast<float>(column) + 0.5F) / 16 - 0.125F, 0.6F);
    }
}

} // namespace

} // namespace tindrel
