/*
 * Checks where frames lie between prompts, how vectors blend, and which pictures and seeds the
 * frames are made from. The fixture holds a run that each test adjusts before a maker is built on
 * it, and its helper plays the whole video while collecting the request behind each frame. Other
 * tests look at the painted frames instead, comparing them with what the pipeline generates
 * directly, with their neighbours, or by brightness.
 */
#include "compute/pipeline/load_pipeline.h"
#include "services/diffusion/frame_maker.h"
#include "services/diffusion/pictures.h"
#include "store/images/shape.h"
#include "store/images/tone.h"

#include <QPainter>
#include <cmath>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using compute::Tensor;

TEST(FrameMaker, LeadsThroughAllPromptsAndBack)
{
    // Each of the 2 prompts leads for two of the 4 frames, and the last two head back to prompt 0.
    const std::tuple<int, int, float> expected[] = {{0, 1, 0}, {0, 1, 0.5F}, {1, 0, 0}, {1, 0, 0.5F}};
    for (int frame = 0; frame < 4; ++frame) {
        const PromptPosition position = promptPosition(frame, 4, 2);
        EXPECT_EQ(std::tuple(position.from, position.to, position.share), expected[frame]) << frame;
    }
    // Frame 2 is at 2 * 5 / 3 = 3.33, so some prompts never lead a frame.
    EXPECT_EQ(promptPosition(2, 3, 5).from, 3); // fewer frames than prompts
}

TEST(FrameMaker, BlendsWholeVectors)
{
    const Tensor right{{2, 2}, {2, 0, 0, 0}};
    const Tensor up{{2, 2}, {0, 2, 0, 0}};
    const Tensor middle = slerp(right, up, 0.5F);
    // The weights are both sin(45°) / sin(90°) = 0.707, and 0.707 * 2 = 1.414; a straight mix
    // would give 1.
    EXPECT_NEAR(middle.values[0], std::sqrt(2), 1e-5); // on the arc, not on the line
    EXPECT_NEAR(middle.values[1], std::sqrt(2), 1e-5);
    EXPECT_EQ(middle.values[2], 0); // rows are vectors of their own, and one of zeros stays so
    // Can be compared exactly, because at share 0 the weights come out as 1 and 0.
    EXPECT_EQ(slerp(right, up, 0), right);
    // Parallel vectors take the straight mix: 0.5 * 2 + 0.5 * 2 = 2.
    const Tensor same = slerp(right, right, 0.5F);
    EXPECT_FLOAT_EQ(same.values[0], 2);
}

struct Frames : testing::Test {
    Frames()
    {
        // The number of keyframes is the number of frames, here 5 unless a test replaces the list.
        run.keyframes = QList<KeyframeSettings>(5);
        run.parameters.prompts = {GenerationPrompt()};
        run.parameters.stepCount = 1;
    }

    // The requests of all frames.
    QList<compute::SampleInput> requests()
    {
        const auto pipeline = compute::loadPipeline(SAMPLE_MODELS "/xl");
        FrameMaker maker(*pipeline, run);
        QList<compute::SampleInput> found;
        for (int i = 0; i < run.keyframes.size(); ++i) {
            // Copied before the call to next(), which already puts the following frame's starting
            // picture into the request.
            found.append(maker.request());
            EXPECT_TRUE(maker.next({}));
            // The seed is settled only inside next(), so the copy from before may still hold an
            // earlier frame's.
            found.last().seed = maker.request().seed; // as the frame used it, or one more
        }
        return found;
    }

    VideoRun run;
};

TEST_F(Frames, StartFromTheImageAsFarAsTheCameraHasCome)
{
    run.startImage = QImage(512, 512, QImage::Format_RGB32);
    run.startImage.fill(Qt::darkGreen);
    // The painter is a temporary and ends with this statement, so the image is free to be read
    // afterwards.
    QPainter(&run.startImage).fillRect(200, 200, 100, 150, Qt::yellow);
    for (KeyframeSettings &keyframe : run.keyframes)
        keyframe.zoom = 1.01;

    const auto frames = requests();
    const auto zoomed = [&](double factor) { return toModel(images::zoomedIn(run.startImage, factor)); };
    EXPECT_EQ(frames[0].initImage, toModel(run.startImage));
    // Two zooms, since the keyframe of frame 0 counts from here on. Scaling the start twice in a
    // row would not give the same pixels as this single step.
    EXPECT_EQ(frames[1].initImage, zoomed(1.01 * 1.01));
    EXPECT_EQ(frames[3].initImage, zoomed(1.01 * 1.01 * 1.01 * 1.01));
}

