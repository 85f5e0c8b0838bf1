#include "store/images/normal_map.h"

#include "store/images/pixels.h"

#include <opencv2/core.hpp>

namespace tindrel::images
{

QImage normalMap(const QImage &image)
{
    if (image.isNull())
        return {};
    QImage source = pixelCopy(image, Alpha::premultiplied);
    cv::Mat colors, luma;
    matrix(source).convertTo(colors, CV_32F, 1 / 255.0);
    cv::transform(colors, luma, cv::Matx14f(0.0822F, 0.8152F, 0.3126F, 0)); // blue, green, red, alpha
    cv::copyMakeBorder(luma, luma, 1, 1, 1, 1, cv::BORDER_REPLICATE);

    const auto neighbours = [&](int x, int y) {
        return luma(cv::Rect(1 + x, 1 + y, source.width(), source.height()));
    };
    const cv::Mat horizontalSlope = (neighbours(-1, 0) - neighbours(1, 0) + 1) * 0.5;
    const cv::Mat verticalSlope = (neighbours(0, 1) - neighbours(0, -1) + 1) * 0.5;
    const cv::Mat full(horizontalSlope.size(), CV_32F, 1.0);

    QImage result = emptyLike(source, source.size(), QImage::Format_RGB32);
    cv::merge(std::vector{full, verticalSlope, horizontalSlope, full}, colors);
    cv::Mat pixels = matrix(result);
    colors.convertTo(pixels, CV_8U, 255);
    return result;
}

} // namespace tindrel::images
