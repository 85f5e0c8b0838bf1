#pragma once

// Light and colour. None of these changes its source, and all may run on any thread.

#include <QImage>
#include <optional>

namespace tindrel::images
{

// From 0 for black to 1 for white; none for a picture without pixels.
std::optional<double> meanLuminance(const QImage &image);
// Lighter or darker, until the mean luminance is that of the reference.
QImage brightnessMatched(const QImage &image, const QImage &reference);

// Each pixel takes the colour that the gradient has, from left to right, at the pixel's luminance.
QImage colorMapped(const QImage &image, const QImage &gradient);
// "Match Frame 0 RGB" is the colour map; every other mode gives each channel the reference's mean and spread.
QImage colorMatched(const QImage &image, const QImage &reference, const QString &mode);

QImage inverted(const QImage &image);
QImage desaturatedBrightened(const QImage &image);
// The darkest quarter turns black, the lightest white.
QImage quartileClipped(const QImage &image);

} // namespace tindrel::images
