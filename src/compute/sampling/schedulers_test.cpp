/*
 * Runs the samplers against a network whose answers follow from a formula, so that results can be
 * held against exact mathematics. level() gives the noise at a time, perfectPrediction() answers
 * for the network, and finishedDeviation() walks a whole run as a caller would: scale the sample,
 * ask, step. Other tests pin the chosen times, starts from a picture, refused settings and stored
 * names.
 */
#include "compute/sampling/schedulers.h"

#include "compute/tensor_math.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

namespace tindrel::compute
{

namespace
{

// With setAlphaToOne off, finishedDeviation() can expect runs that don't end clean to stop at the
// noise of time 0.
SchedulerSettings settings(int stepCount, std::optional<TimestepSpacing> spacing = {}, int offset = 0)
{
    return {
        .stepCount = stepCount, .setAlphaToOne = false, .stepsOffset = offset, .timestepSpacing = spacing};
}

// The exact answer of a perfect network whose pictures are numbers of mean 0 and this deviation.
constexpr double dataDeviation = 0.5;

double level(double time)
{
    // Built once from the default noise schedule, so the helpers below suit only settings that
    // leave noise unchanged.
    static const std::vector<double> levels = noiseLevels(NoiseSchedule{}.alphasCumProd());
    // Times may fall between two steps of training: 978.612 lies 0.612 of the way from level 978
    // to level 979. The upper index is held at the last level, so 999 doesn't read past the end.
    const auto low = static_cast<size_t>(time);
    return std::lerp(levels[low], levels[std::min(low + 1, levels.size() - 1)], time - std::floor(time));
}

float perfectPrediction(float sample, double time, PredictionType type)
{
    // A sample is alpha * (clean + sigma * noise), with alpha chosen so that the squares of alpha
    // and alpha * sigma add up to 1.
    const double sigma = level(time);
    const double alpha = 1 / std::sqrt(sigma * sigma + 1);
    const double variance = dataDeviation * dataDeviation;
    // The expected picture given the sample. At a sigma of 0.5 both variances are 0.25, so half of
    // the unscaled sample counts as picture.
    const double clean = sample / alpha * variance / (variance + sigma * sigma);
    // Solves the sample for its noise. The division works even at time 0, where sigma is still
    // about 0.029.
    const double noise = (sample - alpha * clean) / (alpha * sigma);
    return static_cast<float>(type == PredictionType::epsilon ? noise
                                                              : alpha * noise - alpha * sigma * clean);
}

// The deviation of finished pictures, relative to what an infinitely fine schedule gives.
double finishedDeviation(Schedulers kind, const SchedulerSettings &settings)
{
    const auto scheduler = makeScheduler(kind, settings);
    TorchRandomGenerator generator(1);
    // One number is enough: the network's answer is proportional to its input, so a value that
    // starts one deviation out shows how the whole distribution shrinks.
    Tensor sample = filled({1}, scheduler->initNoiseSigma());
    for (const double time : scheduler->timeSteps()) {
        // The network sees the scaled input, but step() gets the sample as it was.
        const Tensor input = scheduler->scaleModelInput(sample);
        const Tensor output = filled({1}, perfectPrediction(input.values[0], time, settings.predictionType));
        sample = scheduler->step(output, sample, generator);
    }

    // Along the exact path a sample keeps its place in the distribution.
    const bool endsClean = scheduler->initNoiseSigma() > 1;
    // Measured from 999 even where the schedule starts lower, such as at 951 for 20 leading steps
    // with offset 1. That gap counts as part of the error.
    const double first = level(999);
    const double last = endsClean ? 0 : level(0);
    const double startScale = endsClean ? 1 : 1 / std::sqrt(first * first + 1);
    const double endScale = endsClean ? 1 : 1 / std::sqrt(last * last + 1);
    const auto deviation = [](double sigma) { return std::hypot(dataDeviation, sigma); };
    // Takes the start out of its scale, divides by the spread there and multiplies by the spread
    // at the end. If a clean-ending run starts at 14.61 with the same first level, this gives just
    // under 0.5.
    const double exact =
        scheduler->initNoiseSigma() / startScale / deviation(first) * deviation(last) * endScale;
    return sample.values[0] / exact;
}

} // namespace

TEST(Schedulers, ComeAsCloseToTheExactPictureAsTheirMethodAllows)
{
    struct Case {
        Schedulers kind;
        double after20;
        double after40;
        std::optional<TimestepSpacing> spacing = TimestepSpacing::linspace;
        int offset = 0;
    };
    // Results are relative to the exact deviation, so 1 is perfect. DDIM's error falls from 0.106
    // to 0.057 when the steps double, while that of DPM++ 2M Karras falls from 0.015 to 0.003.
    const std::vector<Case> cases{
        {Schedulers::ddim, 0.894, 0.943, TimestepSpacing::leading, 1},
        {Schedulers::pndm, 0.974, 0.989, TimestepSpacing::leading, 0},
        {Schedulers::eulerDiscrete, 0.881, 0.936},
        {Schedulers::eulerDiscreteKarras, 0.914, 0.956},
        {Schedulers::dpmSolverMultistep, 1.130, 1.059},
        {Schedulers::dpmSolverMultistepKarras, 1.015, 1.003},
        {Schedulers::dpmSolverSinglestep, 1.044, 1.017},
        {Schedulers::dpmSolverSinglestepKarras, 0.974, 0.993},
        {Schedulers::dpm2, 1.040, 1.013},
        {Schedulers::dpm2Karras, 1.007, 1.000},
    };
    for (const Case &test : cases)
        for (const PredictionType type : {PredictionType::epsilon, PredictionType::vPrediction}) {
            // PNDM combines velocities of several times as they are, and comes less close.
            if (test.kind == Schedulers::pndm && type == PredictionType::vPrediction)
                continue;
            SCOPED_TRACE(displayText(test.kind));
            SchedulerSettings wanted = settings(20, test.spacing, test.offset);
            wanted.predictionType = type;
            // The tolerance works both ways: a result that comes closer to 1 than the table says
            // fails too.
            EXPECT_NEAR(finishedDeviation(test.kind, wanted), test.after20, 0.003);
            wanted.stepCount = 40;
            EXPECT_NEAR(finishedDeviation(test.kind, wanted), test.after40, 0.003);
        }
}

TEST(Schedulers, WalkTheTimesThatTheNetworkWasMadeFor)
{
    struct Case {
        Schedulers kind;
        SchedulerSettings settings;
        std::vector<double> times;
    };
    const auto cut = [](SchedulerSettings settings, float strength) {
        settings.strength = strength;
        return settings;
    };
    // Four leading steps lie 250 apart, and offset 1 moves them to 751, 501, 251 and 1; strength
    // 0.5 keeps the last two. PNDM holds its second time twice, so skipping 2 of 5 entries leaves
    // 3 and starts at the repeated 666. LCM keeps all four steps at strength 0.5 and fits them
    // into the lower half.
    const std::vector<Case> cases{
        {Schedulers::ddim, settings(4, TimestepSpacing::linspace), {999, 666, 333, 0}},
        {Schedulers::ddim, settings(4, TimestepSpacing::leading, 1), {751, 501, 251, 1}},
        {Schedulers::ddim, settings(3, TimestepSpacing::trailing), {999, 666, 332}},
        {Schedulers::ddim, cut(settings(4, TimestepSpacing::leading, 1), 0.5F), {251, 1}},
        {Schedulers::ddim, cut(settings(4, TimestepSpacing::leading, 1), 0), {1}},
        {Schedulers::ddim, settings(1), {0}},
        {Schedulers::pndm, settings(3, TimestepSpacing::trailing), {999, 666, 666, 332}},
        {Schedulers::pndm, cut(settings(4, TimestepSpacing::linspace), 0.5F), {666, 333, 0}},
        {Schedulers::dpmSolverMultistep, settings(4), {999, 749, 500, 250}},
        {Schedulers::dpmSolverSinglestep, settings(4, TimestepSpacing::leading, 1), {999, 749, 500, 250}},
        {Schedulers::lcm, settings(4), {999, 759, 499, 259}},
        {Schedulers::lcm, cut(settings(4), 0.5F), {499, 379, 259, 139}},
        {Schedulers::lcm, settings(1), {999}},
        {Schedulers::dpm2, settings(1), {0}},
    };
    for (const Case &test : cases)
        EXPECT_EQ(makeScheduler(test.kind, test.settings)->timeSteps(), test.times) << displayText(test.kind);

    const auto euler = makeScheduler(Schedulers::eulerDiscrete, settings(50));
    EXPECT_NEAR(euler->initNoiseSigma(), 14.6147, 0.0001);
    // Euler keeps fractions: 50 even steps from 999 to 0 lie 999 / 49 apart, and 999 - 20.388 is
    // 978.612.
    EXPECT_NEAR(euler->timeSteps()[1], 978.612, 0.001);
    EXPECT_NEAR(level(0), 0.0292, 0.0001);
}

// Karras times repeat from 45 steps on; each position must still move the sample on.
TEST(Schedulers, FinishLongSchedules)
{
    // 998 is the largest number of steps that makeScheduler() accepts here.
    for (const int stepCount : {100, 998})
        for (const Schedulers kind : allSchedulers()) {
            // These add fresh noise, and end on one of many pictures.
            if (kind == Schedulers::lcm || kind == Schedulers::eulerAncenstralDiscrete)
                continue;
            EXPECT_NEAR(finishedDeviation(kind, settings(stepCount)), 1, 0.04)
                << displayText(kind) << " with " << stepCount << " steps";
        }
}

TEST(Schedulers, StartPartWayFromAPictureWithTheNoiseOfTheirFirstStep)
{
    constexpr float clean = 0.3F;
    for (const Schedulers kind : allSchedulers()) {
        SchedulerSettings wanted = settings(20);
        wanted.strength = 0.5F;
        const auto scheduler = makeScheduler(kind, wanted);
        TorchRandomGenerator generator(3);
        // Noise of 1 makes the added part equal to the noise level itself.
        const Tensor noise = filled({1}, 1);
        const Tensor sample = scheduler->addNoise(filled({1}, clean), noise);

        const double time = scheduler->timeSteps().front();
        const double alpha = 1 / std::hypot(level(time), 1);
        // Samplers may keep samples in different scales, but after scaleModelInput() the network
        // must see the same value from each.
        EXPECT_NEAR(scheduler->scaleModelInput(sample).values[0], alpha * (clean + level(time)), 0.002)
            << displayText(kind);

        // A network that names the noise exactly gives the picture back.
        scheduler->step(noise, sample, generator);
        // Only the estimate is checked, not the returned sample, which may hold fresh noise.
        EXPECT_NEAR(scheduler->cleanEstimate().values[0], clean, 0.002) << displayText(kind);
    }
}

TEST(Schedulers, RefuseWhatGivesNoSchedule)
{
    for (const int stepCount : {-1, 0, 999})
        EXPECT_THROW(makeScheduler(Schedulers::ddim, settings(stepCount)), std::invalid_argument);
    SchedulerSettings wanted = settings(20);
    // std::clamp() lets NaN through, and casting it to int has no defined result, so it must be
    // refused before skippedSteps() runs.
    wanted.strength = NAN;
    EXPECT_THROW(makeScheduler(Schedulers::ddim, wanted), std::invalid_argument);
    EXPECT_THROW(makeScheduler(Schedulers::ddim, settings(20, TimestepSpacing::leading, 100000)),
                 std::invalid_argument);
}

TEST(Schedulers, KeepTheirStoredNames)
{
    for (const Schedulers kind : allSchedulers())
        EXPECT_EQ(schedulerNamed(rawValue(kind)), kind);
    // The loop above would still pass if the table's spelling changed; this literal pins it for
    // values already stored.
    EXPECT_EQ(schedulerNamed("eulerAncenstralDiscrete"), Schedulers::eulerAncenstralDiscrete);
    EXPECT_EQ(schedulerNamed("DDIM"), std::nullopt);
}

} // namespace tindrel::compute
