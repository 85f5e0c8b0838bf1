#pragma once

#include "compute/model.h"

#include <QImage>
#include <QSize>

namespace tindrel
{
class LoadedModels;
}

// Models that look at pictures. Each is used where its folder lies in the application's library, and only
// there:
//
//     HED_fuse.mlmodelc, or else EdgeDetectorModel.mlmodelc    the outlines of what a picture shows
//     MiDaS.mlmodelc, or else DPTSwinV2Tiny.mlmodelc           how near things are
//     realesrgan512.mlmodelc                                   see upscaler.h
//
// All of this takes its time: not for the main thread.
namespace tindrel::vision
{

QString modelFolder(const QString &name);
bool isInstalled(const QString &name);

// Bright outlines on black, at the given size. Without the model, a plain filter finds them.
QImage edges(const QImage &image, QSize size, LoadedModels &models);
// Bright is near. Throws an Error when the model is not installed.
QImage depth(const QImage &image, LoadedModels &models);

// The last two dimensions as a picture: from the smallest value, black, to the largest, white.
QImage grayImage(const compute::Tensor &values);

} // namespace tindrel::vision
