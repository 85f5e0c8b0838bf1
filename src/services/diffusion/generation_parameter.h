#pragma once

#include "records/generated_image.h"
#include "records/preset.h"

#include <QRandomGenerator>

namespace tindrel
{
namespace compute
{
enum class Schedulers;
}

// The samplers on offer. Stored by name.
enum class SchedulerType { pndm, dpmMultistep, lcm, dpmSinglestep, dpmSinglestepKarras };
BOOST_DESCRIBE_ENUM(SchedulerType, pndm, dpmMultistep, lcm, dpmSinglestep, dpmSinglestepKarras)

QString titleOf(SchedulerType type);
compute::Schedulers pipelineScheduler(SchedulerType type);

inline constexpr qint64 highestSeed = 4'294'967'295; // of 32 bits

// New seeds are short enough to read out: 0 to 999,999.
inline qint64 randomSeed()
{
    return QRandomGenerator::system()->bounded(1'000'000);
}

// One prompt of a request. In a video it is one of the pictures that the video leads through.
struct GenerationPrompt {
    QList<QString> swizzles; // texts of the chosen styles
    std::optional<QList<QString>> swizzleNames = QList<QString>();
    PromptSet promptSet;
    qint64 seed = randomSeed();
    QUuid id = QUuid::createUuid();
    std::optional<GeneratedImage> generatedImage; // what became of it
    bool operator==(const GenerationPrompt &) const = default;

    // What the models get: the prompt with its styles, as stored pictures quote it.
    PromptSet fullPromptSet() const;
    // The picture, as long as the prompt still says what it was made from.
    std::optional<GeneratedImage> matchingImage() const;
    // The same for any picture: whether this prompt would make it again.
    bool matches(const GeneratedImage &image) const;
};
BOOST_DESCRIBE_STRUCT(GenerationPrompt, (), (swizzles, swizzleNames, promptSet, seed, id, generatedImage))

// What the user asks for, kept from one launch to the next.
struct GenerationParameter {
    QList<GenerationPrompt> prompts{GenerationPrompt()};
    qint64 seed = randomSeed();
    qint64 stepCount = 1;
    qint64 imageCount = 1;
    bool disableSafety = false;
    float guidanceScale = 1;
    SchedulerType scheduler = SchedulerType::lcm;
    std::optional<float> imageStrength = 0.8F; // how much of a starting image is painted over
    bool operator==(const GenerationParameter &) const = default;

    QList<PromptSet> promptSets() const;
};
BOOST_DESCRIBE_STRUCT(GenerationParameter, (),
                      (prompts, seed, stepCount, imageCount, disableSafety, guidanceScale, scheduler,
                       imageStrength))

} // namespace tindrel
