#pragma once

#include <QByteArray>
#include <QImage>

namespace tindrel::images
{

// Whole pictures, upright as the camera meant them. Both throw an Error; safe on any thread.
QImage readPicture(const QString &file);
QByteArray encoded(const QImage &image, const char *format, int quality); // "heic", "jpeg" …; 0 to 100

} // namespace tindrel::images
