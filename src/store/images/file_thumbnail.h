#pragma once

#include <QImage>

namespace tindrel
{

// The best preview of a file that this desktop can make, in the middle of a clear square of 720 pixels.
// Pictures are read here, everything else by the desktop's thumbnailers. Takes its time: call it beside the
// main thread. Throws an Error when there is no preview.
QImage fileThumbnail(const QString &path);

} // namespace tindrel
