/*
 * Turns a stored prompt into the texts that a model receives, and a sampler choice into its title
 * and the pipeline's own value. Pictures are recorded with these same joined texts, and matches
 * compares against them. A change to how fullPromptSet joins them would therefore cut stored
 * pictures off from their prompts.
 */
#include "services/diffusion/generation_parameter.h"

#include "compute/sampling/schedulers.h"

namespace tindrel
{

QString titleOf(SchedulerType type)
{
    switch (type) {
    case SchedulerType::pndm:
        return "PNDM";
    case SchedulerType::dpmMultistep:
        return "DPM Multistep++";
    case SchedulerType::lcm:
        return "LCM";
    case SchedulerType::dpmSinglestep:
        return "DPM Singlestep++";
    case SchedulerType::dpmSinglestepKarras:
        return "DPM Singlestep++ Karras";
    }
    return {};
}

compute::Schedulers pipelineScheduler(SchedulerType type)
{
    using compute::Schedulers;
    switch (type) {
    case SchedulerType::pndm:
        return Schedulers::pndm;
    case SchedulerType::dpmMultistep:
        return Schedulers::dpmSolverMultistep;
    case SchedulerType::lcm:
        return Schedulers::lcm;
    case SchedulerType::dpmSinglestep:
        return Schedulers::dpm2;
    case SchedulerType::dpmSinglestepKarras:
        return Schedulers::dpm2Karras;
    }
    // Reached only by a value outside the enumeration, since the switch names every case.
    return Schedulers::lcm;
}

PromptSet GenerationPrompt::fullPromptSet() const
{
    // The separator comes even without styles: "a lighthouse" becomes "a lighthouse, ", and with x
    // and y "a lighthouse, x,y".
    return {promptSet.prompt + ", " + swizzles.join(','), promptSet.negativePrompt};
}

std::optional<GeneratedImage> GenerationPrompt::matchingImage() const
{
    return generatedImage && matches(*generatedImage) ? generatedImage : std::nullopt;
}

bool GenerationPrompt::matches(const GeneratedImage &image) const
{
    // Model and sampler are not compared, so changing only those keeps the picture.
    return fullPromptSet() == PromptSet{image.prompt, image.negativePrompt} && image.seed == seed;
}

QList<PromptSet> GenerationParameter::promptSets() const
{
    QList<PromptSet> sets;
    for (const GenerationPrompt &prompt : prompts)
        sets.append(prompt.fullPromptSet());
    return sets;
}

} // namespace tindrel
