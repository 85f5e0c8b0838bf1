#pragma once

#include <QByteArray>
#include <QImage>

namespace tindrel::images
{

// Whole pictures, upright as the camera meant them. Safe on any thread; what fails throws an Error.
QImage readPicture(const QString &file);
QImage onWhite(const QImage &image);                                      // what is transparent becomes paper
QByteArray encoded(const QImage &image, const char *format, int quality); // "heic", "jpeg" …; 0 to 100

} // namespace tindrel::images
