#pragma once

#include "services/diffusion/generation_settings.h"

#include <QImage>

namespace tindrel
{

// In front of the prompts of pictures that show all directions.
inline constexpr auto spherePrompt = "equirectangular 360 seamless photosphere ";

// What every run takes along when it starts. Nothing that the user changes later reaches it.
struct RunSettings {
    AIModel model = generation::model.value();
    GenerationParameter parameters = generation::parameters.value();
    bool reduceMemory = generation::reduceMemory.value();
    double controlStrength = generation::controlStrength.value();
    double colorControlStrength = generation::colorControlStrength.value();
    QImage startImage;
    QImage controlImage;
};

void checkSeed(qint64 seed); // throws an Error

// The machine's model as its maker names it. Stored with everything that was made on it.
std::optional<QString> machineModel();

} // namespace tindrel
