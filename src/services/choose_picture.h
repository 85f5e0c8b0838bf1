#pragma once

#include "core/task.h"

#include <QImage>

namespace tindrel
{

class Presenter;

// Asks the user for the file of a picture, and reads it. Throws Cancelled when there is none: the user has
// closed the panel, or was told why the file can't be read.
QCoro::Task<QImage> choosePicture(Presenter &presenter);

// The same in two steps, for whoever has to know when the user chose: a large picture takes its time.
QCoro::Task<QString> choosePictureFile(Presenter &presenter);
QCoro::Task<QImage> openPicture(QString file, Presenter &presenter);

} // namespace tindrel
