#pragma once

#include "core/task.h"

namespace tindrel
{

// Opens the file manager with this file selected, or at least its folder; a folder is opened itself. Throws
// an Error when the desktop has none.
QCoro::Task<> showInFolder(QString path);

} // namespace tindrel
