#pragma once

// The one way in which pictures are bent, shifted and turned.

#include <QImage>
#include <QPointF>
#include <functional>

namespace tindrel::images
{

// What a point shows whose source lies outside the picture.
enum class Outside { transparent, nearestEdge, wrapped };

// Gives, for a point of the result, the point of the source that it shows. Both are in pixels from the upper
// left corner. Called from several threads at once.
using SourcePoint = std::function<QPointF(QPointF)>;

// No image when the source is none, or when a side is beyond 32,766 pixels.
QImage remapped(const QImage &image, QSize size, Outside outside, const SourcePoint &source);

} // namespace tindrel::images
