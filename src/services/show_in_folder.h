#pragma once

#include <QString>

namespace tindrel
{

// Opens the file manager with this file selected; a folder is opened itself.
void showInFolder(const QString &path);

} // namespace tindrel
