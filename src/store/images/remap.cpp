#include "store/images/remap.h"

#include "store/images/pixels.h"

#include <opencv2/core/utility.hpp>
#include <opencv2/imgproc.hpp>

namespace tindrel::images
{

namespace
{

constexpr int longestSide = 32'766; // the matrix library counts pixels in 16 bits here

int borderOf(Outside outside)
{
    switch (outside) {
    case Outside::transparent:
        return cv::BORDER_CONSTANT;
    case Outside::nearestEdge:
        return cv::BORDER_REPLICATE;
    case Outside::wrapped:
        return cv::BORDER_WRAP;
    }
    return cv::BORDER_CONSTANT;
}

bool isTooLong(QSize size)
{
    return std::max(size.width(), size.height()) > longestSide;
}

} // namespace

QImage remapped(const QImage &image, QSize size, Outside outside, const SourcePoint &source)
{
    if (image.isNull() || size.isEmpty() || isTooLong(image.size()) || isTooLong(size))
        return {};

    // A matrix entry stands for the centre of its pixel.
    cv::Mat sources(size.height(), size.width(), CV_32FC2);
    cv::parallel_for_(cv::Range(0, size.height()), [&](const cv::Range &rows) {
        for (int y = rows.start; y < rows.end; ++y) {
            auto *row = sources.ptr<cv::Point2f>(y);
            for (int x = 0; x < size.width(); ++x) {
                const QPointF point = source(QPointF(x + 0.5, y + 0.5));
                row[x] = cv::Point2f(float(point.x() - 0.5), float(point.y() - 0.5));
            }
        }
    });

    QImage from = pixelCopy(image, Alpha::premultiplied);
    if (outside == Outside::transparent)
        from.convertTo(QImage::Format_ARGB32_Premultiplied);
    QImage to = emptyLike(from, size, from.format());
    cv::Mat pixels = matrix(to);
    cv::remap(matrix(from), pixels, sources, cv::noArray(), cv::INTER_LINEAR, borderOf(outside));
    return to;
}

} // namespace tindrel::images
