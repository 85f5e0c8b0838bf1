#pragma once

#include <QImage>

namespace tindrel::images
{

// The slopes of a picture's brightness as colours: red from left to right, green upwards. Flat places are
// (128, 128, 255). Safe on any thread.
QImage normalMap(const QImage &image);

} // namespace tindrel::images