TEST_F(Frames, FillThePictureWithAPhotoOfAnyShape)
{
    run.startImage = QImage(1200, 600, QImage::Format_RGB32);
    run.startImage.fill(Qt::darkGreen);
    QPainter(&run.startImage).fillRect(300, 0, 600, 600, Qt::yellow);
    // Each call plays the whole run anew, so it sees changes made to the run in between.
    const auto first = [&] { return fromModel(*requests().first().initImage); };
    // Filling a square takes the middle 600 of the 1200 columns, from 300 to 899, which is just
    // the yellow part; both edges must show it.
    EXPECT_EQ(first().pixelColor(2, 256), QColor(Qt::yellow));
    EXPECT_EQ(first().pixelColor(509, 256), QColor(Qt::yellow));
    run.is360 = true; // now it shows all directions
    // The full width has to stay for this, so the green left of column 300 reaches the edge.
    EXPECT_EQ(first().pixelColor(2, 256), QColor(Qt::darkGreen));
}

// As the keyframes' tiles show them.
TEST_F(Frames, OfKeyframesAreThePicturesOfTheirPrompts)
{
    run.keyframes = QList<KeyframeSettings>(4);
    run.parameters.prompts = {GenerationPrompt(), GenerationPrompt()};
    run.parameters.prompts[0].promptSet.prompt = "a boat";
    run.parameters.prompts[0].swizzles = {"orange sunset"};
    run.parameters.prompts[1].promptSet.prompt = "city at night, purple";
    const auto pipeline = compute::loadPipeline(SAMPLE_MODELS "/xl");
    FrameMaker maker(*pipeline, run);
    QList<QImage> frames;
    for (int i = 0; i < 4; ++i)
        frames.append(maker.next({}).value());
    for (int i = 0; i < 2; ++i) {
        const GenerationPrompt &prompt = run.parameters.prompts[i];
        const auto request = sampleInput(*pipeline, run, prompt.fullPromptSet(), prompt.seed);
        // With 4 frames and 2 prompts, frames 0 and 2 have a share of 0, so nothing of the other
        // prompt or seed may show in them.
        EXPECT_EQ(frames[2 * i], fromModel(*pipeline->generate(request))) << i;
    }
}

// Half way between two seeds, it makes no difference from which one the film comes.
TEST_F(Frames, LieBetweenTheSeedsOfTheirPrompts)
{
    run.keyframes = QList<KeyframeSettings>(4);
    const auto pipeline = compute::loadPipeline(SAMPLE_MODELS "/xl");
    // Both prompts have the same text, which leaves the seeds as the only difference.
    const auto film = [&](quint32 from, quint32 to) {
        run.parameters.prompts = {GenerationPrompt(), GenerationPrompt()};
        run.parameters.prompts[0].seed = from;
        run.parameters.prompts[1].seed = to;
        FrameMaker maker(*pipeline, run);
        return std::pair(maker.next({}).value(), maker.next({}).value());
    };
    const auto [first, middle] = film(1, 2);
    const auto [last, otherMiddle] = film(2, 1);
    EXPECT_NE(first, last);
    // Frame 1 of 4 has a share of 0.5, where both seeds' latents get the same weight, so swapping
    // the seeds gives the same blend.
    EXPECT_EQ(middle, otherMiddle);
}

// A share of the whole range of colours.
double difference(const QImage &a, const QImage &b)
{
    // Shrinking averages out fine detail, so that the measure follows the large shapes.
    constexpr QSize small(32, 32);
    const QImage one = images::resized(a, small), other = images::resized(b, small);
    double sum = 0;
    for (int y = 0; y < small.height(); ++y)
        for (int x = 0; x < small.width(); ++x)
            sum += std::abs(qGray(one.pixel(x, y)) - qGray(other.pixel(x, y)));
    // From 0 for equal pictures to 1 for black against white.
    return sum / 255 / small.width() / small.height();
}

