#pragma once

#include "services/diffusion/model_in_use.h"
#include "services/heavy_models.h"

namespace tindrel
{

// Everything that makes one picture.
struct ImageRun : RunSettings {
    GenerationPrompt prompt;
    Preset preset = activePreset.value();
    PromptSet rootPrompt; // in front of the prompt

    void check() const; // throws an Error that says what can't be

    // A picture that shows all directions: other settings, the same prompt.
    void make360(bool withHorizon);

    // What the model is asked for. A preset stands in for the prompt.
    PromptSet request() const;
};

// The safety checker refused the picture.
class UnsafePicture : public Error
{
public:
    UnsafePicture() : Error("Potential harmful image detected. Please try again with a safer prompt.") {}
};

// Makes the picture and puts it into the library folder, with its record. Blocks for as long as it takes.
GeneratedImage generate(const ImageRun &run, const QString &modelFolder, LoadedModels &models, Job &job);

// The picture's file in the library, whole or not at all.
void writePicture(const GeneratedImage &record, const QImage &picture);

// Reports the steps of a picture, and ends it when the user cancelled the job. Of a run that makes several, so
// many come before this one.
compute::ProgressHandler reportTo(Job &job, int before = 0, int pictureCount = 1);

} // namespace tindrel
