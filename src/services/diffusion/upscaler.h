#pragma once

#include <QImage>

namespace tindrel
{

class Job;
class LoadedModels;

// Pictures several times larger, where the model for it is installed: the folder "realesrgan512.mlmodelc" in
// the application's library.
bool isUpscalerInstalled();

// The picture as it is where there is no model, or when its sides aren't 512 or 1024 pixels long. Takes its
// time: not for the main thread. `job` tells when the model itself has to be loaded first.
QImage upscaled(const QImage &image, LoadedModels &models, Job &job);

} // namespace tindrel
