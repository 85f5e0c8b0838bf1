#pragma once

#include "core/task.h"

#include <QImage>

namespace tindrel
{

class Presenter;

// Asks the user for the file of a picture, and reads it. Throws Cancelled when there is none: the user has
// closed the panel, or was told why the file can't be read.
QCoro::Task<QImage> choosePicture(Presenter &presenter);

} // namespace tindrel
