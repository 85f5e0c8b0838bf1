#include "store/images/pixels.h"

#include <QColorSpace>

namespace tindrel::images
{

QImage pixelCopy(const QImage &image, Alpha alpha)
{
    const QColorSpace space = image.colorSpace();
    QImage copy = space.isValid() && space != QColorSpace::SRgb
                      ? image.convertedToColorSpace(QColorSpace::SRgb)
                      : image;
    copy.convertTo(!image.hasAlphaChannel()   ? QImage::Format_RGB32
                   : alpha == Alpha::straight ? QImage::Format_ARGB32
                                              : QImage::Format_ARGB32_Premultiplied);
    copy.detach();
    return copy;
}

cv::Mat matrix(QImage &image)
{
    return {image.height(), image.width(), CV_8UC4, image.bits(), size_t(image.bytesPerLine())};
}

QImage emptyLike(const QImage &source, QSize size, QImage::Format format)
{
    QImage image(size, format);
    image.setDevicePixelRatio(source.devicePixelRatio());
    image.setColorSpace(source.colorSpace());
    return image;
}

} // namespace tindrel::images
