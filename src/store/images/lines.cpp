#include "store/images/lines.h"

#include "store/images/pixels.h"

#include <cmath>
#include <opencv2/imgproc.hpp>

namespace tindrel::images
{

namespace
{

// The slope at each pixel: 1 where black meets white.
cv::Mat slopes(const cv::Mat &pixels)
{
    constexpr double scale = 0.25 / 255;
    cv::Mat across, down, slope;
    cv::Sobel(pixels, across, CV_32F, 1, 0, 3, scale, 0, cv::BORDER_REPLICATE);
    cv::Sobel(pixels, down, CV_32F, 0, 1, 3, scale, 0, cv::BORDER_REPLICATE);
    cv::magnitude(across.reshape(1), down.reshape(1), slope);
    return slope.reshape(pixels.channels());
}

} // namespace

QImage edges(const QImage &image, double intensity)
{
    if (image.isNull())
        return {};
    QImage from = pixelCopy(image, Alpha::premultiplied);
    cv::Mat colors;
    slopes(matrix(from)).convertTo(colors, CV_8U, 255 * intensity);
    QImage result = emptyLike(from, from.size(), QImage::Format_RGB32);
    cv::Mat pixels = matrix(result);
    cv::add(colors, cv::Scalar(0, 0, 0, 255), pixels);
    return result;
}

QImage edgeMapDilated(const QImage &image)
{
    if (image.isNull())
        return {};
    QImage result = edges(image, 5);
    cv::Mat pixels = matrix(result);
    cv::dilate(pixels, pixels, cv::noArray());
    return result;
}

QImage lineArt(const QImage &image, float contrast, float threshold)
{
    if (image.isNull())
        return {};
    QImage from = pixelCopy(image, Alpha::premultiplied);
    cv::Mat gray;
    cv::cvtColor(matrix(from), gray, cv::COLOR_BGRA2GRAY);
    cv::GaussianBlur(gray, gray, cv::Size(3, 3), 0);

    // The root brings faint edges within reach: a threshold of 0.42 finds a step of 20 levels out of 255.
    cv::Mat strength;
    cv::pow(slopes(gray), 1 / 3.0, strength);
    const double hardness = std::pow(10, contrast / 50);
    cv::Mat white;
    strength.convertTo(white, CV_8U, -255 * hardness, 255 + 255 * hardness * std::max(threshold, 0.0F));

    QImage result = emptyLike(from, from.size(), QImage::Format_RGB32);
    cv::Mat pixels = matrix(result);
    cv::cvtColor(white, pixels, cv::COLOR_GRAY2BGRA);
    return result;
}

} // namespace tindrel::images
