#pragma once

#include <QByteArray>
#include <QImage>

namespace tindrel::images
{

// Safe on any thread; what fails throws an Error.

// Upright as the camera meant it, and no larger than it takes to cover `needed`. Without that it has all its
// pixels, or of a picture too large for the toolkit half as many in each direction.
QImage readPicture(const QString &file, QSize needed = {});
QImage onWhite(const QImage &image);                                      // what is transparent becomes paper
QByteArray encoded(const QImage &image, const char *format, int quality); // "heic", "jpeg" …; 0 to 100

} // namespace tindrel::images
