#pragma once

#include "services/presentation.h"

namespace tindrel
{

// What the user may be asked to choose: presenter.chooseFile(choose(FileType::image))
enum class FileType { pdf, obj, ifc, dwg, image, all, folder, mtl, audio, video, usdz };

QString displayNameOf(FileType type);
QString displayNameOf(const QList<FileType> &types);
FileRequest choose(FileType type, const QString &title = {});
FileRequest choose(const QList<FileType> &types, const QString &title = {}); // any of them
inline const QList<FileType> photosAndVideos{FileType::image, FileType::video};

} // namespace tindrel
