#pragma once

#include "services/presentation.h"

namespace tindrel
{

// What the user may be asked to choose: presenter.chooseFile(choose(FileType::image))
enum class FileType { pdf, obj, ifc, dwg, image, all, folder, mtl, audio, video, usdz };

QString displayNameOf(FileType type);
FileRequest choose(FileType type, const QString &title = {});

} // namespace tindrel
