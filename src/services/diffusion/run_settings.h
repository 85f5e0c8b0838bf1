#pragma once

#include "services/diffusion/generation_settings.h"

#include <QImage>

namespace tindrel
{

// In front of the prompts of pictures that show all directions.
inline constexpr auto spherePrompt = "equirectangular 360 seamless photosphere";

// What every run takes along when it starts. Nothing that the user changes later reaches it.
struct RunSettings {
    PictureModel model = generation::chosenModel();
    GenerationParameter parameters = generation::parameters.value();
    bool reduceMemory = generation::reduceMemory.value();
    double controlStrength = generation::controlStrength.value();
    double colorControlStrength = generation::colorControlStrength.value();
    QImage startImage;
    QImage controlImage;
    std::optional<bool> is360; // what is made shows all directions

    // Models with open weights have one sampler that suits them.
    SchedulerType scheduler() const
    {
        return std::holds_alternative<DiffusionModel>(model) ? SchedulerType::lcm : parameters.scheduler;
    }
};

// The machine's model as its maker names it. Stored with everything that was made on it.
std::optional<QString> machineModel();

// What the records of pictures and videos say alike about a run.
template <typename Record>
void describe(const RunSettings &run, Record &record)
{
    record.stepCount = run.parameters.stepCount;
    record.disableSafety = run.parameters.disableSafety;
    record.scheduler = nameOf(run.scheduler());
    record.deviceModel = machineModel();
    record.guidanceScale.emplace(run.parameters.guidanceScale);
    record.imageStrength = run.parameters.imageStrength;
    record.is360 = run.is360;
    record.edgeControlStrength = float(run.controlStrength);
    record.colorControlStrength = float(run.colorControlStrength);
    if (const auto *catalogued = std::get_if<AIModel>(&run.model))
        record.model = *catalogued;
}

void checkSeed(qint64 seed); // throws an Error

} // namespace tindrel
