#include "services/diffusion/generation_settings.h"

namespace tindrel::generation
{

std::optional<int> activePrompt()
{
    const std::optional<int> index = activePromptIndex.value();
    const qsizetype count = parameters.value().prompts.size();
    return index && *index >= 0 && *index < count ? index : std::nullopt;
}

void randomizeSeed()
{
    GenerationParameter changed = parameters.value();
    changed.seed = randomSeed();
    parameters.set(changed);
}

} // namespace tindrel::generation
