#pragma once

// Images as matrices of blue, green, red and alpha bytes, for this folder only.

#include <QImage>
#include <opencv2/core/mat.hpp>

namespace tindrel::images
{

// A deep copy in sRGB; opaque pictures stay opaque.
enum class Alpha { premultiplied, straight };
QImage pixelCopy(const QImage &image, Alpha alpha);

// Looks into the image's own memory: the image must outlive it and must not be shared when it is written to.
cv::Mat matrix(QImage &image);

// Has the meta data of `source`, such as its scale.
QImage emptyLike(const QImage &source, QSize size, QImage::Format format);

} // namespace tindrel::images
