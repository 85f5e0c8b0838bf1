#pragma once

#include "compute/model.h"

#include <QImage>
#include <optional>

namespace tindrel
{

// Makes pictures several times larger, where its model is installed: the folder "realesrgan512.mlmodelc" in
// the application's library. Used on the engine's compute thread only.
class Upscaler
{
public:
    static bool isInstalled();

    // The picture as it is where there is no model, or when its sides aren't 512 or 1024 pixels long.
    QImage upscale(const QImage &image);

private:
    QImage upscaleTile(const QImage &tile);

    std::optional<compute::Model> m_model;
};

} // namespace tindrel
