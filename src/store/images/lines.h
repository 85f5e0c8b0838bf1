#pragma once

// Outlines of what a picture shows, as input for guided generation. Safe on any thread.

#include <QImage>

namespace tindrel::images
{

// Coloured edges on black.
QImage edges(const QImage &image, double intensity = 1);
QImage edgeMapDilated(const QImage &image);

// Black lines on opaque white. A higher threshold (0 to 1) keeps only the stronger edges; a higher contrast
// (-100 to 100) makes the lines harder.
QImage lineArt(const QImage &image, float contrast, float threshold);

} // namespace tindrel::images
