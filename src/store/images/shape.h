#pragma once

// Sizes, turns and distortions. None of them changes its source, and all may run on any thread. A picture
// without pixels gives one without pixels; an effect of no strength gives the source.

#include <QImage>

namespace tindrel::images
{

// Stretched: keeps no aspect ratio.
QImage resized(const QImage &image, QSize size);
QImage resizedToLongestSide(const QImage &image, int length);
// Keep the aspect ratio. Without centring, the picture may be larger than `size` along one side.
QImage scaledToCover(const QImage &image, QSize size);
QImage scaledToCoverCentred(const QImage &image, QSize size);
QImage shrunkToCover(const QImage &image, QSize size); // never enlarged; no size asks for all pixels

// A factor of 2 shows the middle quarter at full size.
QImage zoomedIn(const QImage &image, double factor);
// Turned anticlockwise, and enlarged just so much that no corner is empty.
QImage straightened(const QImage &image, double degrees);
// Turned anticlockwise and shrunk to fit: the corners are empty.
QImage rotated(const QImage &image, double degrees);
// Right by x and up by y pixels; what leaves on one side comes back on the other.
QImage wrappedOffset(const QImage &image, double x, double y);
// Bulges around the middle. An amount of 1 reaches the left and the right edge.
QImage bumpDistorted(const QImage &image, double amount);
// Turned in space about the x, y and z axes through its middle, by angles in radians.
QImage perspectiveRotated(const QImage &image, double x, double y, double z);
// Moves each pixel along the diagonal by noise of at most 0.05 × intensity pixels.
QImage bubbleDistorted(const QImage &image, double intensity, quint32 seed = 0);

} // namespace tindrel::images
