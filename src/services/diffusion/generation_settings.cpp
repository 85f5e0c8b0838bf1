/*
 * Helpers on top of the stored settings, which are read afresh on each call.
 */
#include "services/diffusion/generation_settings.h"

namespace tindrel::generation
{

QString titleOf(Mode mode)
{
    return mode == Mode::image ? "Image" : "Latent Video";
}

std::optional<int> activePrompt()
{
    const std::optional<int> index = activePromptIndex.value();
    const qsizetype count = parameters.value().prompts.size();
    // Position and list are stored separately, so a shortened list can leave the position pointing
    // past its end.
    return index && *index >= 0 && *index < count ? index : std::nullopt;
}

GenerationPrompt promptOfPicture(const QUuid &id)
{
    const GenerationParameter stored = parameters.value();
    const auto found = std::ranges::find(stored.prompts, id, &GenerationPrompt::id);
    GenerationPrompt prompt =
        found != stored.prompts.end() ? *found : stored.prompts.value(activePrompt().value_or(0));
    prompt.seed = stored.seed;
    return prompt;
}

void setSeed(qint64 seed)
{
    // The parameters are one stored value: copy, change, write back whole.
    GenerationParameter changed = parameters.value();
    changed.seed = seed;
    parameters.set(changed);
}

PictureModel chosenModel()
{
    if (const auto open = openModel.value())
        return *open;
    return model.value();
}

void moveToCurrentModel()
{
    // Only epoch 1 resets; 2 marks it as done, and the default 3 never needs it.
    if (modelResetEpoch.value() != 1)
        return;
    model.reset();
    modelResetEpoch.set(2);
}

} // namespace tindrel::generation