TEST_F(Frames, MoveThroughThePicturesOfAllPromptsWithoutAJump)
{
    KeyframeSettings zoom;
    zoom.zoom = 1.02;
    // 24 frames for 3 pictures make 8 from one to the next.
    run.keyframes = QList<KeyframeSettings>(24, zoom);
    run.parameters.prompts.clear();
    const auto pipeline = compute::loadPipeline(SAMPLE_MODELS "/xl");
    for (const QString text : {"a boat, orange sunset", "city at night, purple", "flowers"}) {
        GenerationPrompt prompt;
        prompt.promptSet.prompt = text;
        // The first two texts are both 21 characters long and so share a seed; only the ways to
        // and from the third, with 7, blend two seeds.
        prompt.seed = text.size();
        run.parameters.prompts.append(prompt);
        const auto request = sampleInput(*pipeline, run, prompt.fullPromptSet(), prompt.seed);
        run.madeStartImages.append(fromModel(*pipeline->generate(request)));
    }
    FrameMaker maker(*pipeline, run);
    QImage previous = maker.next({}).value();
    for (int i = 1; i < run.keyframes.size(); ++i) {
        const QImage frame = maker.next({}).value();
        // The lower bound catches a video that stands still, the upper one a jump, such as where
        // the next picture takes the lead.
        EXPECT_GT(difference(frame, previous), 0.002) << i;
        EXPECT_LT(difference(frame, previous), 0.08) << i;
        previous = frame;
    }
}

TEST_F(Frames, AreAsBrightAsAGivenPictureOnly)
{
    run.startImage = QImage(512, 512, QImage::Format_RGB32);
    run.startImage.fill(Qt::white);
    run.parameters.imageStrength = 1;
    const auto pipeline = compute::loadPipeline(SAMPLE_MODELS "/xl");
    const auto brightness = [&] {
        return images::meanLuminance(FrameMaker(*pipeline, run).next({}).value()).value();
    };
    const double matched = brightness();
    // The same white picture, but now as a made one, which switches the matching of brightness
    // off.
    run.madeStartImages = {run.startImage};
    EXPECT_GT(matched, brightness() + 0.1);
}

TEST_F(Frames, FollowAFilmAsLongAsItLasts)
{
    const auto film = std::make_shared<VideoFrames>(24);
    for (const QColor color : {Qt::darkGreen, Qt::darkBlue, Qt::darkRed}) {
        QImage frame(512, 512, QImage::Format_RGB32);
        frame.fill(color);
        film->add(frame);
    }
    run.film = film;
    // Frame 0 takes the start image even when there is a film, so the two must agree for the
    // comparison at 0.
    run.startImage = film->first();
    run.keepInitialImage = false;
    const auto frames = requests();
    for (int i = 0; i < film->count(); ++i)
        EXPECT_EQ(frames[i].initImage, toModel(film->frame(i))) << i;
    // The film has 3 frames and the run 5, so frame 3 starts from the painted frame 2.
    EXPECT_NE(frames[3].initImage, frames[2].initImage); // what was made last goes on

    run.keepInitialImage = true;
    // Keeping the initial image goes before the film, and the default keyframes don't move it.
    EXPECT_EQ(requests()[2].initImage, toModel(film->first()));
}

TEST_F(Frames, CanTakeANewSeedEach)
{
    run.parameters.prompts.first().seed = 4294967294;
    EXPECT_EQ(requests().last().seed, 4294967294);
    for (KeyframeSettings &keyframe : run.keyframes)
        keyframe.incrementSeed = true;
    // Five frames count up from 4294967294 over 4294967295, 0, 1 and 2 to 3. The last frame itself
    // used 2, as the helper reads the seed after the step.
    EXPECT_EQ(requests().last().seed, 3); // after the highest comes 0
}

} // namespace
} // namespace tindrel
